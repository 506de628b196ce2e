import type { Type } from '@angular/core';
import { CoreBlockDelegateService } from './services/block-delegate';
import { CoreBlockHelperProvider } from './services/block-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_BLOCK_SERVICES: Type<unknown>[] = [CoreBlockDelegateService, CoreBlockHelperProvider];
