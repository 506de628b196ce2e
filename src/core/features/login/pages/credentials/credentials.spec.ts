/*
 * Drives the login page as a user would, through routes, fields and buttons, against a demo site
 * that is set up before each test. What the site answers is changed through its fields, such as
 * maintenance or publicConfig, before the page opens, since the page checks the site while it
 * starts. The outcome is read from the page's text, the current path, events and spied error
 * dialogs. As the page works asynchronously, the tests wait for a visible sign of progress before
 * they check anything that depends on it.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { CoreLoginHelperProvider } from '../../services/login-helper';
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

let demoSite: DemoSite;
/**
 * A shallow copy of the configuration as it was when the tests were loaded.
 */
const config = { ...CoreConstants.CONFIG };

beforeEach(async () => {
  demoSite = await useLoginPages();
});
afterEach(() => {
  // Object.assign() overwrites keys but removes none, so skipssoconfirmation is set to undefined
  // explicitly. If the copy has a value for it, that value wins, as it is spread afterwards.
  Object.assign(CoreConstants.CONFIG, { skipssoconfirmation: undefined, ...config });
});

/**
 * The given parameters are spread last, so a test can also replace siteUrl.
 */
const open = (params: Record<string, unknown> = {}) =>
  CoreNavigator.navigate('/login/credentials', { params: { siteUrl: demoSite.url, ...params } });
const text = (): string => currentPage().textContent;

async function logIn(username: string, password: string): Promise<void> {
  await fill('username', username);
  await fill('password', password);
  await submit();
}

it('logs in, with three answers of the site one after another at most, and tells whose looks count', async () => {
  const checked = vi.fn();
  const unchecked = vi.fn();
  const submitted = vi.fn();
  CoreEvents.on(CoreEvents.LOGIN_SITE_CHECKED, checked);
  CoreEvents.on(CoreEvents.LOGIN_SITE_UNCHECKED, unchecked);
  CoreEvents.on(CoreEvents.FORM_ACTION, submitted);

  await open({ siteCheck: await CoreSites.checkSite(demoSite.url, 'http://'), urlToOpen: 'u' });
  // the page uses the result of the first check, and doesn't ask the site again
  expect(demoSite.received).toHaveLength(1);
  await logIn('student', 'quince');
  await expectPath('/main');
  // The parameter of the login route has to travel through the login to the main page.
  expect(CoreNavigator.getRouteParam('urlToOpen')).toBe('u');

  const siteId = CoreSites.getCurrentSiteId();
  expect(checked).toHaveBeenCalledOnce();
  const submission = expect.objectContaining({ action: 'submit', online: true }) as unknown;
  await eventually(() => expect(submitted).toHaveBeenCalledExactlyOnceWith(submission));
  await CoreNavigator.navigate('/settings', { reset: true });
  await eventually(() =>
    expect(unchecked).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ loginSuccessful: true, siteId })),
  );
});

it('gives no site the password of the next one that a link leads to', async () => {
  await open();
  await fill('password', 'quince');
  // The made-up check borrows the demo site's configuration and changes the name. With a finished
  // check in the route, the page shows the second site without a request to its address.
  const siteCheck = {
    code: 1,
    siteUrl: 'https://other.example',
    config: { ...(await CoreSites.checkSite(demoSite.url).then((check) => check.config)), sitename: 'Other' },
  };
  await CoreNavigator.navigateToLoginCredentials({ siteUrl: siteCheck.siteUrl, siteCheck });
  // The new name shows that the second site has taken over; before that, the field below could
  // still belong to the first one.
  await eventually(() => expect(text()).toContain('Other'));
  expect(currentPage().querySelector<HTMLInputElement>('input[name="password"]')!.value).toBe('');
});

// The rows follow the order in which the page looks for obstacles: user name, password,
// connection. All of them are offline, so the first two also prove that an empty field is reported
// before the missing connection.
it.each<[string, string, string, 'wifi' | 'none']>([
  ['', '', 'core.login.usernamerequired', 'none'],
  ['student', '', 'core.login.passwordrequired', 'none'],
  ['student', 'quince', 'core.networkerrormsg', 'none'],
])('asks nobody for "%s" with "%s"', async (username, password, error, connection) => {
  const showErrorModal = watchErrors();
  await open();
  // The page's own check of the site needs the connection, so it is cut only after that request
  // has arrived.
  await vi.waitUntil(() => demoSite.received.length, PATIENCE);
  playConnection(connection);
  await logIn(username, password);
  expect(showErrorModal).toHaveBeenCalledExactlyOnceWith(error, true);
});

