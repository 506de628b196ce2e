import type { Type } from '@angular/core';
import { AddonMessagesProvider } from './services/messages';
import { AddonMessagesOfflineProvider } from './services/messages-offline';
import { AddonMessagesSyncProvider } from './services/messages-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MESSAGES_SERVICES: Type<unknown>[] = [
  AddonMessagesProvider,
  AddonMessagesOfflineProvider,
  AddonMessagesSyncProvider,
];
