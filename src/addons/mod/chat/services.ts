import type { Type } from '@angular/core';
import { AddonModChatProvider } from './services/chat';
import { AddonModChatHelperProvider } from './services/chat-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_CHAT_SERVICES: Type<unknown>[] = [AddonModChatProvider, AddonModChatHelperProvider];
