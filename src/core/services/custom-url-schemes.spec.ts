/*
 * Opens addresses with the app's scheme through `openCustomURL` and checks which page, link
 * handler or dialog they end in. The setup logs in a teacher and then a student on a demo site and
 * replaces navigation, link handling and error dialogs with functions that only record their calls
 * in the shared `led`. The provider that reads the addresses is not replaced, so parsing,
 * questions and token handling run as in the app. `led` grows over the calls of a test, so a test
 * that opens several addresses either empties it in between or expects the sum.
 */
import { TestBed } from '@angular/core/testing';
import { Md5 } from 'ts-md5';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreConstants } from '@/core/constants';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreLoginHelper, CoreLoginHelperProvider } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils, CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { logIn, useLoggedInSite } from '@/testing/demo-site';

const SCHEME = `${CoreConstants.CONFIG.customurlscheme}://`;
const OTHER = 'https://other.example';

/**
 * The two accounts are site ids, not user names; both belong to the same demo site.
 */
let demoSite: DemoSite, teacher: string, student: string;
/** The functions that were called to open something, with their arguments. */
let led: unknown[][];

beforeEach(async () => {
  const { demoSite: site, site: account } = await useLoggedInSite('teacher');
  demoSite = site;
  teacher = account.getId();
  // The student logs in last and so is the current account when a test starts. Tests that compare
  // the current site with `student` depend on this order.
  student = (await logIn(demoSite, 'student')).getId();

  led = [];
  // Each call is recorded as the method's name followed by its arguments, and `result` is answered
  // without running the real method.
  const watch = (target: object, result: unknown, ...methods: string[]): void =>
    methods.forEach((method) => {
      vi.spyOn(target as Record<string, () => unknown>, method).mockImplementation((...args) => {
        led.push([method, ...args]);
        return result;
      });
    });
  watch(
    TestBed.inject(CoreNavigatorService),
    Promise.resolve(true),
    'navigateToSiteHome',
    'navigateToLoginCredentials',
    'navigate',
  );
  // Answering true means that the link was opened; with false the provider would show an error as
  // well.
  watch(TestBed.inject(CoreContentLinksHelperProvider), Promise.resolve(true), 'handleLink', 'goToChooseSite');
  watch(TestBed.inject(CoreDomUtilsProvider), Promise.resolve(null), 'showErrorModal', 'showErrorModalDefault');
  // The checked site is OTHER whatever was asked for. `asked` keeps the argument, so that a test
  // can see which address the provider derived.
  vi.spyOn(TestBed.inject(CoreSitesProvider), 'checkSite').mockImplementation((siteUrl) =>
    Promise.resolve({ siteUrl: OTHER, asked: siteUrl, code: 1, service: 's', config: {} as never }),
  );
});

/** Opens the app with an address, as the device does. */
async function open(address: string): Promise<unknown[][]> {
  // This doesn't reject when the address fails, because `openCustomURL` turns the error into a
  // dialog, which is recorded like any other call.
  await CoreCustomURLSchemes.openCustomURL(address);
  return led;
}

const error = (key: string) => expect.objectContaining({ message: Translate.instant(key) }) as unknown;

