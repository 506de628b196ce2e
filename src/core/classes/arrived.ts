// On a bad line, the site's answer gets lost after a change has arrived, and the app keeps the change to send it later. It must not be there
// twice then: what tells is what the site has now.
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSyncStoredChange } from './sync-base';

/** So well the device knows the clock of a site, in seconds. */
const CLOCK_ERROR = 5;

/** Sites show them as pictures. */
const SMILEYS = /[:;]-?[()DPpX|/\]]|[8B^]-[)o]/g;

/**
 * What the site has now; nothing when the user may not look. Who may not look may still write: the site decides when it gets the change.
 *
 * @param ask Without stored answers.
 */
export async function askSite<T>(ask: () => Promise<T[]>): Promise<T[]> {
  try {
    return await ask();
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) throw error;
    return [];
  }
}

/** What somebody has written, however the site or an editor writes it. */
export const wordsOf = (html?: string | null): string => CoreTextUtils.cleanTags(html).replace(SMILEYS, '').replace(/\s/g, '');

export function hasSameWords(first?: string | null, second?: string | null): boolean {
  const words = wordsOf(first);
  if (words !== wordsOf(second)) return false;
  return !!words || CoreTextUtils.cleanTags(first).trim() === CoreTextUtils.cleanTags(second).trim(); // smileys alone may be different ones
}

/** Whether the site has a line that somebody has typed. Sites answer HTML, and some have taken what follows a "<" for a tag. */
export const hasSameLine = (html: string, typed: string): boolean =>
  hasSameWords(html, CoreTextUtils.escapeHTML(typed)) || hasSameWords(html, typed);

/** Now in seconds, by the clock of the site: nothing that is sent now can have been there before. */
export async function getSendingTime(siteId?: string): Promise<number> {
  return Math.floor(CoreSiteClock.now(await CoreSites.getSite(siteId)) / 1000);
}

/** The names of attached files, to be compared: their order says nothing. */
export const namesOf = (files: CoreFileEntry[] = []): string => files.map((file) => CoreFile.getFileName(file)).sort().join('/');

/**
 * What was sent of a new item without an answer of the site. The user may go on with the item before anybody knows whether it has arrived,
 * and the site has what it was then.
 */
export interface Sent<T> {
  /** Nothing of it can have arrived before: in seconds, by the clock of the site. */
  since: number;
  /** Oldest first. */
  versions: T[];
}

/** An item that waits in a table. */
export interface RowWithSent {
  /** JSON of `Sent`; empty when nothing was sent yet. */
  sent?: string | null;
}

/** To be called right before something is sent. */
export const beginSending = async <T>(version: T, siteId?: string): Promise<Sent<T>> =>
  ({ since: await getSendingTime(siteId) - CLOCK_ERROR, versions: [version] });

export const getSent = <T>({ sent }: RowWithSent): Sent<T> | undefined => sent ? JSON.parse(sent) as Sent<T> : undefined;

export function joinSent<T>(earlier: Sent<T> | undefined, later: Sent<T>): Sent<T> {
  if (!earlier) return later;
  const added = later.versions.filter((version) => !earlier.versions.some((known) => isSameVersion(known, version)));
  return { since: Math.min(earlier.since, later.since), versions: [...earlier.versions, ...added] };
}

export const isSameVersion = <T>(first: T, second: T): boolean => JSON.stringify(first) === JSON.stringify(second);

/** Remembers what is sent of an item that waits, unless the item is gone. */
export async function noteSent<T>({ siteId, table, key }: CoreSyncStoredChange, later: Sent<T>): Promise<void> {
  const db = await CoreSites.getSiteDb(siteId);
  const [row] = await db.getRecords<RowWithSent>(table, key);
  if (!row) return;
  const sent = JSON.stringify(joinSent(getSent<T>(row), later));
  if (sent !== row.sent) await db.updateRecords(table, { sent }, key);
}
