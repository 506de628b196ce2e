import type { CoreRefreshContext } from '@/core/classes/refresh-context';
import type { CoreSite } from '@/core/classes/site/site';

/** The settings that all parts of a text use. */
export interface FormatTextSettings {
  /** The site from which the text comes, if it is known. */
  site?: CoreSite;
  siteId?: string;
  component?: string;
  componentId?: string | number;
  adaptImg: boolean;
  captureLinks: boolean;
  openLinksInApp?: unknown;
  disabled: boolean;
  refreshContext?: CoreRefreshContext;
}
