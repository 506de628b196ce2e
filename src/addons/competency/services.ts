import type { Type } from '@angular/core';
import { AddonCompetencyProvider } from './services/competency';
import { AddonCompetencyHelperProvider } from './services/competency-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_COMPETENCY_SERVICES: Type<unknown>[] = [AddonCompetencyProvider, AddonCompetencyHelperProvider];
