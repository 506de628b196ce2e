import { type SitePlugin, installedPlugins } from '../../../../demo-site/data/siteplugins';
import type { DemoSite } from '../../../../demo-site/site';

/** A plugin that has what a test gives it. */
export function addPlugin(demoSite: DemoSite, plugin: Partial<SitePlugin> & Pick<SitePlugin, 'component'>): SitePlugin {
  const added: SitePlugin = { version: '1', lang: {}, handlers: {}, methods: {}, ...plugin };
  demoSite.state(installedPlugins).push(added);
  return added;
}
