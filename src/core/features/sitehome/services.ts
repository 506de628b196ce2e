import type { Type } from '@angular/core';
import { CoreSiteHomeProvider } from './services/sitehome';

/** What the scripts of site plugins can use of this feature. */
export const CORE_SITEHOME_SERVICES: Type<unknown>[] = [CoreSiteHomeProvider];
