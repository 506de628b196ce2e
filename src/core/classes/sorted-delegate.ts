import { BehaviorSubject, filter, firstValueFrom, type Observable } from 'rxjs';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';

/** What the handler of an ordered delegate shows. */
export interface CoreDelegateDisplayHandler<HandlerData extends object> extends CoreDelegateHandler {
  /** The data to show. A `priority` in them replaces that of the handler. */
  getDisplayData(): HandlerData;
}

/** The data of a handler, with what the delegate adds to them. */
export type CoreDelegateToDisplay<HandlerData extends object> = HandlerData & {
  /** The handler's name. */
  name: string;
  priority: number;
};

/** A delegate whose enabled handlers are shown in the order of their priorities. */
export class CoreSortedDelegate<
  HandlerData extends object,
  HandlerType extends CoreDelegateDisplayHandler<HandlerData>,
> extends CoreDelegate<HandlerType> {
  protected loaded = false;
  protected sortedHandlers: CoreDelegateToDisplay<HandlerData>[] = [];
  protected sortedHandlersSubject = new BehaviorSubject<CoreDelegateToDisplay<HandlerData>[]>([]);

  constructor(delegateName: string) {
    super(delegateName, true);

    CoreEvents.onMultiple([CoreEvents.LOGOUT, CoreEvents.LOGIN], () => this.clearSortedHandlers());
    CoreEvents.on(CoreEvents.SITE_POLICY_AGREED, ({ siteId }) => {
      if (siteId === CoreCurrentSite.get()?.getId()) this.clearSortedHandlers();
    });
  }

  /** Whether the handlers of the current site have been found. */
  areHandlersLoaded(): boolean {
    return this.loaded;
  }

  /** The handlers with the highest priority come first. Empty until they are loaded. */
  getHandlers(): CoreDelegateToDisplay<HandlerData>[] {
    return this.sortedHandlers;
  }

  /** The list of handlers, and a new one after each change. */
  getHandlersObservable(): Observable<CoreDelegateToDisplay<HandlerData>[]> {
    return this.sortedHandlersSubject;
  }

  async getHandlersWhenLoaded(): Promise<CoreDelegateToDisplay<HandlerData>[]> {
    if (this.loaded) return this.sortedHandlers;
    return firstValueFrom(this.sortedHandlersSubject.pipe(filter(() => this.loaded)));
  }

  clearSortedHandlers(): void {
    this.loaded = false;
    this.sortedHandlersSubject.next([]);
    this.sortedHandlers = [];
  }

  protected override updateData(): void {
    const handlers = Object.values(this.enabledHandlers)
      .map((handler) => this.getDisplayData(handler))
      .filter((data) => data !== undefined)
      .sort((a, b) => b.priority - a.priority);

    this.loaded = true;
    this.sortedHandlersSubject.next(handlers);
    this.sortedHandlers = handlers;
  }

  protected getDisplayData(handler: HandlerType): CoreDelegateToDisplay<HandlerData> | undefined {
    try {
      const data = handler.getDisplayData();
      return Object.assign(data, {
        name: handler.name,
        priority: (data as { priority?: number }).priority ?? handler.priority ?? 0,
      });
    } catch (error) {
      // if one handler fails, the others are still shown
      this.logger.error(`Error getting what ${handler.name} shows`, error);
      return undefined;
    }
  }
}
