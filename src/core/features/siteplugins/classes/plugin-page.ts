import { Md5 } from 'ts-md5';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { SITE_PLUGINS_PAGE } from '../constants';
import type {
  CoreSitePluginsArgs,
  CoreSitePluginsContent,
  CoreSitePluginsFlag,
  CoreSitePluginsHandlerData,
  CoreSitePluginsPlugin,
} from '../types';

/** What the page of a plugin is opened with. */
export interface CoreSitePluginsPageParams {
  /** A text, or its key. */
  title?: string;
  /** Arguments of the method. */
  args?: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsContent | null;
  /** Values for the template. */
  jsData?: Record<string, unknown>;
  preSets?: CoreSiteWSPreSets;
  /** Whether the page can be pulled down. It can when absent. */
  ptrEnabled?: CoreSitePluginsFlag;
}

/** Path of the page that shows what a method answers. Each set of arguments has a page of its own. */
export function getContentPath(component: string, method: string, args?: CoreSitePluginsArgs): string {
  return `${SITE_PLUGINS_PAGE}/content/${component}/${method}/${args ? Md5.hashStr(JSON.stringify(args)) : '0'}`;
}

/**
 * Arguments for the address of that page. As text they outlive a reload; without them it would ask for something else.
 */
export function toPageArgs(args: CoreSitePluginsArgs): { args: CoreSitePluginsArgs; argsText: string } {
  return { args, argsText: JSON.stringify(args) };
}

/** What opens the page of a handler. */
export function describeHandlerPage(
  { component }: CoreSitePluginsPlugin,
  title: string,
  { method = '', ptrenabled }: CoreSitePluginsHandlerData,
  initResult: CoreSitePluginsContent | null,
): { page: string; params: CoreSitePluginsPageParams & Record<string, unknown> } {
  return { page: getContentPath(component, method), params: { title, initResult, ptrEnabled: ptrenabled } };
}
