/*
 * Takes accounts through login, logout, deletion and refresh against a demo site whose address,
 * settings, users and failures the tests change. Before each test, the databases are created once
 * the demo site is in place, and then the service is initialized. An account exists in memory, as
 * a row in a table and as tokens in the secure storage, and many tests compare these places. A
 * restart is imitated by emptying the memory, so that what follows has to come from what is
 * stored.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreNative } from '@/core/features/native/services/native';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreEvents } from '@/core/singletons/events';
import { holdAnswers, useDemoSite } from '@/testing/demo-site';
import { CoreSitesAccounts } from './sites/accounts';
import { CoreSitesObjects } from './sites/objects';

let site: DemoSite;

beforeEach(async () => {
  site = await useDemoSite();
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);
  CoreSites.initialize();
});

/**
 * Takes both steps of a login: it gets the tokens, then has the account created or renewed from
 * them. The default address is read at each call, so a test that changes the address of the demo
 * site logs in at the new one.
 */
async function logIn(username = 'student', siteUrl = site.url): Promise<string> {
  const { token, privateToken } = await CoreSites.getUserToken(siteUrl, username, 'quince');
  return CoreSites.newSite(siteUrl, token, privateToken);
}

/** When a site opens, its data are read again. This waits for the end of that. */
async function refreshed<T>(entering: Promise<T>): Promise<T> {
  // The entering has begun already, as its promise is the argument. Listening starts before the
  // first await, because the event could be over by the time the entering has ended.
  const updated = CoreEvents.waitUntil(CoreEvents.SITE_UPDATED);
  const result = await entering;
  await updated;
  return result;
}

/** Deletes everything in memory, as a restart of the app does. */
function restart(): void {
  // The database and the secure storage are left as they are, so the next access has to build the
  // site from them.
  CoreSites.unsetCurrentSite();
  TestBed.inject(CoreSitesObjects).sites.clear();
}

/**
 * Reads the bare row, without the tokens that loadSiteTokens adds, to show what the table itself
 * holds.
 */
function storedRow(id: string) {
  return TestBed.inject(CoreSitesAccounts).table.getOneByPrimaryKey({ id });
}

/** Collects the names and the sites of these events. */
function watchEvents(...names: string[]): string[] {
  // The same array is returned at once and grows with later events, so the call has to come before
  // the action that is watched.
  const seen: string[] = [];
  names.forEach((name) => CoreEvents.on(name, (data) => seen.push(`${name} ${(data as { siteId: string }).siteId}`)));
  return seen;
}

