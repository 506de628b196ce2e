// On a bad line, a change may arrive without the app getting the site's answer. The app then keeps the change to send
// it later, and must not create the same thing twice. So it compares what the site has now with what was sent.
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSyncStoredChange } from './sync-base';
import type { CoreWaitingRow } from './waiting-row';

/** How exactly the device knows the time of a site, in seconds. */
export const CLOCK_ERROR = 5;

/** Sites replace smileys by pictures, so texts are compared without them. */
const SMILEYS = /[:;]-?[()DPpX|/\]]|[8B^]-[)o]/g;

/**
 * Asks the site what it has now. Answers an empty list when the user may not see it: such a user may still be allowed
 * to write, and the site decides that when it gets the change.
 *
 * @param ask Must not use stored answers.
 */
export async function askSite<T>(ask: () => Promise<T[]>): Promise<T[]> {
  try {
    return await ask();
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) throw error;
    return [];
  }
}

/** The words of a text alone, as the site and the editor write the same text in different ways. */
export const wordsOf = (html?: string | null): string =>
  CoreTextUtils.cleanTags(html).replace(SMILEYS, '').replace(/\s/g, '');

export function hasSameWords(first?: string | null, second?: string | null): boolean {
  const words = wordsOf(first);
  if (words !== wordsOf(second)) return false;
  // the texts have no words, only smileys or pictures, and these may differ
  return !!words || CoreTextUtils.cleanTags(first).trim() === CoreTextUtils.cleanTags(second).trim();
}

/**
 * Whether the site has a line that somebody has typed. The site answers HTML, and some sites drop what follows a "<",
 * because they take it for a tag.
 */
export const hasSameLine = (html: string, typed: string): boolean =>
  hasSameWords(html, CoreTextUtils.escapeHTML(typed)) || hasSameWords(html, typed);

/** The current time by the clock of the site, in seconds. What is sent now can't have been there before. */
export async function getSendingTime(siteId?: string): Promise<number> {
  return Math.floor(CoreSiteClock.now(await CoreSites.getSite(siteId)) / 1000);
}

/** The names of attached files as one text, to be compared. They are sorted, as their order has no meaning. */
export const namesOf = (files: CoreFileEntry[] = []): string =>
  files
    .map((file) => CoreFile.getFileName(file))
    .sort()
    .join('/');

/**
 * The versions of a new item that were sent without hearing from the site. The user may edit the item before it is
 * known whether it has arrived, and the site then has one of the earlier versions.
 */
export interface Sent<T> {
  /**
   * The time of the first attempt to send the item, in seconds by the clock of the site. What was there before is
   * something else.
   */
  since: number;
  /** Oldest first. */
  versions: T[];
}

/** An item that waits in a table. */
export interface RowWithSent {
  /** JSON of `Sent`; empty when nothing was sent yet. */
  sent?: string | null;
}

/** Makes the record of a version that is about to be sent. To be called right before that. */
export const beginSending = async <T>(version: T, siteId?: string): Promise<Sent<T>> => ({
  since: (await getSendingTime(siteId)) - CLOCK_ERROR,
  versions: [version],
});

export const getSent = <T>({ sent }: RowWithSent): Sent<T> | undefined =>
  sent ? (JSON.parse(sent) as Sent<T>) : undefined;

export function joinSent<T>(earlier: Sent<T> | undefined, later: Sent<T>): Sent<T> {
  if (!earlier) return later;
  const added = later.versions.filter((version) => !earlier.versions.some((known) => isSameVersion(known, version)));
  return { since: Math.min(earlier.since, later.since), versions: [...earlier.versions, ...added] };
}

/** Adds what is being sent to a row that has a column `sent`. */
export const withSent = <T, Row extends RowWithSent>(row: CoreWaitingRow<Row>, later?: Sent<T>): CoreWaitingRow<Row> =>
  later ? { ...row, record: { ...row.record, sent: JSON.stringify(joinSent(getSent<T>(row.record), later)) } } : row;

/** Adds since when something is being sent to a row that has a column `sentat`, as it has no versions. */
export const withSendingTime = <Row extends { sentat?: number | null }>(
  row: CoreWaitingRow<Row>,
  sent?: Sent<null>,
): CoreWaitingRow<Row> => (sent ? { ...row, record: { ...row.record, sentat: sent.since } } : row);

/**
 * Something may be on the site while it still waits here, as the site's answer was lost. To be called before the user
 * changes or deletes what the site has: the next sync would not recognize it any more, and send it once again. Rejects
 * when the site can't be asked.
 */
export async function clearDoubts(waiting: RowWithSent[], sync: () => Promise<{ warnings: string[] }>): Promise<void> {
  if (!waiting.some(({ sent }) => sent)) return;
  const { warnings } = await sync();
  void CoreRefusedWork.showWarnings(warnings);
}

export const isSameVersion = <T>(first: T, second: T): boolean => JSON.stringify(first) === JSON.stringify(second);

/** Stores which version of a waiting item is sent. Does nothing if the item was deleted meanwhile. */
export async function noteSent<T>({ siteId, table, key }: CoreSyncStoredChange, later: Sent<T>): Promise<void> {
  const db = await CoreSites.getSiteDb(siteId);
  const [row] = await db.getRecords<RowWithSent>(table, key);
  if (!row) return;
  const sent = JSON.stringify(joinSent(getSent<T>(row), later));
  if (sent !== row.sent) await db.updateRecords(table, { sent }, key);
}
