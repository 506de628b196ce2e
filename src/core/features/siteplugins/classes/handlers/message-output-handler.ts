/*
 * Adds an entry for a plugin to the preferences of one message processor. The processor's name
 * ties the handler to that processor, while the title, the schema and the init result shape the
 * entry and the page it opens.
 */
import type {
  AddonMessageOutputHandler,
  AddonMessageOutputProcessorDisplayData,
} from '@/addons/messageoutput/services/messageoutput-delegate';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { describeHandlerPage } from '../plugin-page';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** What a plugin adds to the preferences of a way in which the site delivers messages. */
export class CoreSitePluginsMessageOutputHandler
  extends CoreSitePluginsBaseHandler
  implements AddonMessageOutputHandler
{
  constructor(
    name: string,
    readonly processorName: string,
    private readonly title: string,
    private readonly plugin: CoreSitePluginsPlugin,
    private readonly handlerSchema: CoreSitePluginsHandlerData,
    private readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
  }

  getDisplayData(): AddonMessageOutputProcessorDisplayData {
    const { title, plugin, handlerSchema, initResult } = this;
    // Computed at each call from the init result given at construction, which is readonly here.
    const { page, params } = describeHandlerPage(plugin, title, handlerSchema, initResult);
    // Missing values get defaults: no icon name and priority 0. A priority of 0 in the schema is
    // kept as it is.
    return {
      label: title,
      icon: handlerSchema.displaydata?.icon ?? '',
      priority: handlerSchema.priority ?? 0,
      page,
      pageParams: params,
    };
  }
}
