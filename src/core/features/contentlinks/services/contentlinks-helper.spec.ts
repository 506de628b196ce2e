/*
 * Checks how the helper opens links: directly when one account fits, through a list when several
 * do, and on the home page or in the browser for the address of a site itself. A single handler
 * for "/blog/" stands behind the links, and its shared spy tells with which account it ran. The
 * student is the current account, except in the tests of the list, which leave the site first.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { CoreContentLinksHandlerBase } from '../classes/base-handler';
// loaded here, so that the first test doesn't have to wait for it
import '../components/choose-site-modal/choose-site-modal';
import { CoreContentLinksDelegate } from './contentlinks-delegate';
import { CoreContentLinksHelper } from './contentlinks-helper';

let demoSite: DemoSite, teacher: string, student: string;
const run = vi.fn();

beforeEach(async () => {
  const { demoSite: site, site: account } = await useLoggedInSite('teacher');
  demoSite = site;
  teacher = account.getId();
  student = (await logIn(demoSite, 'student')).getId();
  // The spy is shared by all tests, so its calls have to be cleared for the exact counts to hold.
  run.mockClear();
  const handler = Object.assign(new CoreContentLinksHandlerBase(), {
    pattern: /\/blog/,
    getActions: () => [{ action: run }],
  });
  CoreContentLinksDelegate.registerHandler(handler);
});

const watchHome = () => vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSiteHome').mockResolvedValue(true);

describe('the list of accounts', () => {
  const getList = () => document.querySelector('core-content-links-choose-site-modal');
  const getAccounts = () => [...(getList()?.querySelectorAll<HTMLElement>('ion-item[button]') ?? [])];

  async function choose(name: string): Promise<void> {
    // The accounts appear some time after the dialog is opened. The second wait makes sure that it
    // has closed before the test goes on.
    await vi.waitUntil(() => getAccounts().length);
    getAccounts()
      .find(({ textContent }) => textContent.includes(name))
      ?.click();
    await vi.waitUntil(() => !getList());
  }

  // With a current account, only that one would fit and the action would run at once. Without one,
  // both do and the list opens.
  beforeEach(() => CoreSites.unsetCurrentSite());

  it('comes when several fit, and opens a link with the chosen one', async () => {
    // This answers true as soon as the list is requested, without waiting for a choice. The action
    // therefore runs only after `choose`.
    expect(await CoreContentLinksHelper.handleLink(`${demoSite.url}/blog/`)).toBe(true);
    await choose(demoSite.user('teacher').lastname);
    await vi.waitFor(() => expect(run).toHaveBeenCalledExactlyOnceWith(teacher));
  });

  it('opens the home of the chosen one when the link leads to a site itself', async () => {
    const home = watchHome();
    CoreContentLinksHelper.goToChooseSite(`${demoSite.url}/`);
    await choose(demoSite.user('student').lastname);
    await vi.waitFor(() => expect(home).toHaveBeenCalledExactlyOnceWith({ siteId: student }));
  });

  // The first address has no account, the second has accounts but no handler that knows it, and
  // the empty one closes without a message.
  it.each([
    ['https://other.example/blog/', 'core.contentlinks.errornosites'],
    ['https://demo.example/notes/', 'core.contentlinks.errornoactions'],
    ['', undefined],
  ])('closes when there is nothing to choose: "%s"', async (url, message) => {
    const domUtils = TestBed.inject(CoreDomUtilsProvider);
    const openModal = vi.spyOn(domUtils, 'openModal');
    const showErrorModal = vi.spyOn(domUtils, 'showErrorModalDefault').mockResolvedValue(null);
    CoreContentLinksHelper.goToChooseSite(url);
    // `goToChooseSite` returns nothing and only logs errors, so the result of the spied
    // `openModal` is the sign that the dialog is done.
    await vi.waitUntil(() => openModal.mock.settledResults[0]?.type === 'fulfilled');
    if (message) expect(showErrorModal.mock.calls[0][0]).toMatchObject({ message: Translate.instant(message) });
    else expect(showErrorModal).not.toHaveBeenCalled();
  });
});

describe('opening a link', () => {
  it('does what the app can do with it, and tells whether that is anything', async () => {
    expect(await CoreContentLinksHelper.handleLink(`${demoSite.url}/blog/`)).toBe(true);
    expect(run).toHaveBeenCalledExactlyOnceWith(student);
    expect(await CoreContentLinksHelper.handleLink(`${demoSite.url}/notes/`)).toBe(false);
    expect(await CoreContentLinksHelper.handleLink('https://other.example/blog/')).toBe(false);

    const canHandle = (path: string, checkRoot?: boolean) =>
      CoreContentLinksHelper.canHandleLink(demoSite.url + path, undefined, undefined, checkRoot);
    // The root counts only with `checkRoot`, as the handler knows nothing but "/blog/".
    expect(
      await Promise.all([canHandle('/blog/'), canHandle('/notes/'), canHandle('/', true), canHandle('/')]),
    ).toEqual([true, false, true, false]);
  });

  it('opens the address of a site itself in the app or in the browser', async () => {
    const home = watchHome();
    const browser = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInBrowser').mockResolvedValue();
    expect(await CoreContentLinksHelper.handleLink(demoSite.url)).toBe(false);

    // The teacher isn't the current account, so the home page opens in the app although the
    // browser is allowed.
    expect(await CoreContentLinksHelper.handleLink(demoSite.url, 'teacher', true, true)).toBe(true);
    expect(home).toHaveBeenCalledExactlyOnceWith({ siteId: teacher });
    // Without a name the current account is used, and its site goes to the browser.
    expect(await CoreContentLinksHelper.handleLink(demoSite.url, undefined, true, true)).toBe(true);
    expect(browser).toHaveBeenCalledOnce();
  });
});
