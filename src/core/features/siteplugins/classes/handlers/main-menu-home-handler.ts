/*
 * Describes a plugin's tab on the home page, with its title, class, path and page parameters.
 */
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { SITE_PLUGINS_PAGE } from '../../constants';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsPageHandler } from './page-handler';

/** A tab of the home page that shows what a plugin answers. */
export class CoreSitePluginsMainMenuHomeHandler extends CoreSitePluginsPageHandler implements CoreMainMenuHandler {
  getDisplayData(): CoreMainMenuHandlerData {
    const { title, plugin, handlerSchema, initResult } = this;
    // Only the params of describeHandlerPage are used, since the path differs: component
    // local_news with method view gives one ending in homecontent/local_news/view.
    return {
      title,
      icon: '',
      class: handlerSchema.displaydata?.class,
      page: `${SITE_PLUGINS_PAGE}/homecontent/${plugin.component}/${handlerSchema.method}`,
      pageParams: describeHandlerPage(plugin, title, handlerSchema, initResult).params,
    };
  }
}
