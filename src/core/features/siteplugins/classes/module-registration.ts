import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { Translate } from '@/core/singletons';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsDeclaration } from './declaration';
import { CoreSitePluginsModuleHandler } from './handlers/module-handler';
import { CoreSitePluginsModulePrefetchHandler } from './handlers/module-prefetch-handler';
import { translatePluginName } from './plugin-name';

/** The app's own handlers of links come first. */
const LINK_PRIORITY = -1;

/** Links to the list of a plugin's activities, whose name is among the texts of the plugin. */
class ListLinkHandler extends CoreContentLinksModuleListHandler {
  constructor(
    uniqueName: string,
    modName: string,
    private readonly textPrefix: string,
  ) {
    super(uniqueName, modName);
  }

  protected override getActivitiesName(): string {
    const key = `${this.textPrefix}modulenameplural`;
    const name = Translate.instant(key);
    return name === key ? translatePluginName(this.textPrefix, this.modName) : name;
  }
}

/**
 * Brings a type of activities to the app, with its downloads and the links to it.
 *
 * @param textPrefix What stands before the ids of the plugin's texts.
 */
export function registerModuleHandler(
  { uniqueName, plugin, handlerSchema, initResult }: CoreSitePluginsDeclaration,
  modName: string,
  textPrefix: string,
): void {
  const handler = new CoreSitePluginsModuleHandler(uniqueName, modName, plugin, handlerSchema, initResult);
  CoreCourseModuleDelegate.registerHandler(handler);
  CoreSitePlugins.setModuleHandlerInstance(modName, handler);

  if (Object.keys(handlerSchema.offlinefunctions ?? {}).length) {
    CoreCourseModulePrefetchDelegate.registerHandler(
      new CoreSitePluginsModulePrefetchHandler(plugin.component, uniqueName, modName, handlerSchema),
    );
  }
  if (!handler.supportsNoViewLink() && handlerSchema.method && !handlerSchema.nolinkhandlers) {
    const links = {
      indexlink: new CoreContentLinksModuleIndexHandler(uniqueName, modName),
      listlink: new ListLinkHandler(uniqueName, modName, textPrefix),
    };
    for (const [name, link] of Object.entries(links)) {
      CoreContentLinksDelegate.registerHandler(
        Object.assign(link, { name: `${uniqueName}_${name}`, priority: LINK_PRIORITY }),
      );
    }
  }
}
