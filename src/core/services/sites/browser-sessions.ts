import { CoreConstants } from '@/core/constants';
import { CoreCurrentSite } from '@/core/singletons/current-site';

const STORAGE_KEY = 'browserSessions';

/** Where a page is shown: in a frame of the app, or in the browser of the system. Some browsers share the session. */
export type CoreBrowserPlace = 'frame' | 'browser';

interface Visit {
  /** The account for which the page was opened. Empty until it is known who logs in there. */
  siteId: string;
  time: number;
}

/** The last visit in each place, by the host of the site. */
type Visits = Partial<Record<string, Partial<Record<CoreBrowserPlace, Visit>>>>;

/** Addresses that log the user in. */
const logins = new Set<string>();

/**
 * Who may be logged in to a site in the browser. Nothing tells the app about that, and it can't end such a session. So
 * it remembers for whom it has opened pages of the site there, as those may have logged in.
 */
export const CoreBrowserSessions = {
  /** Whether a page of the user's site could open in the session of somebody else. */
  mayBeOthers(url: string, place: CoreBrowserPlace): boolean {
    if (logins.has(url) || !isOfSite(url)) return false;
    const siteId = currentSiteId();
    const visits = readVisits()[hostOf(url)] ?? {};
    const isOwn = (visit: Visit): boolean => !visit.siteId || visit.siteId === siteId;
    const last = visits[place];
    const ownTime = last && isOwn(last) ? last.time : 0;
    return Object.values(visits).some(
      (visit) =>
        !isOwn(visit) &&
        visit.time > ownTime &&
        // sessions end after some hours
        Math.abs(Date.now() - visit.time) < CoreConstants.SECONDS_DAY * 1000,
    );
  },

  /** Must be called when a page opens, unless it has a separate session. */
  opened(url: string, place: CoreBrowserPlace): void {
    if (!isOfSite(url)) return;
    // nobody knows who comes back from a login, also when an account has to log in again
    const siteId = new URL(url).searchParams.has('passport') ? '' : currentSiteId();
    store(hostOf(url), { [place]: { siteId, time: Date.now() } });
  },

  /** Must be called with each address that replaces the session in the browser by one of the user. */
  addLogin(url: string): void {
    logins.add(url);
  },

  /** Must be called after a login. Whoever has opened pages of the site before it was this user. */
  identify(): void {
    const siteId = currentSiteId();
    const host = siteId && hostOf(CoreCurrentSite.get()!.getURL());
    const visits = Object.entries(readVisits()[host] ?? {}).filter(([, visit]) => !visit.siteId);
    if (visits.length) store(host, Object.fromEntries(visits.map(([place, visit]) => [place, { ...visit, siteId }])));
  },
};

/** Before the login, all pages that the app opens are of a site. */
function isOfSite(url: string): boolean {
  return /^https?:/i.test(url) && (CoreCurrentSite.get()?.containsUrl(url) ?? true);
}

function currentSiteId(): string {
  return CoreCurrentSite.get()?.getId() ?? '';
}

function hostOf(url: string): string {
  return new URL(url).host.replace(/^www\./, '');
}

function readVisits(): Visits {
  return JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Visits;
}

function store(host: string, changed: Visits[string]): void {
  const visits = readVisits();
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify({ ...visits, [host]: { ...visits[host], ...changed } }));
  } catch {
    // the device is full, and the page must open all the same
  }
}
