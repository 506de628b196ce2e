/*
 * Clicks a link in a small template and compares what was opened, in order, with an expected list.
 * The tests share `open`, which replaces the ways out of the page with mocks that write to one
 * array. An entry names the way and the address, so one comparison covers the target, the login
 * and the order of attempts. Scrolling to an anchor isn't logged there and is checked through a
 * spy of its own.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreFilepoolProvider } from '@/core/services/filepool';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

const SITE = 'https://demo.example';
const FILE = `${SITE}/webservice/pluginfile.php/9/mod_test/content/0/notes.pdf`;
const PLAIN_FILE = FILE.replace('/webservice', '');

/** Opens a link, and checks where it leads and whether the user is logged in there. */
async function open(
  template: string,
  expected: string[],
  { loggedIn = true, capture = false, downloads = {} } = {},
): Promise<void> {
  const opened: string[] = [];
  const record =
    (name: string) =>
    async (url: string): Promise<never> =>
      void opened.push(`${name} ${url}`) as never;
  // The two login spies exist only with a site. Without one, the directive takes its early return
  // and calls `CoreUtils` directly.
  if (loggedIn) {
    const { site } = await useLoggedInSite();
    vi.spyOn(site, 'openInAppWithAutoLogin').mockImplementation(record('in app, logged in:'));
    vi.spyOn(site, 'openInBrowserWithAutoLogin').mockImplementation(record('browser, logged in:'));
  }
  Object.assign(TestBed.inject(CoreFilepoolProvider), downloads);
  const utils = TestBed.inject(CoreUtilsProvider);
  vi.spyOn(utils, 'openInApp').mockImplementation((url) => void opened.push(`in app: ${url}`) as never);
  vi.spyOn(utils, 'openInBrowser').mockImplementation(record('browser:'));
  vi.spyOn(utils, 'openFile').mockImplementation(record('file:'));
  // The answer decides whether the directive stops here (true) or goes on to `navigate` (false).
  vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'handleLink').mockImplementation(async (url) => {
    opened.push(`app? ${url}`);
    return capture;
  });

  const link = (showTemplate(template).nativeElement as HTMLElement).querySelector('a')!;
  // The directive stops the propagation of clicks that it handles, so only those it leaves alone
  // get up to the window. Preventing the default keeps the test page from being navigated away.
  const stop = (event: Event): void => {
    if (!event.defaultPrevented) opened.push('left to the browser');
    event.preventDefault();
  };
  window.addEventListener('click', stop);
  onTestFinished(() => window.removeEventListener('click', stop));
  link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  // The directive opens most addresses after an await, so the list is polled until it matches.
  await vi.waitFor(() => expect(opened).toEqual(expected));
}

// A row holds a template and the log that it must produce. The address with a token loses
// `/webservice` and `token=abc` but keeps `forcedownload=1`. With `capture`, the app is asked
// about the decoded `é`, while the browser still gets `%C3%A9`, as only the argument of
// `handleLink` is decoded.
it.each([
  ['<a core-link href="javascript:void(0)">x</a>', []],
  ["<a core-link [href]=\"'java' + 'script:alert(1)//didavivirevad://'\">x</a>", []],
  ['<a core-link href="data:text/html,x">x</a>', []],
  ['<a core-link>x</a>', ['left to the browser']],
  ['<a core-link href="https://school.example/%C3%A9">x</a>', ['browser, logged in: https://school.example/%C3%A9']],
  ['<a core-link href="/course/view.php?id=2">x</a>', [`browser, logged in: ${SITE}/course/view.php?id=2`]],
  ['<a core-link href="https://school.example" autoLogin="no">x</a>', ['browser: https://school.example']],
  [
    '<a core-link href="https://school.example" data-open-in="app">x</a>',
    ['in app, logged in: https://school.example'],
  ],
  [
    '<a core-link href="https://school.example" data-open-in="app" [inApp]="false">x</a>',
    ['browser, logged in: https://school.example'],
  ],
  [
    `<a core-link href="${FILE}?token=abc&forcedownload=1">x</a>`,
    [`browser, logged in: ${PLAIN_FILE}?forcedownload=1`],
  ],
  [
    `<a core-link href="${location.origin}/_local/notes.pdf#page=3">x</a>`,
    [`file: ${location.origin}/_local/notes.pdf`],
  ],
  [
    '<a core-link capture="true" href="https://school.example/%C3%A9">x</a>',
    ['app? https://school.example/é', 'browser, logged in: https://school.example/%C3%A9'],
  ],
])('%s', async (template, opened) => {
  await open(template, opened);
});

it('what the app opens itself goes nowhere else', async () => {
  await open('<a core-link capture="true" href="/course/view.php?id=2">x</a>', ['app? /course/view.php?id=2'], {
    capture: true,
  });
});

it('nobody is logged in when nobody has logged in', async () => {
  await open(`<a core-link href="${SITE}/help">x</a>`, [`browser: ${SITE}/help`], { loggedIn: false });
});

// The input wins over the forced setting, and that wins over the attribute: "browser" beats
// `data-open-in="app"`, but `[inApp]="true"` beats "browser".
it.each<['app' | 'browser', string, string]>([
  ['app', '', 'in app'],
  ['browser', 'data-open-in="app"', 'browser'],
  ['browser', '[inApp]="true"', 'in app'],
])('the app can be built to open all links in the %s (%s)', async (forced, attribute, where) => {
  CoreConstants.CONFIG.forceOpenLinksIn = forced;
  // The configuration is a shared object, so the setting has to go even when the expectation
  // fails.
  onTestFinished(() => {
    delete CoreConstants.CONFIG.forceOpenLinksIn;
  });
  await open(`<a core-link href="https://school.example" ${attribute}>x</a>`, [
    `${where}, logged in: https://school.example`,
  ]);
});

// An id selector can't start with a digit, and a bare dot would begin a class, so both are
// escaped. A lone `#` leaves an empty anchor, for which nothing scrolls.
it.each([
  ['#1', ['#\\31 , [name="\\31 "]']],
  ['#a.b', ['#a\\.b, [name="a\\.b"]']],
  ['#', []],
])('%s leads to a place on the page', async (href, selectors) => {
  const scroll = vi.spyOn(CoreDom, 'scrollToElement').mockResolvedValue(true);
  await open(`<ion-content><a core-link href="${href}">x</a></ion-content>`, []);
  expect(scroll.mock.calls.map(([, selector]) => selector)).toEqual(selectors);
});

it('waits for a file that is being downloaded, and opens it', async () => {
  const local = `${location.origin}/_local/notes.pdf`;
  // `downloadUrl` answers with a local address, which goes to `openFile`. The site's browser
  // methods are then not reached.
  const downloads = { isFileDownloadingByUrl: async () => true, downloadUrl: async () => local };
  await open(`<a core-link href="${FILE}">x</a>`, [`file: ${local}`], { downloads });
});
