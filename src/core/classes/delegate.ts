import type { CoreSite } from '@/core/classes/site/site';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePromisedValue } from './promised-value';

/** Handles one type of things for a delegate, for example one type of activities. */
export interface CoreDelegateHandler {
  /** Unique within the delegate; also part of the name by which a site switches the handler off. */
  name: string;
  /** Higher comes first, in delegates that have an order. */
  priority?: number;
  /** Whether the handler can work on the current site. */
  isEnabled(): Promise<boolean>;
}

/**
 * Keeps a list of handlers, each for one type of things. Passes calls on to the handler of a type, if it is enabled on
 * the current site.
 */
export class CoreDelegate<HandlerType extends CoreDelegateHandler> {
  /** Handles the names for which there is no enabled handler. */
  protected defaultHandler?: HandlerType;
  /** The property of a handler that holds the name it answers for. */
  protected handlerNameProperty = 'name';
  /** The text before a handler's name in the list of features that a site has switched off. */
  protected featurePrefix = '';
  /**
   * The methods that deal with work on the device. It may belong to an account that is not open, while only the enabled
   * handlers of the open one are known. So they are also called when the handler is not enabled.
   */
  protected readonly workMethods: readonly (keyof HandlerType & string)[] = [];
  protected handlers: Record<string, HandlerType> = {};
  /** The handlers that work on the current site. */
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

    const events = [
      CoreEvents.LOGIN,
      CoreEvents.SITE_UPDATED,
      CoreEvents.SITE_PLUGINS_LOADED,
      CoreEvents.SITE_POLICY_AGREED,
    ] as const;
    CoreEvents.onMultiple(events, ({ siteId }) => {
      const site = CoreCurrentSite.get();
      if (site?.getId() === siteId) void this.startUpdate(site);
    });

    // A delegate may be loaded when the user is logged in already. Its handlers are registered right after it is
    // created.
    const current = CoreCurrentSite.get();
    if (current) this.updating = Promise.resolve().then(() => this.startUpdate(current));
  }

  /** If the app is finding out which handlers work on the current site, this waits for the result. */
  async whenHandlersUpdated(): Promise<void> {
    for (let awaited: Promise<void> | undefined; awaited !== this.updating;) {
      awaited = this.updating;
      await awaited;
    }
  }

  /**
   * Adds a handler, which can't be removed again. When several have the same name, the first one counts, and this
   * answers false for the others.
   */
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

  /**
   * Calls a method of the enabled handler for a name, or of the default handler. Answers nothing when there is no such
   * method.
   */
  protected executeFunctionOnEnabled<Result = unknown>(
    name: string,
    functionName: keyof HandlerType & string,
    params: readonly unknown[] = [],
  ): Result | undefined {
    return this.execute<Result>(this.getHandlerFor(name, functionName), functionName, params);
  }

  /** As `executeFunctionOnEnabled`, but the handler may be disabled. */
  protected executeFunction<Result = unknown>(
    name: string,
    functionName: keyof HandlerType & string,
    params: readonly unknown[] = [],
  ): Result | undefined {
    return this.execute<Result>(this.getHandler(name), functionName, params);
  }

  /** Whether the enabled handler for a name has a method. */
  protected hasFunction(name: string, functionName: keyof HandlerType & string): boolean {
    return typeof this.getHandlerFor(name, functionName)?.[functionName] === 'function';
  }

  private getHandlerFor(name: string, functionName: keyof HandlerType & string): HandlerType | undefined {
    return this.getHandler(name, !this.workMethods.includes(functionName));
  }

  /**
   * Called for each handler that works on the current site. Other handlers may still be waiting for an answer of the
   * site.
   */
  protected handlerFound?(handler: HandlerType): void;

  /** Called each time the enabled handlers were found. */
  protected updateData(): void {
    // for subclasses
  }

  private execute<Result>(
    handler: HandlerType | undefined,
    functionName: keyof HandlerType & string,
    params: readonly unknown[],
  ): Result | undefined {
    const owner = handler ?? this.defaultHandler;
    const fn = owner?.[functionName];
    return typeof fn === 'function' ? (fn.apply(owner, params) as Result) : undefined;
  }

  /**
   * Finds the enabled handlers. A later call makes earlier ones end without a result, so everybody waits for the
   * latest.
   */
  protected startUpdate(site: CoreSite): Promise<void> {
    this.updating = this.updateHandlers(site);
    return this.updating;
  }

  /** Finds out which handlers work on the site. */
  private async updateHandlers(site: CoreSite): Promise<void> {
    const update = ++this.lastUpdate;
    // the handlers of the site before don't count on this one
    if (this.enabledSiteId !== site.getId()) this.enabledHandlers = {};

    const names = Object.keys(this.handlers);
    const isCurrent = (): boolean => update === this.lastUpdate && CoreCurrentSite.get()?.getId() === site.getId();
    const enabled = await Promise.all(names.map((name) => this.checkHandler(this.handlers[name], site, isCurrent)));
    // a later update has begun, and its result counts
    if (update !== this.lastUpdate) return;

    if (CoreCurrentSite.get()?.getId() === site.getId()) {
      this.enabledSiteId = site.getId();
      this.enabledHandlers = Object.fromEntries(
        names.filter((_, index) => enabled[index]).map((name) => [name, this.handlers[name]]),
      );
      this.updateData();
    }
    this.handlersInit.resolve();
  }

  /**
   * Whether a handler works on the site. There are over a hundred and fifty of them, which are all asked before the first
   * page shows. So this waits only for what a handler itself has to wait for.
   */
  private checkHandler(handler: HandlerType, site: CoreSite, isCurrent: () => boolean): boolean | Promise<boolean> {
    const failed = (error: unknown): false => {
      this.logger.error(`Error checking whether ${handler.name} is enabled`, error);
      return false;
    };
    try {
      if (this.isFeatureDisabled(handler, site)) return false;
      // scripts of sites may answer at once
      return Promise.resolve(handler.isEnabled()).then((isEnabled) => {
        if (isEnabled && isCurrent()) this.handlerFound?.(handler);
        return isEnabled;
      }, failed);
    } catch (error) {
      return failed(error);
    }
  }
}
