import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsDeclaration } from './declaration';
import { CoreSitePluginsModuleHandler } from './handlers/module-handler';
import { CoreSitePluginsModulePrefetchHandler } from './handlers/module-prefetch-handler';

/** The app's own handlers of links come first. */
const LINK_PRIORITY = -1;

/** Brings a type of activities to the app, with its downloads and the links to it. */
export function registerModuleHandler({ uniqueName, plugin, handlerSchema, initResult }: CoreSitePluginsDeclaration, modName: string): void {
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
      listlink: new CoreContentLinksModuleListHandler(uniqueName, modName),
    };
    for (const [name, link] of Object.entries(links)) {
      CoreContentLinksDelegate.registerHandler(Object.assign(link, { name: `${uniqueName}_${name}`, priority: LINK_PRIORITY }));
    }
  }
}
