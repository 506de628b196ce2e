import type { Type } from '@angular/core';
import { CoreStylesService } from './services/styles';

/** What the scripts of site plugins can use of this feature. */
export const CORE_STYLES_SERVICES: Type<unknown>[] = [CoreStylesService];
