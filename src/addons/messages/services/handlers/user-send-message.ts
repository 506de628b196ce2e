/*
 * Puts a button on user profiles that opens the discussion with that person. The three checks go
 * from general to particular: messaging as a whole, a current site, then the user shown. Only the
 * last depends on the profile, and the button's action needs nothing but that user's id.
 */
import { Injectable } from '@angular/core';
import {
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { isMessagingEnabled } from '../availability';

/** Lets people write to somebody whose profile they see. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSendMessageUserHandlerService implements CoreUserDelegateHandler {
  name = 'AddonMessages:sendMessage';
  priority = 1000;
  type = CoreUserDelegateService.TYPE_COMMUNICATION;

  isEnabled(): Promise<boolean> {
    return isMessagingEnabled();
  }

  async isEnabledForContext(): Promise<boolean> {
    return !!CoreSites.getCurrentSite();
  }

  async isEnabledForUser({ id }: CoreUserBasicData): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();
    // The version matters just for one's own profile: user 5 looking at user 8 passes at once,
    // user 5 looking at user 5 needs 3.7.
    return id !== site.getUserId() || site.isVersionGreaterEqualThan('3.7'); // since then one can write to oneself
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'fas-paper-plane',
      title: 'addon.messages.message',
      class: 'addon-messages-send-message-handler',
      action: (event, { id }) => {
        // The tap is used up here, so that elements around the button don't react to it as well.
        event.preventDefault();
        event.stopPropagation();
        // Not awaited: the action returns at once, while the page is still opening.
        void CoreNavigator.navigateToSitePath(`/messages/discussion/user/${id}`, {
          params: { showKeyboard: true, hideInfo: true },
        });
      },
    };
  }
}

export const AddonMessagesSendMessageUserHandler = makeSingletonProxy(AddonMessagesSendMessageUserHandlerService);
