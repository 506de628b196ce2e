import type { Type } from '@angular/core';
import { CoreGradesProvider } from './services/grades';
import { CoreGradesHelperProvider } from './services/grades-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_GRADES_SERVICES: Type<unknown>[] = [CoreGradesProvider, CoreGradesHelperProvider];