// These tests cover new accounts, renewed ones and refused ones. A refused login must leave no
// account behind.
describe('logging in', () => {
  it('stores the account, its tokens in the secure storage only, and makes it the current one', async () => {
    const events = watchEvents(CoreEvents.LOGIN, CoreEvents.SITE_ADDED);
    const siteId = await logIn();

    expect(CoreSites.getCurrentSiteId()).toBe(siteId);
    expect(events).toEqual([`login ${siteId}`, `site_added ${siteId}`]);
    // Empty strings stand in the token columns, while the tokens are read from the secure storage
    // below.
    expect(await storedRow(siteId)).toMatchObject({ siteUrl: site.url, token: '', privateToken: '', loggedOut: 0 });
    const { token } = await CoreSites.getTokensFromSecureStorage(siteId);
    expect(token).toBe(CoreSites.getRequiredCurrentSite().getToken());
    // With this key, all files of the user open, so it must be stored as safely as a token.
    const { userprivateaccesskey: accessKey } = CoreSites.getRequiredCurrentSite().getInfo()!;
    const row = await storedRow(siteId);
    expect(row.info).not.toContain(accessKey);
    // Loading the tokens also puts the access key back into the JSON of the info.
    expect(JSON.parse((await CoreSites.loadSiteTokens(row)).info!)).toMatchObject({
      userprivateaccesskey: accessKey,
      username: 'student',
    });

    restart();
    await refreshed(CoreSites.restoreSession());
    expect(CoreSites.getRequiredCurrentSite()).toMatchObject({ id: siteId, token, infos: { username: 'student' } });
    // One restore has succeeded, so a further one is refused.
    await expect(CoreSites.restoreSession()).rejects.toThrow('Session already restored.');
  });

  it('waits for the site twice, for the token and for everything else at once', async () => {
    // The spy only counts; the requests still reach the demo site.
    const sent = vi.spyOn(window, 'fetch');
    const { token, privateToken } = await CoreSites.getUserToken(site.url, 'student', 'quince');
    expect(sent).toHaveBeenCalledOnce();
    const { release } = holdAnswers(site);
    const added = CoreSites.newSite(site.url, token, privateToken);
    // One request was for the token, and two more are sent while their answers are held back. If
    // one of these needed the answer of the other, the count would stay at 2 and this wait would
    // fail.
    await vi.waitFor(() => expect(sent).toHaveBeenCalledTimes(3));
    release();
    await added;
    // The answers lead to no further request.
    expect(sent).toHaveBeenCalledTimes(3);
  });

  it('tells at once when the site calls itself otherwise than the settings do', async () => {
    const { sites } = CoreConstants.CONFIG;
    // The configuration is shared by the tests, so its restoration is registered before it is
    // changed.
    onTestFinished(() => void (CoreConstants.CONFIG.sites = sites));
    const report = vi.spyOn(console, 'error').mockReturnValue();
    CoreConstants.CONFIG.sites = [{ url: 'https://www.school.example', name: 'Our school' }];
    await expect(logIn()).rejects.toThrow(`This site uses the address ${site.url}`);
    // The mismatch is reported once to the console, and no account is stored.
    expect([report.mock.calls.length, await CoreSites.getSitesIds()]).toEqual([1, []]);
  });

  it('says why a site gives no token', async () => {
    await expect(CoreSites.getUserToken(site.url, 'student', 'wrong')).rejects.toMatchObject({
      errorcode: 'invalidlogin',
    });
    await expect(CoreSites.getUserToken(site.url, 'unconfirmed', 'quince')).rejects.toMatchObject({
      errorcode: 'usernotconfirmed',
    });
    // at this address, there is no variant with "www.", so the first answer is used
    site.url = 'https://demo.localhost';
    await expect(CoreSites.getUserToken(site.url, 'notallowed', 'quince')).rejects.toMatchObject({
      errorcode: 'requirecorrectaccess',
    });
    site.offline = true;
    await expect(CoreSites.getUserToken(site.url, 'student', 'quince')).rejects.toThrow('couldn’t find the site');
  });

  it("refuses sites that this app can't serve, and stores nothing of them", async () => {
    // The presence of this function is enough for the site to be refused, with a code that names
    // the other app.
    site.furtherFunctions.add('tool_program_get_user_programs');
    await expect(logIn()).rejects.toMatchObject({ errorcode: 'connecttofernwickapp', loggedout: true });
    // The function is still offered, so this also shows that the refusal for the version comes
    // first when both apply.
    Object.assign(site, { version: '2017111300', release: '3.4' });
    await expect(logIn()).rejects.toMatchObject({ errorcode: 'invalidkestroversion' });
    expect(await CoreSites.hasSites()).toBe(false);
  });

  it("renews an account in place, and keeps its settings when the site doesn't send any", async () => {
    site.settings['tool_mobile_forcelogout'] = '1';
    const siteId = await logIn();
    const before = CoreSites.getCurrentSite();
    await CoreSites.logout();

    // Only the settings fail, and only once, so the second login succeeds without getting any. The
    // value set above must then survive in the row.
    site.failNext('generalexceptionmessage', { functionName: 'tool_mobile_get_config' });
    expect(await logIn()).toBe(siteId);
    // The object is reused, so code that has kept a reference to it also sees the renewed login.
    expect(CoreSites.getCurrentSite()).toBe(before);
    expect(before!.isLoggedOut()).toBe(false);
    expect(JSON.parse((await storedRow(siteId)).config!)).toMatchObject({ tool_mobile_forcelogout: '1' });
  });

  it('keeps the account of a site from another one that pretends to be it', async () => {
    const siteId = await logIn();
    const { url } = site;
    const { token } = await CoreSites.getTokensFromSecureStorage(siteId);
    // Taken before the spy replaces it; otherwise the mock would call itself without end.
    const readInfo = CoreSite.prototype.fetchSiteInfo;
    // A normal function is needed here, as an arrow function wouldn't receive the site as its
    // "this".
    vi.spyOn(CoreSite.prototype, 'fetchSiteInfo').mockImplementation(async function (this: CoreSite) {
      return { ...(await readInfo.call(this)), siteurl: url };
    });
    site.url = 'https://evil.example';
    // The info still claims the first address, yet the account gets an id of its own. The second
    // login finds that id again, and the row and the token of the first account stay as they were.
    const otherId = await logIn();
    expect(await logIn()).toBe(otherId);
    expect([otherId === siteId, (await storedRow(siteId)).siteUrl]).toEqual([false, url]);
    expect((await CoreSites.getTokensFromSecureStorage(siteId)).token).toBe(token);
  });

  it('finds the account for new tokens by the address that it was added with', async () => {
    const address = `${site.url}/`;
    // the site itself writes its address without the slash
    const siteId = await logIn('student', address);
    // Ends the old token, so that the last check can tell the new one from the one stored at
    // login.
    site.accounts.expireTokens();
    const { token, privateToken } = await CoreSites.getUserToken(address, 'student', 'quince');
    await CoreSites.updateSiteToken(address, 'student', token, privateToken);
    expect((await CoreSites.getSite(siteId)).getToken()).toBe(token);
  });
});

