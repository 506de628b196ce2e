import type { Type } from '@angular/core';
import { CoreLoginHelperProvider } from './services/login-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_LOGIN_SERVICES: Type<unknown>[] = [CoreLoginHelperProvider];
