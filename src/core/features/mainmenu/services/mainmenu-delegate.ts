import { Injectable } from '@angular/core';
import { CoreSortedDelegate } from '@/core/classes/sorted-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../types';

export type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../types';

/** Features register the entries of the main menu here. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuDelegateService extends CoreSortedDelegate<CoreMainMenuHandlerData, CoreMainMenuHandler> {
  protected override featurePrefix = 'CoreMainMenuDelegate_';

  constructor() {
    super('CoreMainMenuDelegate');
  }

  /**
   * Shows each entry as soon as it is known to be enabled. So people can open their courses before a slow site has told
   * what the home page has.
   */
  protected override handlerFound(handler: CoreMainMenuHandler): void {
    const data = this.loaded ? undefined : this.getDisplayData(handler);
    if (!data) return;
    const others = this.sortedHandlersSubject.value.filter(({ name }) => name !== data.name);
    this.sortedHandlersSubject.next([...others, data].sort((a, b) => b.priority - a.priority));
  }
}

export const CoreMainMenuDelegate = makeSingletonProxy(CoreMainMenuDelegateService);
