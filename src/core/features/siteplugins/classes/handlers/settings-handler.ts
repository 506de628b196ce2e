import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsPageHandler } from './page-handler';

/** An entry of the site's preferences that opens a page of a plugin. */
export class CoreSitePluginsSettingsHandler extends CoreSitePluginsPageHandler implements CoreSettingsHandler {
  getDisplayData(): CoreSettingsHandlerData {
    const { title, plugin, handlerSchema, initResult } = this;
    const { icon, class: cssClass } = handlerSchema.displaydata ?? {};
    return { title, icon, class: cssClass, ...describeHandlerPage(plugin, title, handlerSchema, initResult) };
  }
}
