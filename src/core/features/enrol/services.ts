import type { Type } from '@angular/core';
import { CoreEnrolService } from './services/enrol';
import { CoreEnrolDelegateService } from './services/enrol-delegate';
import { CoreEnrolHelperService } from './services/enrol-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_ENROL_SERVICES: Type<unknown>[] = [
  CoreEnrolService,
  CoreEnrolHelperService,
  CoreEnrolDelegateService,
];
