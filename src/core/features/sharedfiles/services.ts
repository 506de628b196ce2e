import type { Type } from '@angular/core';
import { CoreSharedFilesProvider } from './services/sharedfiles';
import { CoreSharedFilesHelperProvider } from './services/sharedfiles-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_SHAREDFILES_SERVICES: Type<unknown>[] = [CoreSharedFilesProvider, CoreSharedFilesHelperProvider];
