/*
 * Merges entries from the site with the changes that wait on the device. New entries have negative
 * ids made from their creation time in milliseconds, and get a record built here, while positive
 * ids belong to entries of the site. `fetchEntries` first pairs waiting additions with entries
 * that the site may already have, then lists the remaining ones separately, and finally applies
 * the stored actions to both lists. `fetchEntry` does the same for a single entry, without the
 * pairing. The actions are applied to the entry objects in place.
 */
import type { CoreSite } from '@/core/classes/site/site';
import { CoreRatingOffline } from '@/core/features/rating/services/rating-offline';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModDataEntryAction } from '../../constants';
import { isWaiting } from '../../classes/has-arrived';
import type {
  AddonModDataDatabaseRecord,
  AddonModDataEntriesResult,
  AddonModDataEntryAnswer,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataSearchOptions,
} from '../../types';
import { AddonModData } from '../data';
import { AddonModDataFieldsDelegate } from '../data-fields-delegate';
import { AddonModDataOffline, type AddonModDataOfflineAction } from '../data-offline';
import { getStoredFiles } from './files';

/** One page of entries, including changes that are stored on the device but not sent yet. */
export async function fetchEntries(
  database: AddonModDataDatabaseRecord,
  fields: AddonModDataFieldRecord[],
  options: AddonModDataSearchOptions = {},
): Promise<AddonModDataEntriesResult> {
  const { groupId = 0, page = 0, search, advSearch } = options;
  const site = await CoreSites.getSite(options.siteId);
  const siteId = site.getId();
  const listOptions = { ...options, groupId, page, siteId };
  const isSearch = !!search || !!advSearch;
  // The actions are those of the whole database, whatever the group, page or search.
  const [actions, hasOfflineRatings, answer] = await Promise.all([
    AddonModDataOffline.getDatabaseEntries(database.id, siteId),
    CoreRatingOffline.hasRatings('mod_data', 'entry', 'module', database.coursemodule, undefined, siteId),
    isSearch ? AddonModData.searchEntries(database.id, listOptions) : AddonModData.getEntries(database.id, listOptions),
  ]);

  const toEntry = ({ entryid, groupid }: AddonModDataOfflineAction): AddonModDataEntryRecord =>
    createEntry(database, entryid, groupid, site);
  // `filter` creates a new array, so removing items from it below leaves `actions` complete for
  // `apply`.
  const waiting = actions.filter(({ action }) => action === AddonModDataEntryAction.ADD);
  const siteEntries: AddonModDataEntryRecord[] = [];
  // One entry after the other, because each match removes a change from `waiting`, and a change
  // must not stand for two entries. The checks have the same order as `waiting`: with `[false,
  // true]`, the second change is taken out and shown in place of the entry.
  for (const entry of answer.entries) {
    const checks = await Promise.all(waiting.map((change) => isWaiting(entry, change, fields, site)));
    // what the site may have got already stands in its place there, and is listed once
    siteEntries.push(checks.includes(true) ? toEntry(waiting.splice(checks.indexOf(true), 1)[0]) : entry);
  }
  // New entries appear only on the first page and not in search results. Group 0 on either side
  // matches: with group 3 selected, changes for groups 0 and 3 are listed, but not those for group
  // 5.
  const isListed = ({ groupid }: AddonModDataOfflineAction): boolean =>
    page === 0 && !isSearch && (!groupid || !groupId || groupid === groupId);
  // Newest first. Ids created within the same second are compared directly, and the more negative
  // one is the later one: -1700000005900 comes before -1700000005100.
  const offlineEntries = waiting
    .filter(isListed)
    .map(toEntry)
    .sort((a, b) => b.timecreated - a.timecreated || a.id - b.id);
  const apply = (entries: AddonModDataEntryRecord[]): Promise<AddonModDataEntryRecord[]> =>
    Promise.all(
      entries.map((entry) =>
        applyOfflineActions(
          entry,
          actions.filter(({ entryid }) => entryid === entry.id),
          fields,
          siteId,
        ),
      ),
    );
  const [entries, ownEntries] = await Promise.all([apply(siteEntries), apply(offlineEntries)]);
  return { ...answer, entries, offlineEntries: ownEntries, hasOfflineActions: actions.length > 0, hasOfflineRatings };
}