describe('leaving', () => {
  it('asks for the password again only when the site wants that', async () => {
    const siteId = await logIn();
    // Not awaited yet, to show that the current site is gone as soon as the call returns, before
    // the rest of the logout is done.
    const leaving = CoreSites.logout();
    expect(CoreSites.getCurrentSite()).toBeUndefined();
    await leaving;
    expect(await refreshed(CoreSites.loadSite(siteId))).toBe(true);

    CoreSites.getRequiredCurrentSite().setConfig({ tool_mobile_forcelogout: '1' });
    let rowAtLogout: unknown;
    // The row is read from within the event. Reading it after the logout wouldn't show that the
    // account was marked before the listeners were told.
    CoreEvents.once(CoreEvents.LOGOUT, () => (rowAtLogout = storedRow(siteId)));
    await CoreSites.logout();
    expect(await rowAtLogout).toMatchObject({ loggedOut: 1 });

    const expired = vi.fn();
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, expired);
    // False means that the user has to log in first. The event carries the page along, so it isn't
    // lost on the way.
    expect(await CoreSites.loadSite(siteId, { redirectPath: 'course/7' })).toBe(false);
    expect(expired).toHaveBeenCalledWith({ siteId, redirectPath: 'course/7' });
  });

  it('asks for the password when the device has lost the tokens', async () => {
    const siteId = await logIn();
    await TestBed.inject(CoreSitesAccounts).deleteTokens(siteId);
    // The site object in memory still has its token, so it must go too before the loss can be
    // noticed.
    restart();
    expect(await CoreSites.loadSite(siteId)).toBe(false);
  });

  it('deletes an account with all that belongs to it, and leaves the others alone', async () => {
    const student = await logIn();
    // The teacher logs in last and is thus the current account, which is why deleting it also
    // triggers a logout.
    const teacher = await logIn('teacher');
    const table = await CoreSites.getSiteTable('site_config', { siteId: teacher });
    const events = watchEvents(CoreEvents.LOGOUT, CoreEvents.SITE_DELETED);
    const later = (hours: number): number => Date.now() + hours * CoreConstants.MILLISECONDS_HOUR;
    // Sets the clock of the site two hours ahead of the device. Both accounts share this address,
    // so deleting one must not discard what was learnt for the other. The check asks for more than
    // one hour, which leaves room for the milliseconds that the date string drops.
    CoreSiteClock.learn((await CoreSites.getSite(student)).getURL(), new Date(later(2)).toUTCString(), Date.now());
    await CoreSites.deleteSite(teacher);
    expect(CoreSiteClock.now(await CoreSites.getSite(student))).toBeGreaterThan(later(1));

    // Sorted, as the order of the two events isn't part of what is tested.
    expect(events.sort()).toEqual([`logout ${teacher}`, `site_deleted ${teacher}`]);
    expect(await CoreSites.getSitesIds()).toEqual([student]);
    // Tokens that are gone give an empty token and not a rejection.
    expect(await CoreSites.getTokensFromSecureStorage(teacher)).toEqual({ token: '' });
    await expect(CoreSites.getSite(teacher)).rejects.toThrow('SiteId not found.');
    expect(CoreSites.getSiteTable('site_config', { siteId: student })).not.toBe(table);
    expect(await refreshed(CoreSites.loadSite(student))).toBe(true);
  });

  it("tells everybody that the site was left even when the account can't be deleted", async () => {
    const siteId = await logIn();
    const events = watchEvents(CoreEvents.LOGOUT);
    // Lets the deletion fail midway. The caller must get the error, and the logout must still be
    // announced exactly once.
    vi.spyOn(CoreSites.getRequiredCurrentSite(), 'deleteDB').mockRejectedValue(new Error('Disk failure'));
    await expect(CoreSites.logout({ removeAccount: true })).rejects.toThrow('Disk failure');
    expect(events).toEqual([`logout ${siteId}`]);
  });
});

