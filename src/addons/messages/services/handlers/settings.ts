/*
 * Describes the settings entry that leads to the preferences of messages, and offers it only while
 * messaging is enabled.
 */
import { Injectable } from '@angular/core';
import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MESSAGES_PAGE_NAME } from '../../constants';
import { isMessagingEnabled } from '../availability';

/** The preferences of messages among those of the site. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSettingsHandlerService implements CoreSettingsHandler {
  static readonly PAGE_NAME = ADDON_MESSAGES_PAGE_NAME;

  name = 'AddonMessages';
  priority = 600;

  isEnabled(): Promise<boolean> {
    return isMessagingEnabled();
  }

  getDisplayData(): CoreSettingsHandlerData {
    // Built anew at each call, unlike the main menu's handler, which keeps one object because its
    // badge changes. A caller may therefore alter the result without affecting later ones.
    return {
      icon: 'fas-comments',
      title: 'addon.messages.messages',
      page: ADDON_MESSAGES_PAGE_NAME,
      class: 'addon-messages-settings-handler',
    };
  }
}

export const AddonMessagesSettingsHandler = makeSingletonProxy(AddonMessagesSettingsHandlerService);
