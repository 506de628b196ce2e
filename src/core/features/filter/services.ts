import type { Type } from '@angular/core';
import { CoreFilterProvider } from './services/filter';
import { CoreFilterDelegateService } from './services/filter-delegate';
import { CoreFilterHelperProvider } from './services/filter-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_FILTER_SERVICES: Type<unknown>[] = [
  CoreFilterProvider,
  CoreFilterDelegateService,
  CoreFilterHelperProvider,
];
