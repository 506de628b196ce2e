import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** Base of the handlers that add a way to a page of a plugin. */
export class CoreSitePluginsPageHandler extends CoreSitePluginsBaseHandler {
  readonly priority: number;

  constructor(
    name: string,
    protected readonly title: string,
    protected readonly plugin: CoreSitePluginsPlugin,
    protected readonly handlerSchema: CoreSitePluginsHandlerData,
    protected readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
    this.priority = handlerSchema.priority ?? 0;
  }
}
