import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../types';

/** A handler as a plugin declares it, with all that is known of it. */
export interface CoreSitePluginsDeclaration {
  uniqueName: string;
  plugin: CoreSitePluginsPlugin;
  handlerSchema: CoreSitePluginsHandlerData;
  initResult: CoreSitePluginsContent | null;
}

/** The name of what a declaration handles, such as "certificate" of "mod_certificate". */
export function getTypeName({ plugin, handlerSchema }: CoreSitePluginsDeclaration, prefix = ''): string {
  return (handlerSchema.kestrocomponent || plugin.component).replace(prefix, '');
}
