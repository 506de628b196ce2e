import type { CoreSitePublicConfig } from '@/core/classes/site/types';

/** Gives the sites one kind of style sheet. */
export interface CoreStyleHandler {
  name: string;
  /** Sheets of higher ones come later, so they win. */
  priority: number;

  /** @param config Given while somebody is about to log in to a site that has no account yet. */
  isEnabled(siteId: string, config?: CoreSitePublicConfig): Promise<boolean>;
  /** The text of the sheet. */
  getStyle(siteId: string, config?: CoreSitePublicConfig): Promise<string>;
}
