import type { Type } from '@angular/core';
import { CoreContentLinksDelegateService } from './services/contentlinks-delegate';
import { CoreContentLinksHelperProvider } from './services/contentlinks-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_CONTENTLINKS_SERVICES: Type<unknown>[] = [
  CoreContentLinksDelegateService,
  CoreContentLinksHelperProvider,
];