describe('the address of a site or a page', () => {
  it.each<[address: string, ...led: unknown[]]>([
    [
      'https//demo.example?redirect=mod/forum/view.php?id=3',
      'handleLink',
      'https://demo.example/mod/forum/view.php?id=3',
      'student',
    ],
    [
      'https://teacher@demo.example/?redirect=https%3A%2F%2Fdemo.example%2Fblog%2F%3Fa%3D1%26b%3D2',
      'handleLink',
      'https://demo.example/blog/?a=1&b=2',
      'teacher',
    ],
    [
      'link=https//demo.example/mod/forum/discuss.php?d=12#p40',
      'handleLink',
      'https://demo.example/mod/forum/discuss.php?d=12',
      'student',
    ],
    [
      'link=http%3A%2F%2Fwww.demo.example%2Fblog%2F%3Fid%3D1',
      'handleLink',
      'http://www.demo.example/blog/?id=1',
      'student',
    ],
    ['link=https://teacher@demo.example/', 'navigateToSiteHome', expect.objectContaining({})],
    ['demo.example', 'navigateToSiteHome', expect.objectContaining({})],
  ])('%s', async (address, ...expected) => {
    // `toMatchObject` compares the length of arrays too, so an additional call, such as an error
    // dialog, fails the row.
    expect(await open(SCHEME + address)).toMatchObject([expected]);
  });

  it('leads to the right one of several accounts, or to their list', async () => {
    const home = (siteId: string) => [['navigateToSiteHome', { siteId }]];
    expect(await open(`${SCHEME}https://teacher@demo.example`)).toEqual(home(teacher));
    led.length = 0;
    expect(await open(`${SCHEME}demo.example`)).toEqual(home(student));
    led.length = 0;
    // With no current account to prefer, both accounts match and the user has to choose. The slash
    // after "blog" is missing below because a trailing slash is removed before the address is
    // parsed.
    CoreSites.unsetCurrentSite();
    expect(await open(`${SCHEME}https://demo.example?redirect=blog/`)).toEqual([
      ['goToChooseSite', 'https://demo.example/blog'],
    ]);
  });

  it('tells when the app cannot open the page', async () => {
    // This replaces the recorder for `handleLink`, so only the error dialog is left in the list.
    vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'handleLink').mockResolvedValue(false);
    expect(await open(`${SCHEME}link=https://demo.example/x`)).toEqual([
      ['showErrorModal', 'core.contentlinks.errornoactions', true],
    ]);
  });

  it('leads to where to log in when nobody has an account there', async () => {
    CoreContentLinksDelegate.registerHandler(Object.assign(new CoreContentLinksHandlerBase(), { pattern: /\/blog\// }));
    CoreSites.unsetCurrentSite();
    expect(await open(`${SCHEME}link=https://ann@other.example/school/blog/?id=1`)).toEqual([
      [
        'navigateToLoginCredentials',
        {
          username: 'ann',
          urlToOpen: `${OTHER}/school/blog/?id=1`,
          siteUrl: OTHER,
          siteCheck: expect.objectContaining({ asked: `${OTHER}/school` }) as unknown,
        },
      ],
    ]);
  });

  it('asks before somebody else logs in to the same site', async () => {
    const confirm = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
      .mockRejectedValue(new CoreCanceledError(''));
    // The check has to answer the demo site here. With OTHER from the setup, the current site
    // would not contain the address, and the question would be the one about another site.
    vi.spyOn(TestBed.inject(CoreSitesProvider), 'checkSite').mockResolvedValue({
      siteUrl: demoSite.url,
      code: 1,
      service: 's',
      config: {} as never,
    });
    await open(`${SCHEME}https://mei@demo.example`);
    expect(confirm).toHaveBeenCalledWith(Translate.instant('core.contentlinks.confirmurlotheruser'));
  });

  it('does not take anybody out of his site against his will', async () => {
    const confirm = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
      .mockRejectedValueOnce(new CoreCanceledError(''));
    await open(`${SCHEME}${OTHER}`);
    // this error isn't shown to the user
    expect(led).toEqual([['showErrorModalDefault', expect.any(CoreCanceledError), expect.anything()]]);
    expect(CoreSites.getCurrentSiteId()).toBe(student);

    confirm.mockResolvedValueOnce(undefined as never);
    // The redirect also makes this a different address from the first one; the same one would be
    // ignored as repeated.
    await open(`${SCHEME}${OTHER}?redirect=blog/`);
    // `leaveSite` is not among the replaced methods, so the account really is left before the
    // log-in page opens.
    expect(CoreSites.isLoggedIn()).toBe(false);
    expect(led.at(-1)).toEqual(['navigateToLoginCredentials', expect.objectContaining({ urlToOpen: `${OTHER}/blog` })]);
  });

  it('is refused when it leads elsewhere than it says, or this app is not for the site', async () => {
    expect(await open(`${SCHEME}https://demo.example?redirect=https://evil.example/x`)).toEqual([
      ['showErrorModalDefault', error('core.contentlinks.errorredirectothersite'), expect.anything()],
    ]);
    led.length = 0;
    // Replaced only now, because this check comes before the one of the redirect and would hide
    // the first error.
    vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'isSiteUrlAllowed').mockResolvedValue(false);
    expect(await open(`${SCHEME}demo.example`)).toEqual([
      ['showErrorModalDefault', error('core.errorurlschemeinvalidsite'), expect.anything()],
    ]);
  });

  it('counts once when it comes twice', async () => {
    const now = vi.spyOn(Date, 'now').mockReturnValue(1000);
    const url = `${SCHEME}demo.example`;
    // Both calls reach the check for repetition before anything is awaited, so the second already
    // finds the time stored by the first.
    await Promise.all([open(url), open(url)]);
    // 3999 - 1000 = 2999 is below the limit of 3000, so the address is ignored, and the stored
    // time stays 1000. At 4000 the difference is exactly 3000, which counts as new.
    now.mockReturnValue(3999);
    expect(await open(url)).toHaveLength(1);
    now.mockReturnValue(4000);
    expect(await open(url)).toHaveLength(2);
  });
});

describe('a token in the address of a site', () => {
  // Nobody has an account on the first site. The second has two accounts, but neither has the
  // token "T", so the question is about another account.
  it.each([
    [`${OTHER}?token=T&privateToken=P`, 'core.contentlinks.confirmurlnewsite', OTHER],
    ['https://demo.example?token=T', 'core.contentlinks.confirmurlotheraccount', 'https://demo.example'],
  ])('asks before it is used in %s, and "no" leaves all as it was', async (address, key, site) => {
    const confirm = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
      .mockRejectedValue(new CoreCanceledError(''));
    const newSite = vi.spyOn(TestBed.inject(CoreSitesProvider), 'newSite');
    // this error isn't shown to the user
    expect(await open(SCHEME + address)).toEqual([
      ['showErrorModalDefault', expect.any(CoreCanceledError), expect.anything()],
    ]);
    expect(confirm.mock.calls[0][0]).toBe(Translate.instant(key, { site }));
    // No account was added, the student is still the current one, and the two accounts of the
    // setup are the only ones stored.
    expect([newSite.mock.calls.length, CoreSites.getCurrentSiteId(), (await CoreSites.getSitesIds()).length]).toEqual([
      0,
      student,
      2,
    ]);
  });

  it('goes to that site only, also without a protocol, and stores the account there while the user sees that something goes on', async () => {
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined as never);
    const newSite = vi.spyOn(TestBed.inject(CoreSitesProvider), 'newSite').mockImplementation(async () => {
      // The first loading dialog closes for the question and a second one opens after it, so
      // exactly one must be open while the account is stored.
      expect(CoreDomUtils.activeLoadingModals).toHaveLength(1);
      return teacher;
    });
    expect(await open(`${SCHEME}other.example?token=T&privateToken=P`)).toEqual([
      ['navigateToSiteHome', { siteId: teacher }],
    ]);
    // The fourth argument is only true for a token from a log-in in the browser while no account
    // is in use.
    expect(newSite).toHaveBeenCalledExactlyOnceWith(OTHER, 'T', 'P', false, undefined);
  });

  it('of the account in use leads to the page at once', async () => {
    const { token } = CoreSites.getRequiredCurrentSite();
    // No question is answered here, as an account already has this token. The parameters that are
    // undefined don't matter to `toEqual`.
    expect(await open(`${SCHEME}demo.example?token=${token}&redirect=blog/?id=1`)).toEqual([
      ['navigateToSiteHome', { siteId: student, params: { urlToOpen: 'https://demo.example/blog/?id=1' } }],
    ]);
  });

  it('is not written to the log', async () => {
    const entries: unknown[] = [];
    const write = (...args: unknown[]): void => void entries.push(...args);
    // The provider gets its logger when it is created, so this has to be in place before the first
    // address is opened.
    vi.spyOn(CoreLogger, 'getInstance').mockReturnValue({
      debug: write,
      log: write,
      info: write,
      warn: write,
      error: write,
    });
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined as never);
    await open(`${SCHEME}demo.example?token=SECRET1&privateToken=SECRET2&redirect=blog/`);
    await open(`${SCHEME}link=https://demo.example/file.pdf?token=SECRET3`);
    expect(entries.join()).toContain('demo.example?token=…&privateToken=…&redirect=blog');
    expect(entries.join()).not.toContain('SECRET');
  });
});

