/*
 * Sends new, changed and deleted entries to the site, and logs views. After a successful write,
 * the stored lists are changed in place instead of being read again, and then an event tells the
 * rest of the app; this order lets listeners find the new state in the cache. An addition can also
 * wait on the device, where its time of creation identifies it. A deletion that the site refuses
 * is checked once more, since an earlier try may have worked.
 */
import { inject, Injectable } from '@angular/core';
import { askSite, confirm, withSent } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { sendOrStore } from '@/core/classes/send-or-store';
import { updateStored } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils, DEFAULT_TEXT_FORMAT } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_ENTRY_ADDED,
  ADDON_MOD_GLOSSARY_ENTRY_DELETED,
  ADDON_MOD_GLOSSARY_ENTRY_UPDATED,
} from '../../constants';
import type {
  AddonModGlossaryAddOptions,
  AddonModGlossaryAttachments,
  AddonModGlossaryEntries,
  AddonModGlossaryEntry,
  AddonModGlossaryEntryAnswer,
  AddonModGlossaryEntryOptions,
} from '../../types';
import { ADDON_MOD_GLOSSARY_OFFLINE_TABLE } from '../database';
import { AddonModGlossaryOffline, toVersion } from '../glossary-offline';
import { getEntryCacheKey, getListCacheKeys } from './cache-keys';
import { AddonModGlossaryReads } from './reads';

