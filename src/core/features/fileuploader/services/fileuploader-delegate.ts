import { Injectable } from '@angular/core';
import { CoreDelegate } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerDataToReturn } from '../types';

const NAME = 'CoreFileUploaderDelegate';

/** Knows the sources from which users can take files. Features can add their own. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderDelegateService extends CoreDelegate<CoreFileUploaderHandler> {
  protected override featurePrefix = `${NAME}_`;

  constructor() {
    super(NAME, true);
    CoreEvents.on(CoreEvents.LOGOUT, () => this.clearSiteHandlers());
  }

  clearSiteHandlers(): void {
    this.enabledHandlers = {};
  }

  /**
   * The sources to offer, in their order. If only some types of files are accepted, the sources that support at least
   * one of them.
   */
  getHandlers(mimetypes?: string[]): CoreFileUploaderHandlerDataToReturn[] {
    const sources: CoreFileUploaderHandlerDataToReturn[] = [];
    for (const handler of Object.values(this.enabledHandlers)) {
      const supported = mimetypes && (handler.getSupportedMimetypes?.(mimetypes) ?? []);
      if (supported?.length !== 0)
        sources.push({ ...handler.getData(), priority: handler.priority ?? 0, mimetypes: supported });
    }
    return sources.sort((a, b) => b.priority - a.priority);
  }
}

export const CoreFileUploaderDelegate = makeSingletonProxy(CoreFileUploaderDelegateService);