describe('stored accounts', () => {
  it('gives everybody the same object of an account', async () => {
    const siteId = await logIn();
    restart();
    // Both calls start before either has read the row. With two objects for one account, a change
    // to the one would be missed by users of the other.
    const [first, second] = await Promise.all([CoreSites.getSite(siteId), CoreSites.getSite(siteId)]);
    expect(first).toBe(second);
  });

  it('has safe answers while nobody is logged in', async () => {
    // The id is an empty string, the user is 0 and the home is 1, so callers of these need no
    // check for a missing site.
    expect([CoreSites.getCurrentSiteId(), CoreSites.getCurrentSiteUserId(), CoreSites.getCurrentSiteHomeId()]).toEqual([
      '',
      0,
      1,
    ]);
    await expect(CoreSites.getSite()).rejects.toThrow('No current site found.');
    // This one throws at once instead of returning a rejected promise, so it has to be wrapped in
    // a function.
    expect(() => CoreSites.getRequiredCurrentSite()).toThrow("You aren't authenticated in any site.");
  });

  it("sorts by the site's name without its tags, then by address and person", async () => {
    const add = (siteUrl: string, sitename: string, fullname: string) =>
      CoreSites.addSite(fullname, siteUrl, 't', { siteurl: siteUrl, sitename, fullname } as CoreSiteInfo);
    // The accounts are added in the reverse of the expected order. With its tags, this name would
    // begin with "<", which sorts before letters, and Zoe would come first instead of last.
    await add('https://b.example', '<b>Beta</b>', 'Zoe');
    await add('https://a.example', 'alpha', 'bob');
    await add('https://a.example', 'Alpha', 'Ann');
    const sites = await CoreSites.getSortedSites();
    expect(sites.map(({ fullname }) => fullname)).toEqual(['Ann', 'bob', 'Zoe']);
    // The info above contains no id for the home, so 1 is used.
    expect(sites[0]).toMatchObject({ siteUrlWithoutProtocol: 'a.example', siteHomeId: 1, loggedOut: false });
  });

  it('finds the accounts that an address belongs to', async () => {
    const student = await logIn();
    const teacher = await logIn('teacher');
    const page = `${site.url}/course/view.php?id=2`;
    expect((await CoreSites.getSiteIdsFromUrl(page)).sort()).toEqual([student, teacher].sort());
    // With true, the matches are narrowed down to one account, here the current one, which is the
    // teacher.
    expect(await CoreSites.getSiteIdsFromUrl(page, true)).toEqual([teacher]);
    // A user name outweighs the current account.
    expect(await CoreSites.getSiteIdsFromUrl(page, true, 'student')).toEqual([student]);
    // An address without a host is taken as one of the current site.
    expect(await CoreSites.getSiteIdsFromUrl('/course/view.php?id=2')).toEqual([teacher]);
    expect(await CoreSites.getSiteIdsFromUrl('mailto:ada@demo.example')).toEqual([]);
    // The address becomes /2024/course/view.php below the stored one. It begins with the stored
    // address but is taken for another site in a subfolder, so comparing beginnings wouldn't be
    // enough.
    expect(await CoreSites.getSiteIdsFromUrl(page.replace('/course', '/2024/course'), true)).toEqual([]);
    // A slash at the end still counts as the root, but a page below it doesn't.
    expect((await CoreSites.isStoredRootURL(`${site.url}/`)).site?.id).toBe(teacher);
    expect((await CoreSites.isStoredRootURL(page)).site).toBeUndefined();
  });

  it('keeps the tokens of accounts that could not be moved to the secure storage', async () => {
    const [student, teacher] = [await logIn(), await logIn('teacher')];
    const { table } = TestBed.inject(CoreSitesAccounts);
    // Without conditions, this changes both rows, which gives them tokens that still have to be
    // moved.
    await table.update({ token: 'old', privateToken: 'older' });

    const storage = await CoreNative.plugin('secureStorage')!.getInstance();
    // Bound before the spy is set, so that the student's tokens can still be stored for real.
    const store = storage.store.bind(storage);
    const failing = vi
      .spyOn(storage, 'store')
      .mockImplementation((values, collection) =>
        collection === teacher ? Promise.reject(new Error('Locked')) : store(values, collection),
      );
    // One failure makes the whole call reject, but it doesn't hold back the student, whose row has
    // been emptied.
    await expect(CoreSites.moveTokensToSecureStorage()).rejects.toThrow();
    expect(await storedRow(student)).toMatchObject({ token: '', privateToken: '' });
    // The row's own tokens are returned here, not those that the login had put in the secure
    // storage. Emptying this row before a successful move would have lost them.
    expect(await CoreSites.loadSiteTokens(await storedRow(teacher))).toMatchObject({
      token: 'old',
      privateToken: 'older',
    });

    failing.mockRestore();
    // The move can be repeated, and now takes what was left behind.
    await CoreSites.moveTokensToSecureStorage();
    expect(await CoreSites.getTokensFromSecureStorage(teacher)).toEqual({ token: 'old', privateToken: 'older' });
  });
});

