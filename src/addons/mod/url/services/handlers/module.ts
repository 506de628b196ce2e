/*
 * Tells the course how to show a URL activity and what a tap on it does. `getData` supplies icon,
 * title and two ways in: a tap on the activity lets `shouldOpenLink` choose between the address
 * and the activity's page, while the button goes straight to the address. Both read the address
 * through `loadMainContent`. The service, the helper and the component are imported only when a
 * method needs them, which keeps them out of the code that loads with this handler.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { logModuleView } from '@/core/features/course/classes/log-module-view';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import { CoreCourse } from '@/core/features/course/services/course';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_URL_PAGE_NAME } from '../../constants';

/**
 * Repeated calls cost little, since a module that has been imported once is not loaded again.
 */
const loadService = async () => (await import('../url')).AddonModUrl;

/** Shows URL activities in a course. A tap opens the address itself whenever that is what people expect. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_URL_PAGE_NAME;

  name = 'AddonModUrl';
  modName = 'url';
  override pageName = ADDON_MOD_URL_PAGE_NAME;
  supportedFeatures = RESOURCE_FEATURES;

  override async getData(module: CoreCourseModuleData): Promise<CoreCourseModuleHandlerData> {
    // The two lookups do not depend on each other and run side by side. If one fails, the activity
    // is still listed, with its usual icon or without the button.
    const [hideButton, icon] = await Promise.all([
      CoreUtils.ignoreErrors(this.hideLinkButton(module)),
      CoreUtils.ignoreErrors(this.getIconSrc(module)),
    ]);
    return {
      icon: icon ?? CoreCourse.getModuleIconSrc(module.modname, module.modicon),
      title: module.name,
      class: 'addon-mod_url-handler',
      showDownloadButton: false,
      action: async (_event, tapped, courseId, options) => {
        // The loading sign covers only the decision, as neither way of opening is awaited.
        // `finally` takes it away even if the decision fails.
        const loading = await CoreDomUtils.showModalLoading();
        try {
          if (await this.shouldOpenLink(tapped)) void this.openUrl(tapped, courseId);
          else void this.openActivityPage(tapped, tapped.course, options);
        } finally {
          await loading.dismiss();
        }
      },
      button: {
        icon: 'fas-link',
        label: 'core.openmodinbrowser',
        hidden: hideButton ?? true,
        action: (_event, tapped, courseId) => this.openUrl(tapped, courseId),
      },
    };
  }

  /** Whether a tap opens the address, without a page between. */
  async shouldOpenLink(module: CoreCourseModuleData): Promise<boolean> {
    // An address that the app can handle itself opens at once; otherwise only the display types
    // open and popup do. In `getFinalDisplayType`, an address left to automatic display that ends
    // in '/' counts as text/html and gives download, so a tap leads to the activity's page.
    try {
      const url = (await this.loadMainContent(module))?.fileurl;
      if (!url) return false;
      if (await CoreContentLinksHelper.canHandleLink(url, module.course, undefined, true)) return true;
    } catch {
      // When the address cannot be read, the tap goes to the activity's page.
      return false;
    }

    const service = await loadService();
    // If the record cannot be fetched it is undefined, for which `getFinalDisplayType` gives -1.
    // That is neither of the two types, so the page opens.
    const record = await CoreUtils.ignoreErrors(service.getUrl(module.course, module.id));
    return [CoreConstants.RESOURCELIB_DISPLAY_OPEN, CoreConstants.RESOURCELIB_DISPLAY_POPUP].includes(
      service.getFinalDisplayType(record),
    );
  }

  /** Whoever never sees the activity's page has to mark it as done in the list. */
  manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return this.shouldOpenLink(module);
  }

  /**
   * Hidden both when there is no address and when the contents cannot be read, as the button would
   * have nothing to open.
   */
  async hideLinkButton(module: CoreCourseModuleData): Promise<boolean> {
    try {
      return !(await this.loadMainContent(module))?.fileurl;
    } catch {
      return true;
    }
  }

  /** The icon tells the type of file to which the address leads. */
  override async getIconSrc(module?: CoreCourseModuleData): Promise<string | undefined> {
    if (!module) return undefined;
    // Contents that came with the module spare the lookup. With no content at all, `icon` stays
    // undefined, the service is not imported, and the module's own icon data decide.
    const content = module.contents?.[0] ?? (await this.findStoredContent(module));
    const icon = content && (await loadService()).guessIcon(content.fileurl);
    return CoreCourse.getModuleIconSrc(module.modname, module.modicon, icon);
  }

  async logView(module: CoreCourseModuleData): Promise<void> {
    await logModuleView(module, module.course, 'mod_url_view_url', async () => {
      // Without an instance the service is neither loaded nor called.
      if (module.instance) await (await loadService()).logView(module.instance);
    });
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModUrlIndexComponent;
  }

  private async openUrl(module: CoreCourseModuleData, courseId: number): Promise<void> {
    // the address opens without waiting for the log
    void this.logView(module);
    // The activity is stored as viewed before its address is known, so this happens even if there
    // is none to open.
    void CoreCourse.storeModuleViewed(courseId, module.id);
    // The helper's code and the address are fetched at the same time, to shorten the wait after
    // the tap.
    const [{ AddonModUrlHelper }, content] = await Promise.all([import('../url-helper'), this.loadMainContent(module)]);
    if (!content?.fileurl) return;
    try {
      await AddonModUrlHelper.open(content.fileurl);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  /** What the activity consists of: its address. */
  private async loadMainContent(module: CoreCourseModuleData): Promise<CoreCourseModuleContentFile | undefined> {
    // An empty list gives undefined here, which callers have to expect.
    return (await CoreCourse.getModuleContents(module, undefined, undefined, false, false, undefined, this.modName))[0];
  }

  private async findStoredContent(module: CoreCourseModuleData): Promise<CoreCourseModuleContentFile | undefined> {
    // Tries the contents first and then the module's own record, which may lack contents and then
    // gives undefined. If the second lookup fails too, the error reaches `getIconSrc` and its
    // caller; `getData` ignores it and falls back to the usual icon.
    try {
      return (
        await CoreCourse.getModuleContents(module, undefined, undefined, true, false, undefined, this.modName)
      )[0];
    } catch {
      return (await CoreCourse.getModule(module.id, module.course, undefined, true, false, undefined, this.modName))
        .contents?.[0];
    }
  }
}

export const AddonModUrlModuleHandler = makeSingletonProxy(AddonModUrlModuleHandlerService);