/** What the site is told about glossaries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryWrites {
  private readonly reads = inject(AddonModGlossaryReads);

  /** Answers the id of the new entry, or false when it waits on the device. */
  async addEntry(
    glossaryId: number,
    concept: string,
    definition: string,
    courseId: number,
    entryOptions: AddonModGlossaryEntryOptions,
    attachments?: AddonModGlossaryAttachments,
    options: AddonModGlossaryAddOptions = {},
  ): Promise<number | false> {
    // The time is fixed once, before anything is sent or stored, as the confirmation, the stored
    // row and the event must all name the same entry by it.
    const {
      timeCreated = Date.now(),
      allowOffline,
      checkDuplicates,
      cmId,
      siteId = CoreSites.getCurrentSiteId(),
    } = options;
    // A number is the id of a draft area on the site, which can go out with the entry. Other
    // attachments belong to an entry on the device and are passed to toEntryRow below.
    const draftId = typeof attachments === 'number' ? attachments : undefined;
    const entryId = await sendOrStore({
      siteId,
      version: toVersion({ concept, definition, options: entryOptions }),
      isOnlineOnly: !allowOffline,
      // The confirmation needs the id that the site gave, so it has to follow the call. The time
      // of creation tells it which stored row is meant.
      send: async () => {
        const id = await this.addEntryOnline(glossaryId, concept, definition, entryOptions, draftId, siteId);
        await confirm(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, id, siteId, { timecreated: timeCreated });
        return id;
      },
      rows: async (sent) => {
        // the files are in a draft area of the site, which may be deleted before the entry could be sent
        if (typeof attachments === 'number') throw new CoreError('Error adding entry.');
        const row = await AddonModGlossaryOffline.toEntryRow(
          glossaryId,
          concept,
          definition,
          courseId,
          timeCreated,
          entryOptions,
          attachments,
          siteId,
        );
        return withSent(row, sent);
      },
      // Looks for duplicates with the concept as typed, and does so just if the caller asked for
      // it. An error here keeps the entry from being left to wait.
      checkBeforeWaiting: async () => {
        if (checkDuplicates && (await this.reads.isConceptUsed(glossaryId, concept, { cmId, siteId })))
          throw new CoreError(Translate.instant('addon.mod_glossary.errconceptalreadyexists'));
      },
    });
    // Just for an entry that waits: addEntryOnline triggers the event itself for one that was
    // sent, with its id in place of the time. Without this condition, listeners would hear of a
    // sent entry twice.
    if (entryId === false)
      CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId, timecreated: timeCreated }, siteId);
    return entryId;
  }

  /** @param draftId The draft area with the files of the entry. */
  async addEntryOnline(
    glossaryId: number,
    concept: string,
    definition: string,
    options?: AddonModGlossaryEntryOptions,
    draftId?: number,
    siteId?: string,
  ): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    // The draft area travels among the options, as text under the name `attachmentsid`. Without an
    // id, that option is left out.
    const { entryid: entryId } = await site.write<{ entryid: number }>(
      'mod_glossary_add_entry',
      {
        glossaryid: glossaryId,
        concept,
        definition,
        definitionformat: DEFAULT_TEXT_FORMAT,
        options: toWSOptions(options, draftId),
      },
      { membersExpected: { entryid: 'number' } },
    );
    // The site answers with nothing but an id, so the rest is built on the device, for the stored
    // lists to show the entry at once.
    const entry = describeNew(entryId, glossaryId, concept, definition, site);
    // first, as those that wait; of a list with several pages, nobody knows on which one it belongs
    const add = (list: AddonModGlossaryEntries): void => {
      // A list with 45 entries of which 20 are on this page stays untouched, while one with 3 of 3
      // becomes 4 of 4. The second check keeps an entry from being listed twice if a list already
      // has it.
      if (list.count > list.entries.length || list.entries.some(({ id }) => id === entryId)) return;
      list.entries.unshift(entry);
      list.count++;
    };
    // Comes before the event, so that a page which reads its list again on hearing it can already
    // get the new entry from the cache.
    await this.updateStoredLists(glossaryId, add, siteId);
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId, entryId }, site.getId());
    return entryId;
  }

  async updateEntry(
    glossaryId: number,
    entryId: number,
    concept: string,
    definition: string,
    options?: AddonModGlossaryEntryOptions,
    draftId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { result, warnings } = await site.write<{ result: boolean; warnings?: CoreWSExternalWarning[] }>(
      'mod_glossary_update_entry',
      {
        entryid: entryId,
        concept,
        definition,
        definitionformat: DEFAULT_TEXT_FORMAT,
        options: toWSOptions(options, draftId),
      },
      { membersExpected: { result: 'boolean' } },
    );
    // The site can refuse without an error, by a false result. Its first warning then becomes the
    // error, or a general message if it sent none. Nothing stored has been changed up to here.
    if (!result) throw new CoreWSError(warnings?.at(0) ?? { errorcode: 'notupdated', message: 'Error updating entry' });
    // Brings a stored entry into the form in which the site delivers it: the concept as escaped
    // HTML, and the links to files in the definition pointing to the files of that very copy. It
    // is applied to each copy separately, as each carries its own list of inline files.
    const change = (entry: AddonModGlossaryEntry): void => {
      entry.concept = CoreTextUtils.escapeHTML(concept);
      entry.definition = CoreTextUtils.replacePluginfileUrls(definition, entry.definitioninlinefiles);
    };
    // An entry may be stored both as a single answer and in several lists. Each copy has to be
    // changed, or the old text would show up again depending on where the user comes from.
    await updateStored<AddonModGlossaryEntryAnswer>(getEntryCacheKey(entryId), ({ entry }) => change(entry), siteId);
    // On pages without the entry the filter finds nothing, so the same function can be run on all
    // of them.
    await this.updateStoredLists(
      glossaryId,
      (list) => list.entries.filter(({ id }) => id === entryId).forEach(change),
      siteId,
    );
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_UPDATED, { glossaryId, entryId }, site.getId());
  }

  async deleteEntry(glossaryId: number, entryId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    try {
      const { result } = await site.write<{ result: boolean }>(
        'mod_glossary_delete_entry',
        { entryid: entryId },
        { typeExpected: 'any' },
      );
      // without a text, so that the page shows its own message
      if (!result) throw new CoreError('');
    } catch (error) {
      // A refusal by the site counts as success if the entry turns out to be gone, and the steps
      // below then clean up the lists as usual. Other errors, such as a lost connection, say
      // nothing about the entry and are passed on at once.
      if (!CoreUtils.isWebServiceError(error) || !(await this.isGone(entryId, siteId))) throw error;
    }
    const change = (list: AddonModGlossaryEntries): void => {
      list.entries = list.entries.filter(({ id }) => id !== entryId);
    };
    // Reached after a deletion just now as well as after one that had worked before, so the stored
    // lists lose the entry in both cases.
    await this.updateStoredLists(glossaryId, change, siteId);
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_DELETED, { glossaryId, entryId }, site.getId());
  }

  /** @param change Gets each page of each list. */
  private async updateStoredLists(
    glossaryId: number,
    change: (list: AddonModGlossaryEntries) => void,
    siteId?: string,
  ): Promise<void> {
    // The lists of one glossary are changed side by side, each under its own key. The function
    // must work in place and has to leave pages alone that don't concern it. Results of searches
    // aren't among these keys.
    await Promise.all(getListCacheKeys(glossaryId).map((key) => updateStored(key, change, siteId)));
  }

  /** On a bad line, the site's answer to an earlier try gets lost after the entry was deleted. */
  private async isGone(entryId: number, siteId?: string): Promise<boolean> {
    // The entry must come from the network: with another strategy, getEntry could answer from a
    // stored list and hide the deletion. It is wrapped in an array, so an answer without any
    // element means that it is gone.
    const [entry] = await askSite(async () => [
      await this.reads.getEntry(entryId, { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
    ]);
    return !entry;
  }

  /** @param mode The order in which the user looks at the entries. */
  logView(glossaryId: number, mode: string, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_glossary_view_glossary',
      { id: glossaryId, mode },
      ADDON_MOD_GLOSSARY_COMPONENT,
      glossaryId,
      siteId,
    );
  }

  /**
   * Unlike the view of a glossary, the log gets two ids here: the entry goes to the site, and the
   * component's id says where the view belongs.
   */
  logEntryView(entryId: number, componentId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_glossary_view_entry',
      { id: entryId },
      ADDON_MOD_GLOSSARY_COMPONENT,
      componentId,
      siteId,
    );
  }
}

/** A new entry as the site would describe it. */
function describeNew(
  id: number,
  glossaryid: number,
  concept: string,
  definition: string,
  site: CoreSite,
): AddonModGlossaryEntry {
  // The author of a new entry is the user of the site. Without information about the site, the
  // fields get neutral values, so that the entry is still complete.
  const { userid = 0, fullname = '', userpictureurl = '' } = site.getInfo() ?? {};
  // Taken from the site's clock rather than the device's, so that the entry compares properly with
  // times the site has given. Creation and change share the one value.
  const time = CoreSiteClock.timestamp(site);
  return {
    id,
    glossaryid,
    userid,
    userfullname: fullname,
    userpictureurl,
    concept: CoreTextUtils.escapeHTML(concept),
    definition,
    attachment: false,
    timecreated: time,
    timemodified: time,
    approved: true,
    usedynalink: false,
    casesensitive: false,
    fullmatch: false,
  };
}

/** What has no value is left out: the site would take it for an empty one. */
const toWSOptions = (
  options: AddonModGlossaryEntryOptions = {},
  draftId?: number,
): { name: string; value: unknown }[] => [
  ...Object.entries(options)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ({ name, value })),
  ...(draftId ? [{ name: 'attachmentsid', value: String(draftId) }] : []),
];
