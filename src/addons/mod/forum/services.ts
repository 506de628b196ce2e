import type { Type } from '@angular/core';
import { AddonModForumProvider } from './services/forum';
import { AddonModForumHelperProvider } from './services/forum-helper';
import { AddonModForumOfflineProvider } from './services/forum-offline';
import { AddonModForumSyncProvider } from './services/forum-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_FORUM_SERVICES: Type<unknown>[] = [
  AddonModForumProvider,
  AddonModForumOfflineProvider,
  AddonModForumHelperProvider,
  AddonModForumSyncProvider,
];
