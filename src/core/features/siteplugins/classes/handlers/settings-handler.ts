import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** An entry of the site's preferences that opens a page of a plugin. */
export class CoreSitePluginsSettingsHandler extends CoreSitePluginsBaseHandler implements CoreSettingsHandler {
  readonly priority: number;

  constructor(
    name: string, private readonly title: string, private readonly plugin: CoreSitePluginsPlugin,
    private readonly handlerSchema: CoreSitePluginsHandlerData, private readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
    this.priority = handlerSchema.priority ?? 0;
  }

  getDisplayData(): CoreSettingsHandlerData {
    const { title, plugin, handlerSchema, initResult } = this;
    const { icon, class: cssClass } = handlerSchema.displaydata ?? {};
    return { title, icon, class: cssClass, ...describeHandlerPage(plugin, title, handlerSchema, initResult) };
  }
}
