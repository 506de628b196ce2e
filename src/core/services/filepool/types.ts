import type { CoreFileDownloadProgress, CoreWSFile } from '@/core/services/file-helper';

/** A component that uses a file. */
export interface CoreFilepoolComponentLink {
  component: string;
  componentId?: string | number;
}

/** What a caller knows about a file besides its address. */
export type CoreFilepoolFileOptions = Pick<CoreWSFile, 'isexternalfile' | 'repositorytype'>;

export interface CoreFilepoolFileVersion extends CoreFilepoolFileOptions {
  revision?: number;
  /** In seconds. */
  timemodified?: number;
}

export enum CoreFilepoolFileAction {
  DOWNLOADING = 'downloading',
  DOWNLOAD = 'download',
  DELETED = 'deleted',
  OUTDATED = 'outdated',
}

/** What happened to a file. */
export interface CoreFilepoolFileEventData {
  fileId: string;
  action: CoreFilepoolFileAction;
  /** Only set after a download. */
  success?: boolean;
}

export type CoreFilepoolFileEventName = `CoreFilepoolFile:${string}`;

/** The data of events for one component that uses the file. */
export type CoreFilepoolComponentFileEventData = CoreFilepoolFileEventData &
  CoreFilepoolComponentLink & { siteId: string };

export type CoreFilepoolOnProgress = (event: CoreFileDownloadProgress) => void;

/** The progress of a package: the event of one of its files, and the progress of all files. */
export interface CoreFilepoolPackageProgress {
  packageDownload: true;
  loaded: number;
  fileProgress: CoreFileDownloadProgress;
}

/** "url" for opening the file, "src" for showing it in a page. */
export type CoreFilepoolUrlForm = 'url' | 'src';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [fileEvent: CoreFilepoolFileEventName]: CoreFilepoolFileEventData;
    component_file_action: CoreFilepoolComponentFileEventData;
  }
}
