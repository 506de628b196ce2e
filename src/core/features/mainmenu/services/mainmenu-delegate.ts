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

  /** Whoever wants to see their courses need not wait until a slow site has told what is on its home page. */
  protected override handlerFound(handler: CoreMainMenuHandler): void {
    const data = this.loaded ? undefined : this.getDisplayData(handler);
    if (!data) return;
    const others = this.sortedHandlersSubject.value.filter(({ name }) => name !== data.name);
    this.sortedHandlersSubject.next([...others, data].sort((a, b) => b.priority - a.priority));
  }
}

export const CoreMainMenuDelegate = makeSingletonProxy(CoreMainMenuDelegateService);