describe('refreshing what is stored of a site', () => {
  it('stores the news and tells everybody; without an answer, what is stored stays', async () => {
    const siteId = await logIn();
    const events = watchEvents(CoreEvents.SITE_UPDATED);
    site.offline = true;
    // Resolves in spite of the missing connection, so callers can't take the end of the call as
    // proof of fresh data; the event tells them.
    await CoreSites.updateSiteInfo(siteId);
    expect(events).toEqual([]);

    site.offline = false;
    site.user('student').firstname = 'Grace';
    site.settings['sitepolicy'] = 'new';
    await CoreSites.updateSiteInfo(siteId);
    // The info and the settings have both changed, but a single event announces them.
    expect(events).toEqual([`site_updated ${siteId}`]);
    const { info, config } = await storedRow(siteId);
    expect(JSON.parse(info!)).toMatchObject({ firstname: 'Grace' });
    expect(JSON.parse(config!)).toMatchObject({ sitepolicy: 'new' });
  });

  it('logs the account out when the site has moved to the other edition', async () => {
    const siteId = await logIn();
    site.furtherFunctions.add('tool_program_get_user_programs');
    await expect(CoreSites.updateSiteInfo(siteId)).rejects.toMatchObject({ errorcode: 'connecttofernwickapp' });
    // The account is kept and marked, not deleted.
    expect(await storedRow(siteId)).toMatchObject({ loggedOut: 1 });
  });

  it('makes the user update the app when the site wants a newer one', async () => {
    const siteId = await logIn();
    // Listening starts here because the logout isn't part of what checkApplication waits for.
    const left = CoreEvents.waitUntil(CoreEvents.LOGOUT);
    // The rejection plays a user who closes the message without agreeing.
    const showConfirm = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
      .mockRejectedValue(new CoreCanceledError(''));
    // A minimum of 4.3 is accepted and 4.4 below is not, so the version of the app used here lies
    // between them.
    await CoreSites.checkApplication({ wwwroot: site.url, tool_mobile_minimumversion: '4.3' });
    await expect(
      CoreSites.checkApplication({
        wwwroot: 'https://other.example',
        tool_mobile_minimumversion: '4.4',
        tool_mobile_androidappid: 'app',
      }),
    )
      // the message is open already, so it isn't shown again
      .rejects.toBeInstanceOf(CoreSilentError);
    // The error doesn't wait for the message, so the message is waited for separately.
    await vi.waitFor(() => expect(showConfirm).toHaveBeenCalledOnce());
    // The demand came from an address other than that of the current site, so nobody is logged
    // out.
    expect(CoreSites.isCurrentSite(siteId)).toBe(true);
    // Forgets the calls but keeps the rejecting answer for the second part.
    showConfirm.mockClear();

    const config = { wwwroot: site.url, tool_mobile_minimumversion: '4.4', tool_mobile_androidappid: 'app' };
    // Two checks at once, as when several requests find the same problem. Both must fail, but
    // together they may open one message only.
    await Promise.all(
      [1, 2].map(() => expect(CoreSites.checkApplication(config)).rejects.toThrow('lower than required')),
    );
    await left;
    expect(showConfirm).toHaveBeenCalledOnce();
    expect(await storedRow(siteId)).toMatchObject({ loggedOut: 1 });
  });
});
