/*
 * Turns the ids of courses, wikis and pages into cache keys, and has the answers stored under them
 * invalidated. Invalidating the content of a module first looks up its wiki, then does the wiki
 * data of the course and the lists side by side. The texts of pages are left out there and need a
 * call for each page.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import * as cacheKeys from './cache-keys';
import { AddonModWikiReads } from './reads';
import { AddonModWikiSharedState } from './shared-state';

/** Makes the app ask the site again about wikis. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiInvalidation {
  private readonly reads = inject(AddonModWikiReads);
  private readonly state = inject(AddonModWikiSharedState);

  /** All of a wiki but its texts. */
  async invalidateContent(moduleId: number, courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    // The lists are stored by the id of the wiki, not of the module. When the wiki can't be read,
    // this rejects and nothing is invalidated.
    const { id } = await this.reads.getWiki(courseId, moduleId, { siteId });
    await Promise.all([this.invalidateWikiData(courseId, siteId), this.invalidateLists(id, siteId)]);
  }

  async invalidateWikiData(courseId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getWikiDataCacheKey(courseId), siteId);
  }

  /** The subwikis, with the lists of their pages and files. */
  async invalidateLists(wikiId: number, siteId?: string): Promise<void> {
    await Promise.all([
      this.invalidateSubwikis(wikiId, siteId),
      this.invalidateSubwikiPages(wikiId, siteId),
      this.invalidateSubwikiFiles(wikiId, siteId),
    ]);
  }

  async invalidateSubwikis(wikiId: number, siteId?: string): Promise<void> {
    // The list in memory is separate from the stored answer, so both have to go. An id of 0 would
    // clear the lists of all wikis.
    this.state.clearSubwikiList(wikiId);
    await invalidate(cacheKeys.getSubwikisCacheKey(wikiId), siteId);
  }

  /**
   * Lists are stored by group and user too, so they are matched by how their keys begin.
   */
  async invalidateSubwikiPages(wikiId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(cacheKeys.getSubwikiPagesCacheKeyPrefix(wikiId), siteId);
  }

  async invalidateSubwikiFiles(wikiId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(cacheKeys.getSubwikiFilesCacheKeyPrefix(wikiId), siteId);
  }

  async invalidatePage(pageId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getPageContentsCacheKey(pageId), siteId);
  }
}
