/*
 * Marks stored answers about glossaries as outdated, by the same keys under which they were read.
 * Small methods handle one key each, and two larger ones combine them: one for the entries of a
 * glossary, one for the glossary as a whole. To find the single entries, the alphabetical list is
 * read first, so that reading has to be finished before the list itself is invalidated.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModGlossaryEntry, AddonModGlossaryRecord } from '../../types';
import * as cacheKeys from './cache-keys';
import { AddonModGlossaryLists } from './lists';
import { AddonModGlossaryReads } from './reads';

/** Makes the app ask the site again about glossaries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryInvalidation {
  private readonly lists = inject(AddonModGlossaryLists);
  private readonly reads = inject(AddonModGlossaryReads);

  invalidateCourseGlossaries(courseId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getCourseGlossariesCacheKey(courseId), siteId);
  }

  invalidateEntriesByAuthor(glossaryId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntriesByAuthorCacheKey(glossaryId), siteId);
  }

  invalidateEntriesByCategory(glossaryId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntriesByCategoryCacheKey(glossaryId), siteId);
  }

  invalidateEntriesByDate(glossaryId: number, order: string, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntriesByDateCacheKey(glossaryId, order), siteId);
  }

  invalidateEntriesByLetter(glossaryId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntriesByLetterCacheKey(glossaryId), siteId);
  }

  invalidateEntriesBySearch(glossaryId: number, query: string, fullSearch: boolean, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntriesBySearchCacheKey(glossaryId, query, fullSearch), siteId);
  }

  invalidateCategories(glossaryId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getCategoriesCacheKey(glossaryId), siteId);
  }

  invalidateEntry(entryId: number, siteId?: string): Promise<void> {
    return invalidate(cacheKeys.getEntryCacheKey(entryId), siteId);
  }

  /**
   * Takes the ids from the given entries and hands all their keys to the site in a single call.
   */
  async invalidateEntries(entries: AddonModGlossaryEntry[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateMultipleWsCacheForKey(entries.map(({ id }) => cacheKeys.getEntryCacheKey(id)));
  }

  /** @param onlyLists Whether single entries may stay as they are. */
  async invalidateGlossaryEntries(
    glossary: AddonModGlossaryRecord,
    onlyLists = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const { id, coursemodule: cmId, browsemodes } = glossary;
    if (!onlyLists) {
      // The list serves here to learn which ids exist, so a stored copy is preferred. It must be
      // read before the lists are invalidated below, or the ids would have to be fetched from the
      // site again.
      const entries = await this.lists.fetchAllEntries((options) => this.lists.getEntriesByLetter(id, options), {
        cmId,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      await this.invalidateEntries(entries, siteId);
    }
    // Functions rather than promises, so that nothing starts until a browse mode picks it. By date
    // there are two stored lists, one for each order, and both go together.
    const invalidations: Record<string, (() => Promise<unknown>) | undefined> = {
      letter: () => this.invalidateEntriesByLetter(id, siteId),
      cat: () => this.invalidateEntriesByCategory(id, siteId),
      date: () => Promise.all(['CREATION', 'UPDATE'].map((order) => this.invalidateEntriesByDate(id, order, siteId))),
      author: () => this.invalidateEntriesByAuthor(id, siteId),
    };
    // A mode without a function in the table gives undefined, which Promise.all takes as done.
    await Promise.all(browsemodes.map((mode) => invalidations[mode]?.()));
  }

  /** Everything about one glossary. */
  async invalidateContent(cmId: number, courseId: number): Promise<void> {
    // Needed first, as the lists and categories go by the glossary's own id and not by that of the
    // course module. When no glossary is found, this rejects and nothing is invalidated.
    const glossary = await this.reads.getGlossary(courseId, cmId);
    // Errors are dropped here, as this step may need the site to list the entries. The course's
    // glossaries and the categories are invalidated either way.
    await CoreUtils.ignoreErrors(this.invalidateGlossaryEntries(glossary));
    await CoreUtils.allPromises([this.invalidateCourseGlossaries(courseId), this.invalidateCategories(glossary.id)]);
  }
}
