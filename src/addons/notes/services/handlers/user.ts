/*
 * Adds an entry to a participant's profile that opens the notes about that person. It is offered
 * if the site has notes switched on, the profile is seen within a course and the user may view
 * notes there. The action passes both ids to the list page as route parameters.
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
import { ADDON_NOTES_PAGE_NAME } from '../../constants';

/** Leads from the profile of a participant to the notes about him or her. */
@Injectable({ providedIn: 'root' })
export class AddonNotesUserHandlerService implements CoreUserDelegateHandler {
  readonly name = 'AddonNotes:notes';
  readonly priority = 250;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    return (await CoreSites.getSite()).canUseAdvancedFeature('enablenotes');
  }

  async isEnabledForUser(
    { id }: CoreUserBasicData,
    context: CoreUserHandlerContext,
    courseId?: number,
  ): Promise<boolean> {
    // Notes belong to a course, so a profile opened elsewhere gets no entry, nor does the user's
    // own profile. These checks come first because they need neither the import nor the question
    // to the notes service.
    if (context !== CoreUserHandlerContext.COURSE || !courseId || id === CoreSites.getCurrentSiteUserId()) return false;
    return (await import('../notes')).AddonNotes.isPluginViewNotesEnabledForCourse(courseId);
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'fas-receipt',
      title: 'addon.notes.notes',
      class: 'addon-notes-handler',
      action: (event, { id }, _, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        // The list page reads these parameter names: courseId is required there, and userId
        // narrows the list to this person.
        void CoreNavigator.navigateToSitePath(ADDON_NOTES_PAGE_NAME, { params: { courseId, userId: id } });
      },
    };
  }
}

export const AddonNotesUserHandler = makeSingletonProxy(AddonNotesUserHandlerService);
