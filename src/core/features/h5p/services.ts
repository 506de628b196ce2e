import type { Type } from '@angular/core';
import { CoreH5PProvider } from './services/h5p';

/** What the scripts of site plugins can use of this feature. */
export const CORE_H5P_SERVICES: Type<unknown>[] = [CoreH5PProvider];
