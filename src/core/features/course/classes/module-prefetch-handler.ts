/*
 * Gives the handlers of activity types a common set of defaults, and keeps track of the downloads
 * that are running. Without overrides, a handler is enabled, downloads nothing and lists no files;
 * subclasses replace getFiles, download and prefetch. The download size is computed from what
 * getFiles answers, while the size on the device and the removal go by component and module id.
 * Running downloads are kept per handler object, so a caller has to ask getOngoingDownload before
 * it registers a new one with addOngoingDownload.
 */
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../services/course';
import type { CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '../types';

/** The parts of an activity's own record that list the files in its description. */
export interface CoreCourseModuleIntro {
  introfiles?: CoreWSFile[];
  intro?: string;
}

type Params<
  Name extends 'prefetch' | 'download' | 'getFiles' | 'loadContents' | 'invalidateContent' | 'isDownloadable',
> = Parameters<NonNullable<CoreCourseModulePrefetchHandler[Name]>>;

/** Base of the handlers that download activities of one type. */
export class CoreCourseModulePrefetchHandlerBase implements CoreCourseModulePrefetchHandler {
  name = 'CoreCourseModulePrefetchHandler';
  modName = 'default';
  component = 'core_module';
  /**
   * Matches names that end in "files", such as "attachmentfiles", but not "configuration".
   */
  updatesNames = /^.*files$/;
  skipListStatus?: boolean;

  /** The downloads that are running, by site and activity. */
  protected downloadPromises: Record<string, Record<string, Promise<void>>> = {};

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** Registers a running download, and waits for its end. */
  async addOngoingDownload(
    id: number,
    promise: Promise<void>,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const downloads = (this.downloadPromises[siteId] ??= {});
    const uniqueId = this.getUniqueId(id);
    // Set before the first await, so isDownloading already answers true when the call returns its
    // promise.
    downloads[uniqueId] = promise;
    try {
      await promise;
    } finally {
      // Also after a failure, as a later attempt would otherwise be given the old rejection
      // instead of starting anew.
      delete downloads[uniqueId];
    }
  }

  getOngoingDownload(id: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<void> | undefined {
    return this.downloadPromises[siteId]?.[this.getUniqueId(id)];
  }

  isDownloading(id: number, siteId?: string): boolean {
    return !!this.getOngoingDownload(id, siteId);
  }

  getUniqueId(id: number): string {
    // With the component "mod_quiz" and the id 7 this is "mod_quiz#7".
    return `${this.component}#${id}`;
  }

  async download(..._params: Params<'download'>): Promise<void> {}

  async prefetch(..._params: Params<'prefetch'>): Promise<void> {}

  async isDownloadable(..._params: Params<'isDownloadable'>): Promise<boolean> {
    return true;
  }

  async loadContents(..._params: Params<'loadContents'>): Promise<void> {}

  async invalidateContent(..._params: Params<'invalidateContent'>): Promise<void> {}

  async invalidateModule(module: CoreCourseModuleData): Promise<void> {
    await CoreCourse.invalidateModule(module.id);
  }

  /** All files that belong to a download. */
  async getFiles(..._params: Params<'getFiles'>): Promise<CoreWSFile[]> {
    return [];
  }

  getContentDownloadableFiles(module: CoreCourseModuleData): CoreCourseModuleContentFile[] {
    // A module whose contents haven't been loaded gives an empty list, not an error.
    return module.contents?.filter((file) => this.isFileDownloadable(file)) ?? [];
  }

  isFileDownloadable({ type }: CoreCourseModuleContentFile): boolean {
    return type === 'file';
  }

  /** The files in the activity's description. */
  async getIntroFiles(...[module]: Params<'loadContents'>): Promise<CoreWSFile[]> {
    return this.getIntroFilesFromInstance(module);
  }

  /** @param instance The activity's own record, which has the most exact list. */
  getIntroFilesFromInstance(module: CoreCourseModuleData, instance?: CoreCourseModuleIntro): CoreWSFile[] {
    // An empty list counts as an answer too: the HTML isn't searched then.
    if (instance?.introfiles) return instance.introfiles;
    // An empty intro falls through to the description of the module.
    const html = instance?.intro || module.description;
    return html ? CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(html) : [];
  }

  async getDownloadSize(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreFileSizeSum> {
    try {
      // Awaited inside the try, so that a failure to list the files and a failure to get their
      // sizes both end in the catch.
      return await CorePluginFileDelegate.getFilesDownloadSize(await this.getFiles(module, courseId, single));
    } catch {
      // the user is then asked about a download of unknown size
      return { size: -1, total: false };
    }
  }

  async getDownloadedSize(module: CoreCourseModuleData): Promise<number> {
    // Finds only files that were stored under this component and module id, so downloads have to
    // pass the same pair.
    return CoreFilepool.getFilesSizeByComponent(CoreSites.getCurrentSiteId(), this.component, module.id);
  }

  async removeFiles(module: CoreCourseModuleData): Promise<void> {
    await CoreFilepool.removeFilesByComponent(CoreSites.getCurrentSiteId(), this.component, module.id);
  }
}
