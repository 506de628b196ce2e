import { Injectable } from '@angular/core';
import { CoreSortedDelegate } from '@/core/classes/sorted-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../types';

export type { CoreMainMenuHandler, CoreMainMenuHandlerData, CoreMainMenuHandlerToDisplay } from '../types';

/** Features register here what they add to the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuDelegateService extends CoreSortedDelegate<CoreMainMenuHandlerData, CoreMainMenuHandler> {
  protected override featurePrefix = 'CoreMainMenuDelegate_';

  constructor() {
    super('CoreMainMenuDelegate');
  }
}

export const CoreMainMenuDelegate = makeSingletonProxy(CoreMainMenuDelegateService);
