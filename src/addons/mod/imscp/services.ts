import type { Type } from '@angular/core';
import { AddonModImscpProvider } from './services/imscp';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_IMSCP_SERVICES: Type<unknown>[] = [AddonModImscpProvider];
