import type { Type } from '@angular/core';
import { CoreMainMenuHomeDelegateService } from './services/home-delegate';
import { CoreMainMenuProvider } from './services/mainmenu';
import { CoreMainMenuDelegateService } from './services/mainmenu-delegate';

/** What the scripts of site plugins can use of this feature. */
export const CORE_MAINMENU_SERVICES: Type<unknown>[] = [
  CoreMainMenuHomeDelegateService,
  CoreMainMenuDelegateService,
  CoreMainMenuProvider,
];