describe('the return from a log-in in the browser', () => {
  /** Logs in on a page of the site, which redirects to the answered address. */
  async function logInOutside(username: string): Promise<string> {
    const page = await CoreLoginHelper.prepareForSSOLogin(demoSite.url, undefined, undefined, {
      redirectPath: 'courses/mod_quiz/7/9/player',
      urlToOpen: 'https://demo.example/blog/',
    });
    const { token, privatetoken } = demoSite.accounts.createTokens(username);
    // The passport in the page's address ties the answer to the log-in that was started; the
    // signature is the MD5 hash of the site's address followed by it.
    const signature = Md5.hashStr(demoSite.url + new URL(page).searchParams.get('passport')!);
    return `${SCHEME}token=${btoa([signature, token, privatetoken].join(':::'))}`;
  }

  it('logs in, and goes on to where the user was going', async () => {
    // With nobody logged in, the page is assumed to be for whoever returns, so `redirectPath` is
    // kept.
    await CoreSites.logout();
    const params = { redirectPath: 'courses/mod_quiz/7/9/player', urlToOpen: 'https://demo.example/blog/' };
    expect(await open(await logInOutside('teacher'))).toEqual([['navigateToSiteHome', { siteId: teacher, params }]]);
    expect(CoreSites.getCurrentSiteId()).toBe(teacher);
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
  });

  it('leaves the account in use, and its page, before the new one is opened', async () => {
    // `redirectPath` is dropped because the student was in use and the teacher returns; only the
    // address to open is passed on.
    const params = { urlToOpen: 'https://demo.example/blog/' };
    expect(await open(await logInOutside('teacher'))).toEqual([['navigateToSiteHome', { siteId: teacher, params }]]);
    expect(CoreSites.getCurrentSiteId()).toBe(student);
  });

  it('ends when the site refuses the token, and the next one counts', async () => {
    await CoreSites.logout();
    const treat = vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'treatUserTokenError').mockReturnValue();
    const url = await logInOutside('teacher');
    // The tokens expire after the address was built, so its signature is still right and it is the
    // site that refuses it.
    demoSite.accounts.expireTokens();
    expect(await open(url)).toEqual([]);
    expect(treat).toHaveBeenCalledExactlyOnceWith(demoSite.url, expect.objectContaining({ errorcode: 'tokenexpired' }));
    // This only works if the failed attempt has ended the ongoing log-in; otherwise the address
    // would be ignored as a duplicate.
    expect(await open(await logInOutside('teacher'))).toHaveLength(1);
  });

  it('says nothing about itself when it is none, and the next one counts', async () => {
    const invalid = ['showErrorModalDefault', undefined, Translate.instant('core.login.invalidsite')];
    // "%" is no Base64 character, so decoding fails and the error has no cause, only the general
    // text.
    expect(await open(`${SCHEME}token=%%%`)).toEqual([invalid]);
    // no login was started that could return this token
    expect(await open(`${SCHEME}token=${btoa('a:::b:::c')}`)).toEqual([invalid, invalid]);
    // Parsing failed before there were any data, so it has to end the log-in by itself.
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
  });

  it('is ignored while another one is being used', async () => {
    CoreApp.startSSOAuthentication();
    expect(await open(await logInOutside('teacher'))).toEqual([]);
    // The ignored address must not end the log-in that it interrupted.
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(true);
  });
});
