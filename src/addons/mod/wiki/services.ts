import type { Type } from '@angular/core';
import { AddonModWikiProvider } from './services/wiki';
import { AddonModWikiOfflineProvider } from './services/wiki-offline';
import { AddonModWikiSyncProvider } from './services/wiki-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_WIKI_SERVICES: Type<unknown>[] = [
  AddonModWikiProvider,
  AddonModWikiOfflineProvider,
  AddonModWikiSyncProvider,
];
