import type { Type } from '@angular/core';
import { CoreTagProvider } from './services/tag';
import { CoreTagAreaDelegateService } from './services/tag-area-delegate';
import { CoreTagHelperProvider } from './services/tag-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_TAG_SERVICES: Type<unknown>[] = [CoreTagAreaDelegateService, CoreTagHelperProvider, CoreTagProvider];
