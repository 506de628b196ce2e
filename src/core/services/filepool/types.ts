import type { CoreFileDownloadProgress, CoreWSFile } from '@/core/services/file-helper';

/** Who uses a file. */
export interface CoreFilepoolComponentLink {
  component: string;
  componentId?: string | number;
}

/** What a caller knows of a file beside its URL. */
export type CoreFilepoolFileOptions = Pick<CoreWSFile, 'isexternalfile' | 'repositorytype'>;

/** A version of a file. */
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
  /** Of a download. */
  success?: boolean;
}

export type CoreFilepoolFileEventName = `CoreFilepoolFile:${string}`;

/** The same, told to those who look after one user of the file. */
export type CoreFilepoolComponentFileEventData = CoreFilepoolFileEventData & CoreFilepoolComponentLink & { siteId: string };

export type CoreFilepoolOnProgress = (event: CoreFileDownloadProgress) => void;

/** Progress of a package: a report of one of its files, and what has come of all of them. */
export interface CoreFilepoolPackageProgress {
  packageDownload: true;
  loaded: number;
  fileProgress: CoreFileDownloadProgress;
}

/** "url" for whoever opens the file, "src" for what shows it in a page. */
export type CoreFilepoolUrlForm = 'url' | 'src';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [fileEvent: CoreFilepoolFileEventName]: CoreFilepoolFileEventData;
    component_file_action: CoreFilepoolComponentFileEventData;
  }
}
