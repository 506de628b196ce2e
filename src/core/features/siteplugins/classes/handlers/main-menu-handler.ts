import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsPageHandler } from './page-handler';

/** An entry of the main menu that opens a page of a plugin. */
export class CoreSitePluginsMainMenuHandler extends CoreSitePluginsPageHandler implements CoreMainMenuHandler {
  getDisplayData(): CoreMainMenuHandlerData {
    const { icon = 'fas-puzzle-piece', class: cssClass } = this.handlerSchema.displaydata ?? {};
    const { page, params } = describeHandlerPage(this.plugin, this.title, this.handlerSchema, this.initResult);
    // pages of plugins can't be tabs, as each tab needs a page of its own
    return { title: this.title, icon, class: cssClass, page, pageParams: params, onlyInMore: true };
  }
}
