import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../services/course';
import type { CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '../types';

/** What an activity's own record may say of the files in its description. */
export interface CoreCourseModuleIntro {
  introfiles?: CoreWSFile[];
  intro?: string;
}

type Params<Name extends 'prefetch' | 'download' | 'getFiles' | 'loadContents' | 'invalidateContent' | 'isDownloadable'> =
  Parameters<NonNullable<CoreCourseModulePrefetchHandler[Name]>>;

/** Base of everything that makes a type of activity available offline. */
export class CoreCourseModulePrefetchHandlerBase implements CoreCourseModulePrefetchHandler {
  name = 'CoreCourseModulePrefetchHandler';
  modName = 'default';
  component = 'core_module';
  updatesNames = /^.*files$/;
  skipListStatus?: boolean;

  /** Downloads that are going on, by site and activity. */
  protected downloadPromises: Record<string, Record<string, Promise<void>>> = {};

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** Remembers a download while it goes on, and waits for it. */
  async addOngoingDownload(id: number, promise: Promise<void>, siteId: string = CoreSites.getCurrentSiteId()): Promise<void> {
    const downloads = this.downloadPromises[siteId] ??= {};
    const uniqueId = this.getUniqueId(id);
    downloads[uniqueId] = promise;
    try {
      await promise;
    } finally {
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
    return `${this.component}#${id}`;
  }

  async download(...params: Params<'download'>): Promise<void> {
    void params; // for subclasses
  }

  async prefetch(...params: Params<'prefetch'>): Promise<void> {
    void params; // for subclasses
  }

  async isDownloadable(...params: Params<'isDownloadable'>): Promise<boolean> {
    void params; // for subclasses
    return true;
  }

  async loadContents(...params: Params<'loadContents'>): Promise<void> {
    void params; // for subclasses
  }

  async invalidateContent(...params: Params<'invalidateContent'>): Promise<void> {
    void params; // for subclasses
  }

  async invalidateModule(module: CoreCourseModuleData): Promise<void> {
    await CoreCourse.invalidateModule(module.id);
  }

  /** All files that a download fetches. */
  async getFiles(...params: Params<'getFiles'>): Promise<CoreWSFile[]> {
    void params; // for subclasses
    return [];
  }

  getContentDownloadableFiles(module: CoreCourseModuleData): CoreCourseModuleContentFile[] {
    return module.contents?.filter((file) => this.isFileDownloadable(file)) ?? [];
  }

  isFileDownloadable({ type }: CoreCourseModuleContentFile): boolean {
    return type === 'file';
  }

  /** The files in the activity's description. */
  async getIntroFiles(...[module]: Params<'loadContents'>): Promise<CoreWSFile[]> {
    return this.getIntroFilesFromInstance(module);
  }

  /** @param instance The activity's own record, which knows best. */
  getIntroFilesFromInstance(module: CoreCourseModuleData, instance?: CoreCourseModuleIntro): CoreWSFile[] {
    if (instance?.introfiles) return instance.introfiles;
    const html = instance?.intro || module.description;
    return html ? CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(html) : [];
  }

  async getDownloadSize(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreFileSizeSum> {
    try {
      return await CorePluginFileDelegate.getFilesDownloadSize(await this.getFiles(module, courseId, single));
    } catch {
      return { size: -1, total: false }; // the user is asked about a download of unknown size
    }
  }

  async getDownloadedSize(module: CoreCourseModuleData): Promise<number> {
    return CoreFilepool.getFilesSizeByComponent(CoreSites.getCurrentSiteId(), this.component, module.id);
  }

  async removeFiles(module: CoreCourseModuleData): Promise<void> {
    await CoreFilepool.removeFilesByComponent(CoreSites.getCurrentSiteId(), this.component, module.id);
  }
}
