/*
 * Keeps the tabs of the home page in a list of their own, though they have the same handler type
 * as the main menu. The base class does the work, and other code shares one instance through the
 * proxy.
 */
import { Injectable } from '@angular/core';
import { CoreSortedDelegate } from '@/core/classes/sorted-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../types';

export type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../types';

/** Features register the tabs of the home page here. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuHomeDelegateService extends CoreSortedDelegate<CoreMainMenuHandlerData, CoreMainMenuHandler> {
  protected override featurePrefix = 'CoreMainMenuHomeDelegate_';

  constructor() {
    super('CoreMainMenuHomeDelegate');
  }
}

export const CoreMainMenuHomeDelegate = makeSingletonProxy(CoreMainMenuHomeDelegateService);
