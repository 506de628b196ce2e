/*
 * Downloads what a plugin's activity needs to work offline. Both download and prefetch go through
 * prefetchPackage, which hands a site id to downloadPrefetchActivity; that fetches the files and
 * runs the plugin's offline functions side by side. Invalidation covers files, module and
 * functions, with arguments built by the same helper.
 */
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsHandlerData } from '../../types';

/** Makes activities of a plugin available offline. */
export class CoreSitePluginsModulePrefetchHandler extends CoreCourseActivityPrefetchHandlerBase {
  readonly isResource: boolean;

  constructor(
    public override component: string,
    public override name: string,
    public override modName: string,
    private readonly handlerSchema: CoreSitePluginsHandlerData,
  ) {
    super();
    this.isResource = CoreUtils.isTrueOrOne(handlerSchema.isresource);
    this.updatesNames = toPattern(handlerSchema.updatesnames);
  }

  override async download(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void> {
    // Differs from prefetch only in the flag passed on, which reaches both the files and the
    // functions.
    await this.prefetchPackage(module, courseId, (siteId) =>
      this.downloadPrefetchActivity(module, courseId, siteId, false, dirPath),
    );
  }

  override async prefetch(
    module: CoreCourseModuleData,
    courseId: number,
    _single?: boolean,
    dirPath?: string,
  ): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) =>
      this.downloadPrefetchActivity(module, courseId, siteId, true, dirPath),
    );
  }

  /** Nobody knows before the plugin has answered. */
  override async getDownloadSize(): Promise<CoreFileSizeSum> {
    return { size: -1, total: false };
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site) return;
    await CoreUtils.allPromises([
      CoreFilepool.invalidateFilesByComponent(site.getId(), this.component, moduleId),
      CoreCourse.invalidateModule(moduleId),
      CoreSitePlugins.invalidateFunctions(this.component, getArgs(moduleId, courseId, site), this.handlerSchema, site),
    ]);
  }

  override async loadContents(module: CoreCourseModuleData, courseId: number, ignoreCache?: boolean): Promise<void> {
    // Only resources load contents; for other activities this does nothing, and the file list is
    // taken from the module as it came.
    if (this.isResource) await CoreCourse.loadModuleContents(module, courseId, undefined, false, ignoreCache);
  }

  private async downloadPrefetchActivity(
    module: CoreCourseModuleData,
    courseId: number,
    siteId: string,
    prefetch: boolean,
    dirPath?: string,
  ): Promise<void> {
    // Looked up by the id that the package hands over, not taken from the current site, so that
    // the user id in the arguments belongs to the site of the download.
    const site = await CoreSites.getSite(siteId);
    const args = getArgs(module.id, courseId, site);
    // A failure of either part rejects the whole, but doesn't stop the other part.
    await Promise.all([
      this.downloadFiles(module, courseId, siteId, prefetch, dirPath),
      CoreSitePlugins.prefetchFunctions(
        this.component,
        args,
        this.handlerSchema,
        courseId,
        module,
        prefetch,
        dirPath,
        site,
      ),
    ]);
  }

  private async downloadFiles(
    module: CoreCourseModuleData,
    courseId: number,
    siteId: string,
    prefetch: boolean,
    dirPath?: string,
  ): Promise<void> {
    // Has to finish first: for a resource it loads, with ignoreCache set, the contents that the
    // file list below is taken from.
    await this.loadContents(module, courseId, true);
    const introFiles = await this.getIntroFiles(module, courseId);
    const contentFiles = this.getContentDownloadableFiles(module);
    const download = (files: CoreWSFile[], folder?: string): Promise<void> =>
      CoreFilepool.downloadOrPrefetchFiles(siteId, files, prefetch, false, this.component, module.id, folder);

    // Only the content files go into the folder; intro files are fetched without one, which is why
    // this case needs two calls.
    if (dirPath) await Promise.all([download(introFiles), download(contentFiles, dirPath)]);
    else await download([...introFiles, ...contentFiles]);
  }
}

/**
 * Used by download and invalidation alike, so that both describe the same calls; a change to the
 * arguments has to reach both.
 */
const getArgs = (cmid: number, courseid: number, site: CoreSite): CoreSitePluginsArgs => ({
  courseid,
  cmid,
  userid: site.getUserId(),
});

/** Without a pattern that works, every update counts. */
function toPattern(source = ''): RegExp {
  try {
    // A malformed pattern throws here; catching it keeps one bad schema value from stopping the
    // construction of the handler.
    return new RegExp(source);
  } catch {
    return new RegExp('');
  }
}
