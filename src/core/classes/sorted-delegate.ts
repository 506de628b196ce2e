import { BehaviorSubject, filter, firstValueFrom, type Observable } from 'rxjs';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';

/** What the handler of an ordered delegate shows. */
export interface CoreDelegateDisplayHandler<HandlerData extends object> extends CoreDelegateHandler {
  /** The data to show; a `priority` in it wins over the handler's. */
  getDisplayData(): HandlerData;
}

/** Display data with what the delegate adds. */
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

  /** Whether the list is the one of the current site. */
  areHandlersLoaded(): boolean {
    return this.loaded;
  }

  /** Highest priority first. Empty while not loaded. */
  getHandlers(): CoreDelegateToDisplay<HandlerData>[] {
    return this.sortedHandlers;
  }

  /** The list now and at every change. */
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
      return Object.assign(data, { name: handler.name, priority: (data as { priority?: number }).priority ?? handler.priority ?? 0 });
    } catch (error) {
      this.logger.error(`Error getting what ${handler.name} shows`, error); // the others are still shown
      return undefined;
    }
  }
}
