/*
 * Describes external tools to the course screens: which features they support, which icon they
 * show, and what their button does. The button launches a tool straight from the course, without
 * opening its screen first. The helper and the main component are imported on demand, which keeps
 * this handler light enough to be registered at startup.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LTI_PAGE_NAME } from '../../constants';

/** Shows external tools among the activities of a course, with a button that launches them. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_LTI_PAGE_NAME;

  name = 'AddonModLti';
  modName = 'lti';
  override pageName = ADDON_MOD_LTI_PAGE_NAME;
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: false,
    [CoreConstants.FEATURE_GROUPINGS]: false,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_CONTENT,
  };

  override async getData(
    ...params: Parameters<CoreCourseModuleHandler['getData']>
  ): Promise<CoreCourseModuleHandlerData> {
    // The base data is spread first, so the values set after it win.
    return {
      ...(await super.getData(...params)),
      showDownloadButton: false,
      button: {
        icon: 'fas-up-right-from-square',
        label: 'addon.mod_lti.launchactivity',
        action: async (_event, module, courseId) => {
          // Storing the view is not awaited, so it neither delays the launch nor stops it by
          // failing.
          void CoreCourse.storeModuleViewed(courseId, module.id);
          const { AddonModLtiHelper } = await import('../lti-helper');
          // No tool is passed, as only the course module is known here; the helper gets the tool
          // itself when it launches in the app.
          void AddonModLtiHelper.getDataAndLaunch(courseId, module);
        },
      },
    };
  }

  /** Tools bring icons of their own. */
  override getIconSrc(module?: CoreCourseModuleData, modicon?: string): string {
    // The module's own icon comes first, then the one given, then the general icon of the module
    // type. An empty string counts as no icon, because the choice is made with || and not with ??.
    return module?.modicon || modicon || CoreCourse.getModuleIconSrc(this.modName);
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModLtiIndexComponent;
  }
}

export const AddonModLtiModuleHandler = makeSingletonProxy(AddonModLtiModuleHandlerService);
