import type { Type } from '@angular/core';
import { AddonModLabelProvider } from './services/label';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_LABEL_SERVICES: Type<unknown>[] = [AddonModLabelProvider];
