import type { Type } from '@angular/core';
import { CoreXAPIOfflineProvider } from './services/offline';
import { CoreXAPIProvider } from './services/xapi';

/** What the scripts of site plugins can use of this feature. */
export const CORE_XAPI_SERVICES: Type<unknown>[] = [CoreXAPIProvider, CoreXAPIOfflineProvider];
