import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { SITE_PLUGINS_PAGE } from '../../constants';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A tab of the home page that shows what a plugin answers. */
export class CoreSitePluginsMainMenuHomeHandler extends CoreSitePluginsBaseHandler implements CoreMainMenuHandler {
  readonly priority: number;

  constructor(
    name: string, private readonly title: string, private readonly plugin: CoreSitePluginsPlugin,
    private readonly handlerSchema: CoreSitePluginsHandlerData, private readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
    this.priority = handlerSchema.priority ?? 0;
  }

  getDisplayData(): CoreMainMenuHandlerData {
    const { title, plugin, handlerSchema, initResult } = this;
    return {
      title,
      icon: '',
      class: handlerSchema.displaydata?.class,
      page: `${SITE_PLUGINS_PAGE}/homecontent/${plugin.component}/${handlerSchema.method}`,
      pageParams: describeHandlerPage(plugin, title, handlerSchema, initResult).params,
    };
  }
}
