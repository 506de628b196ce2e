/*
 * Presents a file resource in the list of a course: icon, line of details and a button that opens
 * the file directly. `getData` creates the button hidden and shows it if `hideOpenButton` finds
 * the file on the device and not to be a web page. The returned `updateStatus` changes that same
 * button object later, when the download status changes. A press on the button checks once more
 * before the helper opens the file.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { canDownloadFiles, RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import { CoreCourse } from '@/core/features/course/services/course';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerButton,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_RESOURCE_PAGE_NAME } from '../../constants';

/**
 * Imported on first use, so that the helper and its own imports aren't loaded with the handler at
 * start-up; later calls get the module that is already loaded.
 */
const loadHelper = async () => (await import('../resource-helper')).AddonModResourceHelper;

/** Shows file resources among the activities of a course, with a button that opens what is on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_RESOURCE_PAGE_NAME;

  name = 'AddonModResource';
  modName = 'resource';
  override pageName = ADDON_MOD_RESOURCE_PAGE_NAME;
  supportedFeatures = RESOURCE_FEATURES;

  override isEnabled(): Promise<boolean> {
    return canDownloadFiles();
  }

  override async getData(
    ...params: Parameters<CoreCourseModuleHandler['getData']>
  ): Promise<CoreCourseModuleHandlerData> {
    const [module, courseId] = params;
    const helper = await loadHelper();
    const button = this.createOpenButton(module);
    // The button and the details are extras: if either fails, the result is undefined and the
    // activity is still listed. A failure of `super.getData` does reject the whole call.
    const [data, hideButton, details] = await Promise.all([
      super.getData(...params),
      CoreUtils.ignoreErrors(this.hideOpenButton(module)),
      CoreUtils.ignoreErrors(helper.getAfterLinkDetails(module, courseId)),
    ]);
    // Undefined means that the check failed, and then the button stays hidden.
    button.hidden = hideButton ?? true;
    return {
      ...data,
      // older sites tell the type of the file only with the contents
      icon: this.getIconSrc(module),
      button,
      ...(details !== undefined && { extraBadge: details }),
      // Works on the `button` object that was returned above, so it must not be replaced by a
      // copy. The helper is loaded by now, which lets this run without waiting.
      updateStatus: (status) => {
        button.hidden = status !== CoreConstants.DOWNLOADED || helper.isDisplayedInIframe(module);
      },
    };
  }

  /** Whether the file can't be opened from the list: it is not on the device, or it is a page. */
  async hideOpenButton(module: CoreCourseModuleData): Promise<boolean> {
    // The type of the main file must be known for the check below. `contentsinfo` tells it;
    // without that, the file names in the contents are needed.
    if (!module.contentsinfo)
      await CoreCourse.loadModuleContents(module, undefined, undefined, false, false, undefined, this.modName);
    const status = await CoreCourseModulePrefetchDelegate.getStatusOnDevice(module, module.course);
    return status !== CoreConstants.DOWNLOADED || (await loadHelper()).isDisplayedInIframe(module);
  }

  /**
   * True exactly when the open button may be shown, since the file can then be opened without a
   * visit to the activity page. Unlike in `getData`, errors of the check reach the caller.
   */
  async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return !(await this.hideOpenButton(module));
  }

  /** The icon tells the type of the file. */
  override getIconSrc(module?: CoreCourseModuleData): string | undefined {
    if (!module) return undefined;
    const { contentsinfo, contents, modname, modicon } = module;
    // With `contentsinfo` the first mimetype decides, and an empty list leaves `icon` without a
    // value. Otherwise the name of the first file decides, or an empty name if there are no
    // contents.
    const [mimetype] = contentsinfo?.mimetypes ?? [];
    const icon = contentsinfo
      ? mimetype && CoreMimetypeUtils.getMimetypeIcon(mimetype)
      : CoreMimetypeUtils.getFileIcon(contents?.[0]?.filename ?? '');
    return CoreCourse.getModuleIconSrc(modname, modicon, icon);
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModResourceIndexComponent;
  }

  private createOpenButton({ name }: CoreCourseModuleData): CoreCourseModuleHandlerButton {
    const hasPicker = CoreFileHelper.defaultIsOpenWithPicker();
    return {
      hidden: true,
      icon: hasPicker ? 'fas-share-from-square' : 'fas-file',
      label: `${name}: ${Translate.instant(hasPicker ? 'core.openwith' : 'addon.mod_resource.openthefile')}`,
      action: async (_event, module, courseId) => {
        // Checked again at the press, because the file may have been removed or become outdated
        // since the button was drawn.
        if (await this.hideOpenButton(module)) return;
        // Neither call is waited for. `openModuleFile` reports its own errors to the user, and the
        // view is stored even if the opening fails.
        void (await loadHelper()).openModuleFile(module, courseId);
        void CoreCourse.storeModuleViewed(courseId, module.id);
      },
    };
  }
}

export const AddonModResourceModuleHandler = makeSingletonProxy(AddonModResourceModuleHandlerService);