/** @param entryId 0 for a new, empty entry. */
export async function fetchEntry(
  database: AddonModDataDatabaseRecord,
  fields: AddonModDataFieldRecord[],
  entryId: number,
  siteId?: string,
): Promise<AddonModDataEntryAnswer> {
  const site = await CoreSites.getSite(siteId);
  const actions = await AddonModDataOffline.getEntryActions(database.id, entryId, siteId);
  // The site is asked only for positive ids. A local record starts in group 0, and a stored
  // addition or edit sets the real group afterwards.
  const answer: AddonModDataEntryAnswer =
    entryId > 0
      ? await AddonModData.getEntry(database.id, entryId, { cmId: database.coursemodule, siteId })
      : { entry: createEntry(database, entryId, 0, site) };
  return { ...answer, entry: await applyOfflineActions(answer.entry, actions, fields, siteId) };
}

/** Applies the stored changes to an entry, so that it is shown as it will be after sending them. */
export async function applyOfflineActions(
  entry: AddonModDataEntryRecord,
  actions: AddonModDataOfflineAction[],
  fields: AddonModDataFieldRecord[],
  siteId?: string,
): Promise<AddonModDataEntryRecord> {
  // `hasFiles` and `overrideData` answer at once, so the handlers have to be ready before the
  // loop.
  if (actions.length) await AddonModDataFieldsDelegate.whenHandlersUpdated();
  // The actions are applied in the given order, so a later one wins. The offline service returns
  // them sorted by time, oldest first.
  for (const { action, groupid, timemodified, fields: items } of actions) {
    // Stored times are in milliseconds, those of entries in seconds: 1700000005900 becomes
    // 1700000005.
    entry.timemodified = Math.floor(timemodified / 1000);
    entry.hasOffline = true;
    if (action === AddonModDataEntryAction.APPROVE || action === AddonModDataEntryAction.DISAPPROVE) {
      entry.approved = action === AddonModDataEntryAction.APPROVE;
    } else if (action === AddonModDataEntryAction.DELETE) {
      entry.deleted = true;
    } else {
      entry.groupid = groupid;
      await Promise.all(
        fields.map(async (field) => {
          // An empty value is kept as an empty string and still counts as a value, so that a field
          // the user has cleared is overridden too. Only a field without any item keeps its
          // content.
          const values = items
            .filter(({ fieldid }) => fieldid === field.id)
            .map(({ subfield, value }) => [subfield, value ? CoreTextUtils.parseJSON<unknown>(value, '') : '']);
          const files = AddonModDataFieldsDelegate.hasFiles(field)
            ? await getStoredFiles(entry.dataid, entry.id, field.id, siteId)
            : undefined;
          const content = AddonModDataFieldsDelegate.overrideData(
            field,
            { ...entry.contents[field.id] },
            values.length ? (Object.fromEntries(values) as Record<string, unknown>) : undefined,
            files,
          );
          // `fieldid` comes last so that it always names this field, whereas `recordid` is only a
          // default that the content can replace.
          entry.contents[field.id] = { recordid: entry.id, ...content, fieldid: field.id };
        }),
      );
    }
  }
  return entry;
}

/** Creates a record for an entry that the site doesn't have yet. The time when it was added is part of its id. */
function createEntry(
  { id: dataid, approval, manageapproved }: AddonModDataDatabaseRecord,
  entryId: number,
  groupid: number,
  site: CoreSite,
): AddonModDataEntryRecord {
  // The sign is dropped and milliseconds become seconds: -1700000005900 gives 1700000005. Id 0
  // gives time 0.
  const time = Math.floor(Math.abs(entryId) / 1000);
  return {
    id: entryId,
    dataid,
    groupid,
    userid: site.getUserId(),
    fullname: site.getInfo()?.fullname,
    timecreated: time,
    timemodified: time,
    approved: !approval || !!manageapproved,
    canmanageentry: true,
    contents: {},
  };
}
