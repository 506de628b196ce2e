/*
 * Tests of what a logged-in user can open on a demo site: its public configuration, its pages with
 * an automatic login, its files with an access key or a token, and the values the app stores for
 * it. A hook logs in before each test and fills two shared variables. The tests then change the
 * demo site (offline, forced login, keys that do not work) and look at the address or value that
 * the site object gives. The session test depends on the order of its steps, because every login
 * and opened page changes whose session a browser is taken to hold.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreBrowserSessions } from '@/core/services/sites/browser-sessions';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreUtils, CoreUtilsProvider } from '@/core/services/utils';
import { SYSTEM_BROWSER } from '@/device';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreSiteAutoLogin } from './auto-login';
import { CoreSite } from './site';
import type { CoreSiteInfo } from './types';

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => ({ demoSite, site } = await useLoggedInSite()));

describe('the public configuration', () => {
  it('is read by everybody, and gives the site its address', async () => {
    const stranger = new CoreSite(undefined, `${demoSite.url}/?a=1`);
    // The configuration can move the site: once it is read, getURL gives this address, without its
    // query.
    demoSite.publicConfig = { httpswwwroot: 'https://new.example/school?x=1' };
    expect((await stranger.getPublicConfig()).sitename).toBe('Kestro Demo');
    expect(stranger.getURL()).toBe('https://new.example/school');
    // A site without an id stores no answers, so even the one fetched a moment ago can't be found
    // in the cache.
    await expect(stranger.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE })).rejects.toThrow(
      'Cache not available',
    );
  });

  it('is asked for in another way where everybody has to log in, unless the site is too old for that', async () => {
    demoSite.forcesLogin = true;
    expect((await new CoreSite(undefined, demoSite.url).getPublicConfig()).wwwroot).toBe(demoSite.url);
    const old = new CoreSite(undefined, demoSite.url, undefined, { version: '2019052000' } as CoreSiteInfo);
    await expect(old.getPublicConfig()).rejects.toMatchObject({ errorcode: 'codingerror' });
  });

  it('is stored, and serves at any age when the site fails', async () => {
    await site.getPublicConfig();
    // The stored answer still counts as fresh here, so the new name must not show up yet. After
    // the invalidation it is merely old: a failing site still falls back to it, a strict network
    // read rejects, and the next read that reaches the site gets 'New'.
    demoSite.publicConfig = { sitename: 'New' };
    expect((await site.getPublicConfig()).sitename).toBe('Kestro Demo');
    await site.invalidateWsCache();
    demoSite.offline = true;
    expect((await site.getPublicConfig()).sitename).toBe('Kestro Demo');
    await expect(site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK })).rejects.toThrow();
    demoSite.offline = false;
    expect((await site.getPublicConfig()).sitename).toBe('New');
  });
});

it('reads the settings of a site as text', async () => {
  demoSite.settings = { numsections: '3' };
  expect(await site.getConfig('numsections', true)).toBe('3');
  // Without a name the whole set comes back as one object, including settings the test hasn't
  // touched.
  expect(await site.getConfig()).toMatchObject({ numsections: '3', tool_mobile_forcelogout: '0' });
  await expect(site.getConfig('none')).rejects.toThrow('Site config not found: none');
});

/**
 * A function, because demoSite is only assigned in the hook, after this line has run.
 */
const page = (): string => `${demoSite.url}/course/view.php?id=2`;

