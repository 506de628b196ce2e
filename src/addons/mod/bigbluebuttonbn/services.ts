import type { Type } from '@angular/core';
import { AddonModBBBService } from './services/bigbluebuttonbn';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_BBB_SERVICES: Type<unknown>[] = [AddonModBBBService];