it('offers help from the third wrong password on', async () => {
  // The helper does nothing here; its number of calls tells when a refusal has been handled.
  const treatUserTokenError = vi
    .spyOn(TestBed.inject(CoreLoginHelperProvider), 'treatUserTokenError')
    .mockReturnValue();
  const tryToLogIn = async (username: string, password: string) => {
    // Counted before the attempt, so that the wait ends with this refusal and not with an earlier
    // one.
    const attempts = treatUserTokenError.mock.calls.length;
    await logIn(username, password);
    await vi.waitUntil(() => treatUserTokenError.mock.calls.length > attempts, PATIENCE);
  };
  await open();
  // These are three refusals but only two wrong passwords, as the unconfirmed account is refused
  // for another reason. Help is therefore still missing after them and appears with the fourth
  // attempt, the third wrong password.
  for (const username of ['student', 'teacher', 'unconfirmed'])
    await tryToLogIn(username, username === 'unconfirmed' ? 'quince' : 'wrong');
  expect(text()).not.toContain('Having trouble');
  await tryToLogIn('student', 'wrong');
  await eventually(() => expect(text()).toContain('Having trouble'));
});

describe('a site', () => {
  it("that can't be used says why, and can be tried again", async () => {
    const showErrorModal = watchErrors();
    demoSite.maintenance = 'Back at noon.<img src="x" onerror="alert(1)">';
    await open();
    await eventually(() => expect(text()).toContain('Back at noon.'));
    // One dialog, no login form, and no element that has kept the handler from the site's message.
    expect([showErrorModal.mock.calls.length, currentPage().querySelector('form, [onerror]')]).toEqual([1, null]);

    demoSite.maintenance = undefined;
    // The failed check has left no result behind, so trying again asks the site anew.
    await press('Try again');
    await eventually(() => expect(text()).toContain('Kestro Demo'));
  });

  it('can run nothing in the app by its name and instructions', async () => {
    const html = '<b>Hi</b><img src="x" onerror="alert(1)">';
    demoSite.publicConfig = { sitename: html, authinstructions: html };
    await open();
    await eventually(() => expect(text()).toContain('Hi'));
    // A search in the markup finds the handler as an attribute and also as escaped text, so the
    // tag has to be gone altogether.
    expect(currentPage().innerHTML).not.toContain('onerror');
  });

  // The columns are the end of the title, the changes to the public configuration, the words that
  // must appear and the words that must not.
  it.each<[string, Record<string, unknown>, string[], string[]]>([
    [
      'lets people sign up',
      { authinstructions: '' },
      ['you need to create an account', 'Create new account', 'Lisbon University'],
      [],
    ],
    ["doesn't", { authinstructions: '', registerauth: '' }, ['Forgotten'], ['first time']],
    [
      'has switched it off',
      {
        tool_mobile_disabledfeatures: 'CoreLoginEmailSignup,NoDelegate_ForgottenPassword,NoDelegate_IdentityProviders',
      },
      ['Log in as "student"'],
      ['Create new', 'Forgotten', 'Lisbon'],
    ],
    ['has people log in on its own page', { typeoflogin: 2 }, ['in the browser'], ['Username', 'Lisbon', 'first time']],
  ])('that %s shows what it offers', async (_, publicConfig, shown, missing) => {
    demoSite.publicConfig = publicConfig;
    await open();
    await eventually(() => shown.forEach((words) => expect(text()).toContain(words)));
    // Checked only after the expected words are there, because a page that is still loading lacks
    // these words too.
    missing.forEach((words) => expect(text()).not.toMatch(new RegExp(`\\b${words}\\b`)));
  });
});

it("leaves a page that doesn't know its site", async () => {
  const showErrorModal = watchErrors();
  // Opened first, so that going back from the login page has somewhere to lead.
  await CoreNavigator.navigate('/login/site');
  await CoreNavigator.navigate('/login/credentials');
  await expectPath('/login/site');
  expect(showErrorModal).toHaveBeenCalledOnce();
});
