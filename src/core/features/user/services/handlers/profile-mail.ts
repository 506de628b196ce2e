/*
 * Offers to mail another user from their profile. The user delegate first awaits isEnabledForUser
 * and only then calls getDisplayData, whose action opens a mailto: address with the email of the
 * user passed to it.
 */
import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  type CoreUserHandlerDisplayData,
} from '../user-delegate';

/** Lets the user write an email to somebody. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileMailHandlerService implements CoreUserDelegateHandler {
  readonly name = 'CoreUserProfileMail';
  /**
   * The delegate sorts by descending priority and counts a missing one as 0.
   */
  readonly priority = 700;
  readonly type = CoreUserDelegateService.TYPE_COMMUNICATION;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForUser({ id, email }: CoreUserBasicData): Promise<boolean> {
    // An absent or empty email hides the entry too. Without cacheEnabled, this is asked again for
    // each list.
    return id !== CoreSites.getCurrentSiteUserId() && !!email;
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'mail',
      title: 'core.user.sendemail',
      class: 'core-user-profile-mail',
      action: (event, { email }) => {
        event.preventDefault();
        event.stopPropagation();
        void CoreUtils.openInBrowser(`mailto:${email}`, { showBrowserWarning: false });
      },
    };
  }
}

export const CoreUserProfileMailHandler = makeSingletonProxy(CoreUserProfileMailHandlerService);
