// On a bad line, a change may arrive without the app getting the site's answer. The app then keeps the change to send
// it later, and must not create the same thing twice. So it compares what the site has now with what was sent.
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { SQLiteDBRecordValues } from './database/types';
import { CoreWSError } from './errors/ws-error';
import type { CoreSite } from './site/site';
import type { CoreSyncStoredChange } from './sync-base';
import type { CoreWaitingRow } from './waiting-row';

/** How exactly the device knows the time of a site, in seconds. */
export const CLOCK_ERROR = 5;

/** How long a site may be busy with what it got right before the app ended, in milliseconds since the new start. */
const STILL_ARRIVING = 5000;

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

/**
 * To be awaited before a sync looks for what an earlier run of the app has sent. If a slow site is still busy with it, the
 * sync would not find it, and send it once more.
 */
export const untilArrived = (): Promise<void> => CoreUtils.wait(STILL_ARRIVING - performance.now());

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
  /** What the site has confirmed as something else. People do write the same twice. */
  others?: string[];
}

/** An item that waits in a table. */
export interface RowWithSent {
  /** JSON of `Sent`; empty when nothing was sent yet. */
  sent?: string | null;
}

/** What each site has confirmed last, since the app has started. Only the last seconds matter. */
const confirmed = new WeakMap<CoreSite, string[]>();
const REMEMBERED = 50;

/** Tells a thing from all others on its site, by the table in which it would wait. */
const nameOf = (table: string, id: number): string => `${table} ${id}`;

/**
 * To be called when it is known which id something new has got on the site, before its row is deleted. What is sent after
 * that is something else, also when it has the same words.
 *
 * @param key Where equal things can wait beside each other: the columns that tell its row from the others.
 */
export async function confirm(table: string, id: number, siteId?: string, key?: SQLiteDBRecordValues): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  const name = nameOf(table, id);
  confirmed.set(site, [...(confirmed.get(site) ?? []), name].slice(-REMEMBERED));
  if (!key) return;
  // the others may have been sent before, and the app may end at any time
  const db = site.getDb();
  for (const row of await db.getAllRecords<RowWithSent & SQLiteDBRecordValues>(table)) {
    const sent = getSent(row);
    if (!sent || Object.entries(key).every(([column, value]) => row[column] === value)) continue;
    const others = [...(sent.others ?? []), name];
    // a full device must not make a failure of what has arrived
    await CoreUtils.ignoreErrors(db.updateRecords(table, { sent: JSON.stringify({ ...sent, others }) }, row));
  }
}

/** Whether something on the site is known to be something else than what was sent. */
export const isOther = ({ others }: Pick<Sent<unknown>, 'others'>, table: string, id: number): boolean =>
  !!others?.includes(nameOf(table, id));

/**
 * Whether something new is the same as a version of something that waits. Then it has to wait, too: a sync that asks the
 * site for the older one would take the new one for it, and only one of them would be there.
 *
 * @param waiting The others of its kind.
 */
export const isWaitingAlready = <T>(waiting: (T & RowWithSent)[], isSame: (version: T) => boolean): boolean =>
  waiting.some((row) => [row, ...(getSent<T>(row)?.versions ?? [])].some(isSame));

/**
 * Sends things one after the other, also when one of them doesn't arrive. For those that can be equal: the site may
 * just have got one of them while it is asked for the next.
 */
export function sendInTurn<T>(things: T[], send: (thing: T) => Promise<void>): Promise<void>[] {
  let last: Promise<unknown> = Promise.resolve();
  return things.map((thing) => {
    const sending = last.then(() => send(thing));
    last = CoreUtils.ignoreErrors(sending);
    return sending;
  });
}

/** Makes the record of a version that is about to be sent. To be called right before that. */
export const beginSending = async <T>(version: T, siteId?: string): Promise<Sent<T>> => ({
  since: (await getSendingTime(siteId)) - CLOCK_ERROR,
  versions: [version],
  others: confirmed.get(await CoreSites.getSite(siteId)),
});

export const getSent = <T>({ sent }: RowWithSent): Sent<T> | undefined =>
  sent ? (JSON.parse(sent) as Sent<T>) : undefined;

export function joinSent<T>(earlier: Sent<T> | undefined, later: Sent<T>): Sent<T> {
  if (!earlier) return later;
  const added = later.versions.filter((version) => !earlier.versions.some((known) => isSameVersion(known, version)));
  // `confirm` adds to the `others` of the earlier ones; the later ones may name the item itself
  return { ...earlier, since: Math.min(earlier.since, later.since), versions: [...earlier.versions, ...added] };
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

/** On older sites, apps can't delete what has arrived. The user is told once that it is still there, and nothing waits. */
export const cannotDelete = (): CoreWSError =>
  new CoreWSError({ message: Translate.instant('core.wsfunctionnotavailable'), errorcode: 'notavailable' });

export const isSameVersion = <T>(first: T, second: T): boolean => JSON.stringify(first) === JSON.stringify(second);

/** Stores which version of a waiting item is sent. Does nothing if the item was deleted meanwhile. */
export async function noteSent<T>({ siteId, table, key }: CoreSyncStoredChange, later: Sent<T>): Promise<void> {
  const db = await CoreSites.getSiteDb(siteId);
  const [row] = await db.getRecords<RowWithSent>(table, key);
  if (!row) return;
  const sent = JSON.stringify(joinSent(getSent<T>(row), later));
  if (sent !== row.sent) await db.updateRecords(table, { sent }, key);
}
