import { inject, type InjectionToken, Injector } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { createHandlers } from '@/core/classes/module-handlers';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import type { CoreQuestionHandlersLoader } from './loaders';

/**
 * Handlers that are loaded when somebody first waits for them. Await `whenHandlersUpdated()` before the questions
 * without a promise.
 */
export class CoreQuestionAddonDelegate<
  HandlerType extends CoreDelegateHandler & { type: string },
> extends CoreDelegate<HandlerType> {
  protected override handlerNameProperty = 'type';
  private readonly load: CoreQuestionHandlersLoader | null;
  private readonly injector = inject(Injector);
  private loading?: Promise<void>;

  constructor(
    delegateName: string,
    loader: InjectionToken<CoreQuestionHandlersLoader>,
    private readonly token: InjectionToken<HandlerType[]>,
  ) {
    super(delegateName);
    this.load = inject(loader, { optional: true });
  }

  override async whenHandlersUpdated(): Promise<void> {
    this.loading ??= this.loadHandlers().catch((error: unknown) => {
      this.loading = undefined; // the next one tries again
      throw error;
    });
    await this.loading;
    await super.whenHandlersUpdated();
  }

  private async loadHandlers(): Promise<void> {
    if (!this.load) return;
    const own = createHandlers(this.injector, await this.load(), this.token);
    // the app's own handlers come last, so that plugins can't replace them
    this.handlers = { ...this.handlers, ...Object.fromEntries(own.map((handler) => [handler.type, handler])) };
    const site = CoreCurrentSite.get();
    if (site) void this.startUpdate(site);
  }
}