describe('a page of the site', () => {
  it('opens without a password, once in a while', async () => {
    // Only Date is faked. Real timers keep running, so requests and promises still finish.
    vi.useFakeTimers({ toFake: ['Date'] });
    const address = new URL(await site.getAutoLoginUrl(page(), false));
    expect([address.searchParams.get('userid'), address.searchParams.get('urltogo')]).toEqual(['3', page()]);
    // The demo site accepts the key and redirects to the page that was asked for.
    expect((await demoSite.fetch(new Request(address))).headers.get('Location')).toBe(page());

    // No time has passed since the last login, which is less than the pause, so the plain address
    // comes back.
    expect(await site.getAutoLoginUrl(page(), false)).toBe(page());
    // 361 seconds, one more than the 360 that apply when the site names no pause of its own.
    vi.setSystemTime(Date.now() + 361000);
    expect(await site.getAutoLoginUrl(page(), false)).toContain('key=');
    // the clock was a day ahead, and is right again
    vi.setSystemTime(Date.now() - 86_400_000);
    // The elapsed time is now about -86400 seconds. That is also below the pause, so without the
    // check for negative values the user would wait a whole day for the next login.
    expect(await site.getAutoLoginUrl(page(), false)).toContain('key=');
    vi.useRealTimers();
  });

  it('opens by itself in the session of nobody else', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    // Registered at once, so that the clock is restored even when an expectation below fails.
    onTestFinished(() => void vi.useRealTimers());
    // Tells whether the session in this place may belong to another user, and records the opening
    // only if it doesn't. Each call makes a new CoreSiteAutoLogin, whose last login is 0, so the
    // pause never holds a login back. The clock moves on by a second, which keeps logins and
    // openings apart in time.
    const mayBeOthers = async (place: 'frame' | 'browser'): Promise<boolean> => {
      const user = CoreSites.getRequiredCurrentSite();
      const url = await new CoreSiteAutoLogin(user).getUrl(page(), false, place);
      vi.setSystemTime(Date.now() + 1000);
      const isOthers = CoreBrowserSessions.mayBeOthers(url, place);
      if (!isOthers) CoreBrowserSessions.opened(url, place);
      return isOthers;
    };
    expect([await mayBeOthers('frame'), await mayBeOthers('browser')]).toEqual([false, false]);

    // the next user gets sessions of his own, in each place, unless the site doesn't give him any
    const teacher = await logIn(demoSite, 'teacher');
    expect(await mayBeOthers('frame')).toBe(false);
    teacher.setPrivateToken('');
    // Without a private token no new login happens. The frame still has the teacher's session from
    // the call before, while the browser has that of the first user.
    expect([await mayBeOthers('frame'), await mayBeOthers('browser')]).toEqual([false, true]);

    // nobody is logged in, and then somebody who has opened a page before that
    await CoreSites.logout();
    expect(CoreBrowserSessions.mayBeOthers(page(), 'browser')).toBe(true);
    CoreBrowserSessions.opened(page(), 'browser');
    const busy = await logIn(demoSite, 'busy');
    busy.setPrivateToken('');
    // The browser page was opened just before this login and counts as this user's own. The frame
    // was last used by the teacher.
    expect([await mayBeOthers('browser'), await mayBeOthers('frame')]).toEqual([false, true]);

    // who has to log in again comes back as himself, or as somebody else
    const login = `${demoSite.url}/admin/tool/mobile/launch.php?passport=1`;
    CoreBrowserSessions.opened(login, 'browser');
    expect(CoreBrowserSessions.mayBeOthers(login, 'browser')).toBe(false);
    const { token, privatetoken } = demoSite.accounts.createTokens('busy');
    // New tokens for the same account stand for the user logging in again, so the session behind
    // the login page is his, and the teacher after him has to be told.
    await CoreSites.newSite(demoSite.url, token, privatetoken, false);
    await logIn(demoSite, 'teacher');
    expect(CoreBrowserSessions.mayBeOthers(login, 'browser')).toBe(true);
    CoreBrowserSessions.opened(login, 'browser');
    // This time the teacher opened the login page but another user came back from it, so the
    // session is no longer taken for the teacher's.
    await logIn(demoSite, 'busy');
    await logIn(demoSite, 'teacher');
    expect(CoreBrowserSessions.mayBeOthers(login, 'browser')).toBe(true);

    vi.setSystemTime(Date.now() + 86_400_000);
    expect(await mayBeOthers('frame')).toBe(false); // the session has ended
  });

  // The table is built before any hook has run, so the steps are functions, and an undefined
  // address falls back to page() when the test runs. The rows cover three ways out of getUrl: a
  // foreign address, a missing token and a failed request.
  it.each<[string, () => unknown, string | undefined]>([
    ['of another site', () => undefined, 'https://elsewhere.example/'],
    ['without a private token', () => site.setPrivateToken(''), undefined],
    [
      'when the site fails',
      () => {
        demoSite.offline = true;
      },
      undefined,
    ],
  ])('keeps its address %s', async (_, arrange, url = page()) => {
    arrange();
    expect(await site.getAutoLoginUrl(url)).toBe(url);
  });
});

