/*
 * Plays a user who reaches a site by typing its address, through the link that installed the app,
 * from a list in the configuration or with a QR code. Apart from the texts of the rows, which are
 * computed directly, the tests work on the rendered page and then check the route, the dialogs or
 * the requests that the demo site has received. The page reads the shared configuration while it
 * starts, so settings for its start have to be in place before a test navigates.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreConstants } from '@/core/constants';
import type { CoreFixedSite } from '@/core/environment';
import { CoreConfig } from '@/core/services/config';
import { CoreCustomURLSchemesProvider } from '@/core/services/custom-url-schemes';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { Router } from '@/core/singletons';
import { playConnection } from '@/testing/demo-site';
import { ONBOARDING_DONE } from '../../constants';
import { CoreReferrerService } from '../../services/referrer';
import {
  currentPage,
  eventually,
  expectPath,
  fill,
  PATIENCE,
  press,
  submit,
  useLoginPages,
  watchErrors,
} from '../../testing';
import { CoreLoginSiteFinderSettings, extendCoreLoginSiteInfo } from './site-info';

let demoSite: DemoSite;
const config = { ...CoreConstants.CONFIG };

beforeEach(async () => {
  demoSite = await useLoginPages();
  // With `url`, the page asks for an address, unless sites are configured: initSiteSelector then
  // switches it to `list`. The modal of the introduction would cover the page.
  Object.assign(CoreConstants.CONFIG, { enableonboarding: false, multisitesdisplay: 'url' });
});
afterEach(() => {
  Object.assign(CoreConstants.CONFIG, config);
});

describe('an address', () => {
  beforeEach(() => CoreNavigator.navigate('/login/site'));

  it('leads on to logging in there, or to a demo site at once', async () => {
    await fill('url', demoSite.url);
    await press('Connect');
    await expectPath('/login/credentials');
    expect(demoSite.received.map(({ name }) => name)).toEqual(['tool_mobile_get_public_config']);
    // the address is needed if the page is reloaded
    expect(Router.parseUrl(Router.url).queryParams['siteUrl']).toBe(demoSite.url);

    await CoreNavigator.back();
    // The validator and connect look the name up among the demo sites when it is entered, so the
    // entry can be added while the page exists. `Student` finds the key `student`.
    CoreConstants.CONFIG.demo_sites = { student: { url: demoSite.url, username: 'student', password: 'quince' } };
    await fill('url', 'Student');
    await submit();
    await expectPath('/main');
    expect(CoreSites.getCurrentSite()?.getInfo()?.username).toBe('student');
  });

  // Both rows run offline. The empty address still gets its own message, as connect looks for
  // missing text before it looks at the network.
  it.each([
    ['', 'core.login.siteurlrequired'],
    ['school.example', 'core.networkerrormsg'],
  ])('"%s" is not tried in vain', async (address, error) => {
    const showErrorModal = watchErrors();
    playConnection('none');
    await fill('url', address);
    await submit();
    expect(showErrorModal).toHaveBeenCalledExactlyOnceWith(error, true);
  });

  // A row has the switches for the demo site, words of the message and the second button. That
  // button offers the site's support if the error brings a support configuration that allows
  // contact, and the app's help if it brings none.
  it.each<[string, Partial<DemoSite>, string, string]>([
    ['of a site in maintenance', { maintenance: '<b>Back at noon</b>' }, 'Back at noon', 'Need help?'],
    ['of a site without the app', { mobileService: false }, 'mobile access is switched off', 'Contact support'],
    ['of an old site', { missingFunctions: new Set(['tool_mobile_get_public_config']) }, 'too old', 'Need help?'],
    [
      'of something else',
      { rubbish: '<h1>Shop</h1><img src="x" onerror="alert(1)">' },
      'check the address',
      'Need help?',
    ],
  ])('%s gets its own words, and somebody to ask', async (_, switches, words, help) => {
    // the name can be resolved without asking a server
    Object.assign(demoSite, { url: 'https://demo.localhost', ...switches });
    await fill('url', demoSite.url);
    await submit();
    const alert = await vi.waitUntil(() => document.querySelector('ion-alert'), PATIENCE);
    await eventually(() => expect(alert.textContent).toContain(words));
    expect([...alert.querySelectorAll('button')].map(({ textContent }) => textContent.trim())).toEqual([
      'Try again',
      help,
    ]);
    // Error details are put into the alert with innerHTML, and the last row answers with markup
    // that has an event handler, so the finished alert is searched for that attribute.
    expect(alert.querySelector('[onerror]')).toBeNull();
    await alert.dismiss();
  });
});

it('connects newcomers to the site that the link in the store named', async () => {
  CoreConstants.CONFIG.enableonboarding = true;
  // The address is encoded as in an installation link, where `://` becomes `%3A%2F%2F`, because
  // the page decodes it. The page uses it only while there are no accounts.
  vi.spyOn(TestBed.inject(CoreReferrerService), 'consumeInstallReferrerUrl').mockResolvedValue(
    encodeURIComponent(demoSite.url),
  );
  await CoreNavigator.navigate('/login/site');
  await expectPath('/login/credentials');
  // Connecting through the link replaces the introduction: welcome stores 1 and returns before
  // initOnboarding, which would open the modal.
  expect([await CoreConfig.get(ONBOARDING_DONE), document.querySelector('ion-modal')]).toEqual([1, null]);
});

describe('sites that the build knows', () => {
  const site = (name: string): CoreFixedSite => ({ name, url: `https://${name}.example` });

  // Four and five lie on either side of the limit for the search bar. The sites have no imageurl,
  // so initSiteSelector switches displayimage off and no row has a picture.
  it.each([
    [4, false],
    [5, true],
  ])('%i of them: a search bar is %s', async (count, hasSearchBar) => {
    CoreConstants.CONFIG.sites = ['north', 'south', 'east', 'west', 'centre'].slice(0, count).map(site);
    await CoreNavigator.navigate('/login/site');
    await eventually(() => expect(currentPage().querySelectorAll('ion-item')).toHaveLength(count));
    expect([!!currentPage().querySelector('ion-searchbar'), !!currentPage().querySelector('ion-thumbnail')]).toEqual([
      hasSearchBar,
      false,
    ]);
  });

  it('say where they are', () => {
    const lines = (members: object) => {
      const settings = new CoreLoginSiteFinderSettings();
      const [{ title, location, noProtocolUrl }] = extendCoreLoginSiteInfo([{ ...site('n'), ...members }], settings);
      return [title, location, noProtocolUrl];
    };
    expect(lines({ alias: 'A', city: 'C', countrycode: 'ES' })).toEqual(['n (A)', 'C - Spain', 'n.example']);
    // Where one of two parts is empty, the other stands alone, without brackets or a dash.
    expect(lines({ city: 'C' })).toEqual(['n', 'C', 'n.example']);
  });
});

describe('a QR code', () => {
  // The spies come before the navigation, as the page decides in ngOnInit whether to offer
  // scanning.
  const scan = async (text: string) => {
    const utils = TestBed.inject(CoreUtilsProvider);
    vi.spyOn(utils, 'canScanQR').mockReturnValue(true);
    vi.spyOn(utils, 'scanQR').mockResolvedValue(text);
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showPrompt').mockResolvedValue(false);
    await CoreNavigator.navigate('/login/site');
    await press('Connect with a QR code');
  };

  it('logs in at the site that it names, also below a path', async () => {
    const { token, privatetoken: privateToken } = demoSite.accounts.createTokens('teacher');
    // The exchange of the key is replaced, but it hands out tokens of the demo site, with which
    // the rest of the login can run.
    const getUserTokenByQr = vi
      .spyOn(TestBed.inject(CoreSitesProvider), 'getUserTokenByQr')
      .mockResolvedValue({ siteUrl: demoSite.url, token, privateToken });
    await scan('didavivirevad://https://school.example/lms/?qrlogin=key&userid=4');
    await expectPath('/main');
    // The parameters are cut off before the slash: `/lms/?qrlogin=key&userid=4` becomes `/lms/`
    // and then `/lms`. The user id stays text.
    expect(getUserTokenByQr).toHaveBeenCalledWith('https://school.example/lms', 'key', '4');
    expect(CoreNavigator.getRouteParam('urlToOpen')).toBe('https://school.example/lms');
  });

  it("is of no use at sites that the app isn't for", async () => {
    CoreConstants.CONFIG.sites = [
      { name: 'a', url: 'https://a.example' },
      { name: 'b', url: 'https://b.example' },
    ];
    const showErrorModal = watchErrors();
    await scan(`didavivirevad://${demoSite.url}?qrlogin=key&userid=4`);
    const message = 'This app can’t be used with that site.';
    await eventually(() => expect(showErrorModal).toHaveBeenCalledWith(expect.objectContaining({ message })));
    expect(demoSite.received).toEqual([]);
  });

  it('may also hold a link', async () => {
    // Without its scheme, this text starts with `link=`, which URL can't parse, so logInWithCode
    // hands the whole code to openCustomURL.
    await scan(`didavivirevad://link=${demoSite.url}`);
    await expectPath('/login/credentials');
  });

  it('asks only once before it uses a token', async () => {
    const dialogs = TestBed.inject(CoreDomUtilsProvider);
    const showAlert = vi.spyOn(dialogs, 'showAlertWithOptions');
    const treatError = vi.spyOn(TestBed.inject(CoreCustomURLSchemesProvider), 'treatHandleCustomURLError');
    // The clock jumps ahead by 5000 ms while the question is open. Even after such a wait,
    // cancelling must not lead to a second question.
    const showConfirm = vi.spyOn(dialogs, 'showConfirm').mockImplementation(async () => {
      vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 5000); // the time to read the question
      throw new CoreCanceledError();
    });
    await scan(`didavivirevad://${demoSite.url}?token=a`);
    await eventually(() => expect(treatError).toHaveBeenCalledOnce());
    expect([showConfirm.mock.calls.length, showAlert.mock.calls]).toEqual([1, []]);
  });
});
