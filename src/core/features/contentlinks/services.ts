import type { Type } from '@angular/core';
import { CoreContentLinksDelegateService } from './services/contentlinks-delegate';
import { CoreContentLinksHelperProvider } from './services/contentlinks-helper';

/** The services of this feature that plugins of a site can use. */
export const CORE_CONTENTLINKS_SERVICES: Type<unknown>[] = [CoreContentLinksDelegateService, CoreContentLinksHelperProvider];