describe('a file of the site', () => {
  const file = (): string => `${demoSite.url}/pluginfile.php/20/course/overviewfiles/picture.svg`;
  const opens = async (): Promise<boolean> => (await fetch(await site.checkAndFixPluginfileURL(file()))).ok;

  it('opens with the access key, or with the token where keys do not work', async () => {
    expect(await opens()).toBe(true);
    expect(site.fixPluginfileURL(file())).toContain('/tokenpluginfile.php/');
  });

  it('opens in a browser without the key, which others could read there', async () => {
    // Replaces the last step, so the test sees the address without a browser opening.
    const opened = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInBrowser').mockResolvedValue();
    site.setPrivateToken('');
    await site.openInBrowserWithAutoLogin(await site.checkAndFixPluginfileURL(file()));
    // The address went in with the access key. It is taken out before the login is tried, so the
    // plain address remains when there is no login.
    expect(opened).toHaveBeenCalledWith(file(), { originalUrl: file() });
  });

  it.each(['openOnlineFile', 'openInBrowser'] as const)(
    'opens outside of the app with a login, and with the key only if there is none (%s)',
    async (open) => {
      // Replaced at the lowest level, so that all the code of CoreUtils that chooses the address
      // really runs.
      const opened = vi.spyOn(TestBed.inject(SYSTEM_BROWSER), 'open').mockResolvedValue();
      const openOutside = async (url: string): Promise<string> => {
        await CoreUtils[open](url, { showBrowserWarning: false } as object);
        return opened.mock.lastCall![0];
      };
      const fileWithKey = await site.checkAndFixPluginfileURL(file());
      const { searchParams } = new URL(await openOutside(fileWithKey));
      expect(searchParams.get('urltogo')).toBe(file());
      // it was not used up by asking for the type of the file
      expect(demoSite.accounts.useAutoLoginKey(searchParams.get('key')!, site.getUserId())).toBeDefined();
      // So soon after the first login there is no second one, and the address with the access key
      // is the only way left to open the file.
      expect(await openOutside(fileWithKey)).toBe(fileWithKey);

      // the next user is told of the session there
      await logIn(demoSite, 'teacher');
      expect(CoreBrowserSessions.mayBeOthers(page(), 'browser')).toBe(true);
    },
  );

  it('opens with the token where keys do not work', async () => {
    demoSite.accessKeys = false;
    playConnection('none');
    // without a connection, the app can't find out whether the access key works
    expect(await site.checkTokenPluginFile(file())).toBe(true);
    playConnection('wifi');
    expect(await opens()).toBe(true);
    expect(site.fixPluginfileURL(file())).toContain('/webservice/pluginfile.php/');
  });
});

describe('what the app keeps for a site', () => {
  it('are values', async () => {
    await expect(site.getLocalSiteConfig('x')).rejects.toThrow();
    // The default is 0 on purpose: a falsy default is still a default, and must not reject like a
    // missing one.
    expect(await site.getLocalSiteConfig('x', 0)).toBe(0);
    await site.setLocalSiteConfig('x', 5);
    expect(await site.getLocalSiteConfig('x', 0)).toBe(5);
    await site.deleteSiteConfig('x');
    expect(await site.getLocalSiteConfig('x', 0)).toBe(0);
  });

  it('are the things viewed last', async () => {
    await site.storeLastViewed('book', 1, 11, { timeaccess: 5 });
    await site.storeLastViewed('book', 2, 21);
    // The same id as the first book, to show that components don't mix.
    await site.storeLastViewed('quiz', 1, 31);
    expect(await site.getLastViewed('book', 1)).toMatchObject({ value: '11', timeaccess: 5 });
    expect(await site.getLastViewed('book', 3)).toBeUndefined();
    expect((await site.getComponentLastViewed('book'))?.map(({ value }) => value)).toEqual(['11', '21']);
    // Id 3 has no entry and is left out, without a gap or an error.
    expect((await site.getComponentLastViewed('book', [2, 3]))?.map(({ value }) => value)).toEqual(['21']);
    await site.deleteLastViewed({ component: 'book' });
    expect(await site.getComponentLastViewed('book')).toEqual([]);
  });
});
