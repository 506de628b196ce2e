/*
 * Adds an entry to the profile of a user that opens the completion page for that person. It is
 * offered in the context of a course alone, and takes two checks: the course must have completion
 * with criteria, and the status of this very user must be open to the viewer. Both are left to
 * AddonCourseCompletion, imported when first asked.
 */
import { Injectable } from '@angular/core';
import {
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_COURSECOMPLETION_PAGE_NAME } from '../../constants';

/** Leads from the profile of a participant to how far he or she has got in the course. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionUserHandlerService implements CoreUserDelegateHandler {
  readonly name = 'AddonCourseCompletion:viewCompletion';
  readonly priority = 350;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    return CoreSites.isLoggedIn();
  }

  async isEnabledForContext(context: CoreUserHandlerContext, courseId?: number): Promise<boolean> {
    // Outside a course there is no completion to show; a missing course id within one gives false
    // in the service.
    if (context !== CoreUserHandlerContext.COURSE) return false;
    return (await import('../coursecompletion')).AddonCourseCompletion.isPluginViewEnabledForCourse(courseId);
  }

  async isEnabledForUser({ id }: CoreUserBasicData, context: CoreUserHandlerContext, courseId = 0): Promise<boolean> {
    // For somebody else the service has to try reading the status, whereas for the user's own id
    // the course record may settle it.
    return (await import('../coursecompletion')).AddonCourseCompletion.isPluginViewEnabledForUser(courseId, id);
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'fas-list-check',
      title: 'addon.coursecompletion.coursecompletion',
      class: 'addon-coursecompletion-handler',
      action: (event, { id }, _, courseId) => {
        // Keeps the click from also setting off the element's default action or handlers further
        // up.
        event.preventDefault();
        event.stopPropagation();
        void CoreNavigator.navigateToSitePath(ADDON_COURSECOMPLETION_PAGE_NAME, { params: { courseId, userId: id } });
      },
    };
  }
}

export const AddonCourseCompletionUserHandler = makeSingletonProxy(AddonCourseCompletionUserHandlerService);
