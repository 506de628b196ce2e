import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BLOG_COMPONENT, ADDON_BLOG_ENTRIES_PER_PAGE } from '../constants';
import type { AddonBlogEntries, AddonBlogFilter } from '../types';
import { areBlogsEnabled } from './is-enabled';

export type * from '../types';

/** What people have written for others on the site. */
@Injectable({ providedIn: 'root' })
export class AddonBlogProvider {
  static readonly ENTRIES_PER_PAGE = ADDON_BLOG_ENTRIES_PER_PAGE;
  static readonly COMPONENT = ADDON_BLOG_COMPONENT;

  readonly isPluginEnabled = areBlogsEnabled;

  /** Key of the stored answers. All pages of a list share it, so that they become old together. */
  getEntriesCacheKey(filter: AddonBlogFilter = {}): string {
    return `addonBlog:${CoreUtils.sortAndStringify(filter)}`;
  }

  /** @param page The first one is 0. */
  async getEntries(filter: AddonBlogFilter = {}, page = 0, siteId?: string): Promise<AddonBlogEntries> {
    const site = await CoreSites.getSite(siteId);
    return site.read(
      'core_blog_get_entries',
      { filters: toWSFilters(filter), page, perpage: ADDON_BLOG_ENTRIES_PER_PAGE },
      {
        cacheKey: this.getEntriesCacheKey(filter),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      },
    );
  }

  async invalidateEntries(filter: AddonBlogFilter = {}, siteId?: string): Promise<void> {
    await invalidate(this.getEntriesCacheKey(filter), siteId);
  }

  async logView(
    filter: AddonBlogFilter = {},
    siteId?: string,
  ): Promise<{ status: boolean; warnings?: CoreWSExternalWarning[] }> {
    return (await CoreSites.getSite(siteId)).write('core_blog_view_entries', { filters: toWSFilters(filter) });
  }
}

export const AddonBlog = makeSingletonProxy(AddonBlogProvider);

const toWSFilters = (filter: AddonBlogFilter): { name: string; value: number }[] =>
  Object.entries(filter).map(([name, value]) => ({ name, value }));
