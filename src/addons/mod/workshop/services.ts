import type { Type } from '@angular/core';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_WORKSHOP_SERVICES: Type<unknown>[] = [];
