import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSitePluginsPluginContentComponent } from '../components/plugin-content/plugin-content';
import type { CoreSitePluginsArgs, CoreSitePluginsFlag } from '../types';
import { getContentPath, toPageArgs } from './plugin-page';

/** What other content to open, and where. What is not given is as in the content around. */
export interface CoreSitePluginsNewContent {
  component?: string;
  method?: string;
  title?: string;
  /** Whether it takes the place of the content around. */
  samePage?: CoreSitePluginsFlag;
  /** Values for the template; true for those of the content around. */
  jsData?: Record<string, unknown> | boolean;
  preSets?: CoreSiteWSPreSets;
  ptrEnabled?: CoreSitePluginsFlag;
}

/** Shows other content of a plugin, in the same place or in a page of its own. */
export async function openNewContent(
  { component, method, title, samePage, jsData, preSets, ptrEnabled }: CoreSitePluginsNewContent,
  args: CoreSitePluginsArgs,
  parent: CoreSitePluginsPluginContentComponent | null,
): Promise<void> {
  const data = (jsData === true ? parent?.data : jsData) || {};
  if (CoreUtils.isTrueOrOne(samePage)) {
    parent?.updateContent(args, component, method, data, preSets);
    return;
  }
  await CoreNavigator.navigateToSitePath(
    getContentPath(component || parent?.component || '', method || parent?.method || '', args),
    {
      params: {
        title: title || parent?.pageTitle,
        ...toPageArgs(args),
        initResult: parent?.initResult,
        jsData: data,
        preSets,
        ptrEnabled,
      },
    },
  );
}
