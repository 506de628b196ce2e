/*
 * Reads glossaries and single entries, and checks whether a concept is taken. A glossary is picked
 * from the list of its course, so looking up several in one course shares one stored answer. An
 * entry is asked for by its id; if that fails, the table of remembered pages leads to the stored
 * alphabetical list, where it may still be found. The check for concepts looks at entries waiting
 * on the device before it goes through the same alphabetical list.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { storesRatings } from '@/core/features/rating/classes/stored-ratings';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_GLOSSARY_COMPONENT } from '../../constants';
import type {
  AddonModGlossaryEntryAnswer,
  AddonModGlossaryListOptions,
  AddonModGlossaryReadOptions,
  AddonModGlossaryRecord,
} from '../../types';
import { AddonModGlossaryOffline } from '../glossary-offline';
import * as cacheKeys from './cache-keys';
import { AddonModGlossaryLists } from './lists';

// Registered as soon as the module loads. The item of a rating is an entry, so its id leads
// straight to the key under which getEntry stores its answer.
storesRatings('mod_glossary', ({ itemid }) => cacheKeys.getEntryCacheKey(itemid));

/** What the site tells of glossaries and of single entries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryReads {
  private readonly lists = inject(AddonModGlossaryLists);

  async getCourseGlossaries(
    courseId: number,
    { siteId, readingStrategy }: AddonModGlossaryReadOptions = {},
  ): Promise<AddonModGlossaryRecord[]> {
    const site = await CoreSites.getSite(siteId);
    const { glossaries } = await site.read<{ glossaries: AddonModGlossaryRecord[] }>(
      'mod_glossary_get_glossaries_by_courses',
      { courseids: [courseId] },
      {
        cacheKey: cacheKeys.getCourseGlossariesCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        component: ADDON_MOD_GLOSSARY_COMPONENT,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    return glossaries;
  }

  /** @param cmId Id of the course module. */
  getGlossary(courseId: number, cmId: number, options?: AddonModGlossaryReadOptions): Promise<AddonModGlossaryRecord> {
    // Compares the id of the course module, which differs from the glossary's own id that
    // getGlossaryById compares.
    return this.findGlossary(courseId, ({ coursemodule }) => coursemodule === cmId, options);
  }

  getGlossaryById(
    courseId: number,
    glossaryId: number,
    options?: AddonModGlossaryReadOptions,
  ): Promise<AddonModGlossaryRecord> {
    return this.findGlossary(courseId, ({ id }) => id === glossaryId, options);
  }

  /** One entry: from the site, else from the lists on the device. */
  async getEntry(entryId: number, options: AddonModGlossaryReadOptions = {}): Promise<AddonModGlossaryEntryAnswer> {
    const { siteId, cmId, readingStrategy } = options;
    const site = await CoreSites.getSite(siteId);
    try {
      return await site.read<AddonModGlossaryEntryAnswer>(
        'mod_glossary_get_entry_by_id',
        { id: entryId },
        {
          cacheKey: cacheKeys.getEntryCacheKey(entryId),
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
          component: ADDON_MOD_GLOSSARY_COMPONENT,
          componentId: cmId,
          membersExpected: { entry: 'object' },
          ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        },
      );
    } catch (error) {
      const { ONLY_NETWORK, AS_WRITTEN } = CoreSitesReadingStrategy;
      // Callers with these strategies get the error itself and no entry from a list. The check
      // after a deletion relies on it: a copy on the device would make a deleted entry look as if
      // it were still there.
      if (readingStrategy === ONLY_NETWORK || readingStrategy === AS_WRITTEN) throw error;
      // A failed search says less than the first failure, so its error is dropped and the one from
      // the site is thrown below.
      const listed = await CoreUtils.ignoreErrors(this.findListedEntry(entryId, options));
      if (!listed) throw error;
      return listed;
    }
  }

  /**
   * Looks for an entry in the alphabetical list on the device.
   *
   * @param from Where the page begins to look in.
   * @param loadNext Whether to go on with the following ones.
   */
  async getEntryFromList(
    glossaryId: number,
    entryId: number,
    from: number,
    loadNext: boolean,
    options: AddonModGlossaryReadOptions = {},
  ): Promise<AddonModGlossaryEntryAnswer> {
    const { cmId, siteId } = options;
    for (let offset = from; ;) {
      // Stays with the cache, so that the search sends no requests. A page that isn't stored
      // rejects here and ends the search.
      const page = await this.lists.getEntriesByLetter(glossaryId, {
        cmId,
        siteId,
        from: offset,
        readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
      });
      const entry = page.entries.find(({ id }) => id === entryId);
      // The offset is returned too, so that the caller knows on which page the entry was found.
      if (entry) return { entry, from: offset };

      // Moves on by what the page held, not by the limit. With 45 entries in pages of 20, the
      // search looks at 0, 20 and 40, then reaches 45 and gives up.
      offset += page.entries.length;
      if (!loadNext || !page.entries.length || offset >= page.count) throw new CoreError('Entry not found.');
    }
  }

  /**
   * Whether another entry has the concept, on the site or on the device. False when nobody can tell.
   *
   * @param options With the time of an entry on the device that doesn't count.
   */
  async isConceptUsed(
    glossaryId: number,
    concept: string,
    options: AddonModGlossaryReadOptions & { timeCreated?: number } = {},
  ): Promise<boolean> {
    const { timeCreated, cmId, siteId } = options;
    // The device is asked first: a hit there spares going through all pages of the list. The time
    // lets an entry that is being edited keep its own concept.
    if (await AddonModGlossaryOffline.isConceptUsed(glossaryId, concept, timeCreated, siteId)) return true;

    // Kept outside the callback, so that a hit on an early page still counts when a later page
    // fails and fetchAllEntries rejects.
    let isUsed = false;
    const lookThrough = async (pageOptions: AddonModGlossaryListOptions) => {
      const page = await this.lists.getEntriesByLetter(glossaryId, pageOptions);
      // Concepts come from the site as HTML, while the one to check is plain text: `A &amp; B` has
      // to be decoded to equal `A & B`.
      isUsed ||= page.entries.some((entry) => CoreTextUtils.decodeHTML(entry.concept) === concept);
      return page;
    };
    // without a connection, some pages may be missing: the stored ones have been looked through all the same
    await CoreUtils.ignoreErrors(
      this.lists.fetchAllEntries(lookThrough, { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE }),
    );
    return isUsed;
  }

  async canDeleteEntries(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_delete_entry');
  }

  async canUpdateEntries(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_update_entry');
  }

  /**
   * Rejects when the course has no such glossary, so callers needn't check for undefined.
   */
  private async findGlossary(
    courseId: number,
    isWanted: (glossary: AddonModGlossaryRecord) => boolean,
    options?: AddonModGlossaryReadOptions,
  ): Promise<AddonModGlossaryRecord> {
    const glossary = (await this.getCourseGlossaries(courseId, options)).find(isWanted);
    if (!glossary) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return glossary;
  }

  /** First where the entry was seen last, then everywhere. */
  private async findListedEntry(
    entryId: number,
    options: AddonModGlossaryReadOptions,
  ): Promise<AddonModGlossaryEntryAnswer> {
    // Rejects when the entry was on no remembered page. In getEntry this leads back to the site's
    // own error.
    const { glossaryId, from } = await this.lists.getStoredDataForEntry(entryId, options.siteId);
    // Entries move to other pages as the list changes, so a miss on the remembered page isn't
    // final. The second search begins at 0 and goes through the stored pages until one is missing.
    return (
      (await CoreUtils.ignoreErrors(this.getEntryFromList(glossaryId, entryId, from, false, options))) ??
      this.getEntryFromList(glossaryId, entryId, 0, true, options)
    );
  }
}
