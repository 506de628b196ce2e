import type { Type } from '@angular/core';
import { CoreStylesService } from './services/styles';

/** The services of this feature that plugins of a site can use. */
export const CORE_STYLES_SERVICES: Type<unknown>[] = [CoreStylesService];
