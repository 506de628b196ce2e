import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { getContentPath } from '@/core/features/course/classes/content-path';
import { logModuleView } from '@/core/features/course/classes/log-module-view';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils, type CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { ADDON_MOD_RESOURCE_COMPONENT } from '../constants';
import { getAfterLinkDetails, getModuleOptions } from './file-details';
import { AddonModResource } from './resource';

const PAGES = ['text/html', 'application/xhtml+xml'];

/** Decides how the main file of a resource is shown, and opens it. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceHelperProvider {
  readonly getModuleOptions = getModuleOptions;
  readonly getAfterLinkDetails = getAfterLinkDetails;

  /** Whether the main file is a web page that needs the files beside it. */
  isDisplayedInIframe({ contents, contentsinfo }: CoreCourseModuleData): boolean {
    if (!CoreFile.isAvailable()) return false;
    const mimetype = contentsinfo
      ? contentsinfo.mimetypes[0]
      : CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(contents?.[0]?.filename ?? ''));
    return PAGES.includes(mimetype ?? '');
  }

  /** @param display How the site wants the file to be shown. */
  isDisplayedEmbedded(module: CoreCourseModuleData, display: number): boolean {
    const { contents, contentsinfo } = module;
    const site = CoreSites.getCurrentSite();
    if (!CoreFile.isAvailable() || (site && !site.isVersionGreaterEqualThan('3.7') && this.isNextcloudFile(module)))
      return false;

    const extension = contentsinfo
      ? CoreMimetypeUtils.getExtension(contentsinfo.mimetypes[0] ?? '')
      : CoreMimetypeUtils.getFileExtension(contents?.[0]?.filename ?? '');
    const { RESOURCELIB_DISPLAY_AUTO, RESOURCELIB_DISPLAY_EMBED } = CoreConstants;
    return (
      [RESOURCELIB_DISPLAY_AUTO, RESOURCELIB_DISPLAY_EMBED].includes(Number(display)) &&
      CoreMimetypeUtils.canBeEmbedded(extension)
    );
  }

  isNextcloudFile({ contents, contentsinfo }: CoreCourseModuleData): boolean {
    return (contentsinfo ?? contents?.[0])?.repositorytype === 'nextcloud';
  }

  /**
   * The address of the main file in the downloaded folder, where it finds the other files; on the site while the device
   * doesn't have it.
   */
  async getIframeSrc({ contents, url }: CoreCourseModuleData): Promise<string> {
    if (!contents?.length || !url) throw new CoreError('No contents available in module');

    const [main] = contents;
    try {
      const folder = await CoreFilepool.getPackageDirPathByUrl(CoreSites.getCurrentSiteId(), url);
      // a download that was interrupted has stored only some of the files
      return (await CoreFile.getFile(CorePath.concatenatePaths(folder, getContentPath(main)))).toURL();
    } catch (error) {
      if (!CoreNetwork.isOnline() || !main.fileurl) throw error;
      return CoreSites.getRequiredCurrentSite().checkAndFixPluginfileURL(main.fileurl);
    }
  }

  /** HTML that shows the main file; empty when it can't be shown in a page. */
  async getEmbeddedHtml(module: CoreCourseModuleData): Promise<string> {
    const files = await CoreCourse.getModuleContents(module);
    const { path } = await CoreCourseHelper.downloadModuleWithMainFileIfNeeded(
      module,
      module.course,
      ADDON_MOD_RESOURCE_COMPONENT,
      module.id,
      files,
    );
    const [file] = module.contents?.length ? module.contents : files; // the download may have read the contents again
    // browsers show the picture that they have seen at an address for as long as the app runs: a new version needs a
    // new one
    return CoreMimetypeUtils.getEmbeddedHtml(
      file,
      CoreUrlUtils.isLocalFileUrl(path) ? `${path}?v=${file.timemodified}` : path,
    );
  }

  async isMainFileDownloadable(
    module: CoreCourseModuleData,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const [file] = await CoreCourse.getModuleContents(module, undefined, undefined, false, false, siteId);
    if (!file) throw new CoreError(Translate.instant('core.filenotfound'));
    return CoreFilepool.isFileDownloadable(siteId, file.fileurl, CoreFileHelper.getFileTimemodified(file));
  }

  /** Opens the main file outside of its page, and takes note of the view. Tells the user what goes wrong. */
  async openModuleFile(
    module: CoreCourseModuleData,
    courseId: number,
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<void> {
    const [file] = module.contents ?? [];
    const tab = file && CoreUtils.openTabForFile(CoreFileHelper.getMimeType(file), options);
    const loading = await CoreDomUtils.showModalLoading();
    const abort = loading.allowLeaving();
    try {
      await CoreCourseHelper.downloadModuleAndOpenFile(
        module,
        courseId,
        ADDON_MOD_RESOURCE_COMPONENT,
        module.id,
        module.contents,
        undefined,
        { ...options, abort, tab },
      );
      // on a slow line, nobody should wait for it
      void logModuleView(module, courseId, 'mod_resource_view_resource', async () => {
        if (module.instance) await AddonModResource.logView(module.instance);
      });
    } catch (error) {
      // nobody waits for the file any more
      if (abort.aborted) return;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_resource.errorwhileloadingthecontent', true);
    } finally {
      tab?.close();
      await loading.dismiss();
    }
  }
}

export const AddonModResourceHelper = makeSingletonProxy(AddonModResourceHelperProvider);
