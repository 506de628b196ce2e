import type { CoreSite } from '@/core/classes/site/site';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePromisedValue } from './promised-value';

/** Deals with one kind of thing for a delegate. */
export interface CoreDelegateHandler {
  /** Unique within the delegate; also part of the name by which a site switches the handler off. */
  name: string;
  /** Higher comes first, in delegates that have an order. */
  priority?: number;
  /** Whether the handler can work on the current site. */
  isEnabled(): Promise<boolean>;
}

/**
 * A registry of handlers, one for each kind of thing. Calls are routed to the handler that is enabled for a name on
 * the current site.
 */
export class CoreDelegate<HandlerType extends CoreDelegateHandler> {
  /** The handler for names that no enabled handler has. */
  protected defaultHandler?: HandlerType;
  /** The property of a handler that holds the name it answers for. */
  protected handlerNameProperty = 'name';
  /** What stands before a handler's name in a site's list of disabled features. */
  protected featurePrefix = '';
  protected handlers: Record<string, HandlerType> = {};
  /** Those that work on the current site. */
  protected enabledHandlers: Record<string, HandlerType> = {};
  /** Resolved once the enabled handlers were found for the first time. */
  protected handlersInitPromise: Promise<void>;
  protected logger: CoreLogger;

  private handlersInit = new CorePromisedValue<void>();
  private lastUpdate = 0;
  private updating?: Promise<void>;
  private enabledSiteId?: string;

  constructor(delegateName: string, listenSiteEvents = true) {
    this.logger = CoreLogger.getInstance(delegateName);
    this.handlersInitPromise = this.handlersInit;
    if (!listenSiteEvents) return;

    const events = [CoreEvents.LOGIN, CoreEvents.SITE_UPDATED, CoreEvents.SITE_PLUGINS_LOADED, CoreEvents.SITE_POLICY_AGREED] as const;
    CoreEvents.onMultiple(events, ({ siteId }) => {
      const site = CoreCurrentSite.get();
      if (site?.getId() === siteId) void this.startUpdate(site);
    });

    const current = CoreCurrentSite.get(); // of a delegate that is loaded after the login; its handlers are registered in a moment
    if (current) this.updating = Promise.resolve().then(() => this.startUpdate(current));
  }

  /** Waits for the end when it is being found out which handlers work on the current site. */
  async whenHandlersUpdated(): Promise<void> {
    for (let awaited: Promise<void> | undefined; awaited !== this.updating;) {
      awaited = this.updating;
      await awaited;
    }
  }

  /** Adds a handler, for good. The first one with a name keeps it; false for any other. */
  registerHandler(handler: HandlerType): boolean {
    const name = String(handler[this.handlerNameProperty as keyof HandlerType]);
    if (Object.hasOwn(this.handlers, name)) {
      this.logger.warn(`'${name}' is handled by '${this.handlers[name].name}' already: '${handler.name}' is left out`);
      return false;
    }

    this.handlers[name] = handler;
    return true;
  }

  hasHandler(name: string, enabled = false): boolean {
    return !!this.getHandler(name, enabled);
  }

  /** Whether the site has switched a handler off. */
  isFeatureDisabled(handler: HandlerType, site: CoreSite): boolean {
    return !!this.featurePrefix && site.isFeatureDisabled(this.featurePrefix + handler.name);
  }

  protected getHandler(name: string, enabled = false): HandlerType | undefined {
    const handlers = enabled ? this.enabledHandlers : this.handlers;
    return Object.hasOwn(handlers, name) ? handlers[name] : undefined;
  }

  /** Calls a function of the enabled handler for a name, or of the default handler. Answers nothing when there is none. */
  protected executeFunctionOnEnabled<Result = unknown>(
    name: string, functionName: keyof HandlerType & string, params: readonly unknown[] = [],
  ): Result | undefined {
    return this.execute<Result>(this.getHandler(name, true), functionName, params);
  }

  /** The same on a handler that may be disabled. */
  protected executeFunction<Result = unknown>(
    name: string, functionName: keyof HandlerType & string, params: readonly unknown[] = [],
  ): Result | undefined {
    return this.execute<Result>(this.getHandler(name), functionName, params);
  }

  /** Whether the enabled handler for a name has a function. */
  protected hasFunction(name: string, functionName: keyof HandlerType & string): boolean {
    return typeof this.getHandler(name, true)?.[functionName] === 'function';
  }

  /** Called for a handler that works on the current site, while others may still be asking the site. */
  protected handlerFound?(handler: HandlerType): void;

  /** Called each time the enabled handlers were found. */
  protected updateData(): void {
    // for subclasses
  }

  private execute<Result>(
    handler: HandlerType | undefined, functionName: keyof HandlerType & string, params: readonly unknown[],
  ): Result | undefined {
    const owner = handler ?? this.defaultHandler;
    const fn = owner?.[functionName];
    return typeof fn === 'function' ? fn.apply(owner, params) as Result : undefined;
  }

  /** The latest update is the one to wait for: those before it end without a result. */
  protected startUpdate(site: CoreSite): Promise<void> {
    this.updating = this.updateHandlers(site);
    return this.updating;
  }

  /** Finds out which handlers work on the site. */
  private async updateHandlers(site: CoreSite): Promise<void> {
    const update = ++this.lastUpdate;
    if (this.enabledSiteId !== site.getId()) this.enabledHandlers = {}; // those of another site are of no use here

    const names = Object.keys(this.handlers);
    const enabled = await Promise.all(names.map(async (name) => {
      const isEnabled = await this.isHandlerEnabled(this.handlers[name], site);
      if (isEnabled && update === this.lastUpdate && CoreCurrentSite.get()?.getId() === site.getId()) this.handlerFound?.(this.handlers[name]);
      return isEnabled;
    }));
    if (update !== this.lastUpdate) return; // a later one knows better

    if (CoreCurrentSite.get()?.getId() === site.getId()) {
      this.enabledSiteId = site.getId();
      this.enabledHandlers = Object.fromEntries(names.filter((_, index) => enabled[index]).map((name) => [name, this.handlers[name]]));
      this.updateData();
    }
    this.handlersInit.resolve();
  }

  private async isHandlerEnabled(handler: HandlerType, site: CoreSite): Promise<boolean> {
    try {
      return !this.isFeatureDisabled(handler, site) && await handler.isEnabled();
    } catch (error) {
      this.logger.error(`Error checking whether ${handler.name} is enabled`, error);
      return false;
    }
  }
}
