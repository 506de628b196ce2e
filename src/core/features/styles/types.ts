import type { CoreSitePublicConfig } from '@/core/classes/site/types';

/** Adds a style sheet for each site. */
export interface CoreStyleHandler {
  name: string;
  /** The styles of handlers with a higher priority come later, so they replace others. */
  priority: number;

  /** @param config Only given when nobody has logged in on the site yet. */
  isEnabled(siteId: string, config?: CoreSitePublicConfig): Promise<boolean>;
  /** The text of the sheet. */
  getStyle(siteId: string, config?: CoreSitePublicConfig): Promise<string>;
}
