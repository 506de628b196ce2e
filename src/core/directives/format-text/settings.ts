import type { CoreRefreshContext } from '@/core/classes/refresh-context';
import type { CoreSite } from '@/core/classes/site/site';

/** What the parts of a text need to know of it. */
export interface FormatTextSettings {
  /** Site of the text, if it is known. */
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
