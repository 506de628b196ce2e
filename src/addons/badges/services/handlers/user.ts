import { Injectable } from '@angular/core';
import type { CoreCourseOptions } from '@/core/features/course/types';
import {
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BADGES_FEATURE_NAME, ADDON_BADGES_MENU_FEATURE_NAME, ADDON_BADGES_PAGE_NAME } from '../../constants';
import { areBadgesEnabled } from '../is-enabled';

/** Leads from a profile, and from the user menu, to the badges of that person. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesUserHandlerService implements CoreUserDelegateHandler {
  /**
   * A site can take badges out of profiles by the name of this handler. With that name here, they would be gone from
   * the user menu, too.
   */
  readonly name = 'AddonBadges:fakename';
  readonly priority = 300;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;

  async isEnabled(): Promise<boolean> {
    return areBadgesEnabled();
  }

  async isEnabledForContext(
    context: CoreUserHandlerContext,
    _courseId?: number,
    navOptions?: Partial<CoreCourseOptions>,
  ): Promise<boolean> {
    const isMenu = context === CoreUserHandlerContext.USER_MENU;
    const site = CoreSites.getCurrentSite();
    if (site?.isFeatureDisabled(isMenu ? ADDON_BADGES_MENU_FEATURE_NAME : ADDON_BADGES_FEATURE_NAME) !== false)
      return false;
    return isMenu || (navOptions?.['badges'] ?? true);
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'fas-trophy',
      title: 'addon.badges.badges',
      action: (event, { id: userId }, _, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        void CoreNavigator.navigateToSitePath(`/${ADDON_BADGES_PAGE_NAME}`, { params: { courseId, userId } });
      },
    };
  }
}

export const AddonBadgesUserHandler = makeSingletonProxy(AddonBadgesUserHandlerService);
