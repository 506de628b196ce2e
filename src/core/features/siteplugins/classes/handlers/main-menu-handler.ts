import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** An entry of the main menu that opens a page of a plugin. */
export class CoreSitePluginsMainMenuHandler extends CoreSitePluginsBaseHandler implements CoreMainMenuHandler {
  readonly priority: number;

  constructor(
    name: string, private readonly title: string, private readonly plugin: CoreSitePluginsPlugin,
    private readonly handlerSchema: CoreSitePluginsHandlerData, private readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
    this.priority = handlerSchema.priority ?? 0;
  }

  getDisplayData(): CoreMainMenuHandlerData {
    const { icon = 'fas-puzzle-piece', class: cssClass } = this.handlerSchema.displaydata ?? {};
    const { page, params } = describeHandlerPage(this.plugin, this.title, this.handlerSchema, this.initResult);
    return { title: this.title, icon, class: cssClass, page, pageParams: params, onlyInMore: true }; // tabs have pages of their own
  }
}
