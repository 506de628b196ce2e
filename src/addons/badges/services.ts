import type { Type } from '@angular/core';
import { AddonBadgesProvider } from './services/badges';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_BADGES_SERVICES: Type<unknown>[] = [AddonBadgesProvider];
