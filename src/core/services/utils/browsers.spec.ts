/*
 * Checks what leaves the app: which addresses are opened, what the user is asked before, whose
 * session a page may find, and that keys stay out of messages, logs and the clipboard. The device
 * is replaced by mocks, whose recorded calls are compared with the expected ones. The mocks are
 * shared by the tests, and the events of the in-app window are played through subjects.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { rememberSecret } from '@/core/services/url-utils/secrets';
import { CoreUtils, CoreUtilsOpenFileAction } from '@/core/services/utils';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import {
  CLIPBOARD,
  FILE_OPENER,
  IN_APP_BROWSER,
  type InAppBrowserEvents,
  type InAppBrowserOptions,
  SYSTEM_BROWSER,
} from '@/device';
import { playDevice } from '@/device/profile';

/**
 * One subject for each event of the window. A test calls `next` on it to play what happens there.
 */
const events: Record<keyof InAppBrowserEvents, Subject<unknown>> = {
  loadstart: new Subject(),
  loadstop: new Subject(),
  message: new Subject(),
  exit: new Subject(),
};
/**
 * Closing emits 'exit' at once, as `CoreUtils` forgets its window on that event and not on the
 * call of `close`.
 */
const page = {
  on: (name: keyof InAppBrowserEvents) => events[name],
  close: () => events.exit.next({ url: 'https://b.example' }),
};
const inAppBrowser = { open: vi.fn() };
const systemBrowser = { open: vi.fn() };
const fileOpener = { open: vi.fn(), openWith: vi.fn() };
const clipboard = { copy: vi.fn() };

// The providers must be replaced before a test injects anything, because `TestBed` refuses
// overrides after that.
beforeEach(() => {
  inAppBrowser.open.mockReturnValue(page);
  TestBed.overrideProvider(IN_APP_BROWSER, { useValue: inAppBrowser });
  TestBed.overrideProvider(SYSTEM_BROWSER, { useValue: systemBrowser });
  TestBed.overrideProvider(FILE_OPENER, { useValue: fileOpener });
  TestBed.overrideProvider(CLIPBOARD, { useValue: clipboard });
});

// the mocks must not stay, as the next test file begins with a request
afterEach(() => vi.restoreAllMocks());

it('asks before the app is left, unless the user has just said so', async () => {
  // The user declines the first question and agrees to the later ones.
  const confirm = vi.fn().mockRejectedValueOnce(new Error('canceled')).mockResolvedValue(undefined);
  Object.assign(TestBed.inject(CoreDomUtilsProvider), { showConfirm: confirm });

  await CoreUtils.openInBrowser('https://a.example/?key=1', { originalUrl: 'https://a.example/' });
  // The question ends with `originalUrl`, so the key in the opened address isn't shown.
  expect(confirm.mock.lastCall?.[0]).toMatch(/https:\/\/a\.example\/$/);
  expect(systemBrowser.open).not.toHaveBeenCalled();

  await CoreUtils.openInBrowser('https://a.example');
  await CoreUtils.openInBrowser('https://b.example', { showBrowserWarning: false });
  await CoreUtils.openInBrowser('mailto:a@b.example');
  const opened = systemBrowser.open.mock.calls.flat();
  // Of the four calls, two ask: the declined one and the one for a.example without options. The
  // third has the warning turned off, and a mail address is no page.
  expect([opened, confirm.mock.calls.length]).toEqual([
    ['https://a.example', 'https://b.example', 'mailto:a@b.example'],
    2,
  ]);
});

it('gives a page no session of an earlier user', async () => {
  inAppBrowser.open.mockReturnValue({ on: () => NEVER });
  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const findSite = vi.spyOn(CoreCurrentSite, 'get');
  // This site claims every address as its own, so that just the id tells the users apart.
  const logIn = (id: string): void =>
    void findSite.mockReturnValue({ getId: () => id, containsUrl: () => true } as Partial<CoreSite> as CoreSite);
  // Opens a page and answers the two options by which the window keeps sessions apart.
  const open = (): unknown[] => {
    CoreUtils.openInApp('https://a.example/my');
    const { clearsessioncache, onlyOutside } = inAppBrowser.open.mock.lastCall![2] as InAppBrowserOptions;
    return [clearsessioncache, onlyOutside];
  };
  // Without a login, the page gets a separate session, which isn't recorded as anybody's.
  findSite.mockReturnValue(undefined);
  expect(open()).toEqual(['yes', false]);
  // The first user gets the shared session, and `openInApp` records it as his.
  logIn('first');
  expect(open()).toEqual(['no', false]);
  // The shared session may now be that of the first user, so the second one gets a separate one.
  logIn('second');
  expect(open()).toEqual(['yes', false]);

  // the browser of the system has one session for everybody, so the user is told
  await CoreUtils.openInBrowser('https://a.example/my', { showBrowserWarning: false });
  // The warning about leaving is off, so this question comes from the check of the session alone.
  expect(confirm.mock.calls.flat()[0]).toContain('Somebody else may still be logged in to a.example');
  await CoreUtils.openInBrowser('https://a.example/my', { showBrowserWarning: false });
  // After the user has agreed, the session in the browser counts as his, so the second call asks
  // nothing.
  expect(confirm).toHaveBeenCalledTimes(1);

  // as in browsers without separate sessions
  const separate = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'credentialless')!;
  delete (HTMLIFrameElement.prototype as { credentialless?: boolean }).credentialless;
  // `restoreAllMocks` doesn't bring a deleted property back, so this does, even if the test fails.
  onTestFinished(() => void Object.defineProperty(HTMLIFrameElement.prototype, 'credentialless', separate));
  logIn('third');
  // The session may be somebody else's and can't be separated, so the page may only open outside.
  expect(open()).toEqual(['no', true]);
});

it('tells what happens in the browser over the app', () => {
  const happened: unknown[] = [];
  CoreEvents.on(CoreEvents.IAB_LOAD_STOP, (event) => happened.push(event));
  CoreEvents.on(CoreEvents.IAB_MESSAGE, (event) => happened.push(event));
  CoreEvents.on(CoreEvents.IAB_EXIT, (event) => happened.push(event));

  // Both calls get the same `page`, so the events are subscribed to once. A second subscription
  // would report each of them twice.
  CoreUtils.openInApp('https://a.example');
  CoreUtils.openInApp('https://b.example'); // this opens in the same window
  events.loadstop.next({ url: 'https://b.example' });
  events.message.next({ data: { passwordChanged: true } });
  expect(CoreUtils.isInAppBrowserOpen()).toBe(true);
  CoreUtils.closeInAppBrowser();
  const last = { url: 'https://b.example' };
  // Load and exit are passed on whole, but of a message only its `data`.
  expect(happened).toEqual([last, { passwordChanged: true }, last]);
  expect(CoreUtils.getInAppBrowserInstance()).toBeUndefined();
});

it('opens files in a viewer or lets the user choose', async () => {
  // This choice counts on iOS alone, so the same options lead to `open` first and to `openWith`
  // after `playDevice`.
  const options = { iOSOpenFileAction: CoreUtilsOpenFileAction.OPEN_WITH };
  const file = 'https://localhost/_local/a.pdf';
  await CoreUtils.openFile(file, options);
  playDevice('ios');
  await CoreUtils.openFile(file, options);
  expect([fileOpener.open.mock.calls, fileOpener.openWith.mock.calls]).toEqual([
    [[file, 'application/pdf', undefined]],
    [[file, 'application/pdf']],
  ]);

  fileOpener.open.mockRejectedValueOnce(new Error('no viewer'));
  vi.spyOn(console, 'error').mockReturnValue();
  // Without options, iOS uses `open` as well and meets its rejection. The user gets a message of
  // the app instead of 'no viewer'.
  await expect(CoreUtils.openFile(file)).rejects.toThrow('No app on this device');
  // A name without an extension is rejected before any viewer is tried.
  await expect(CoreUtils.openFile('https://localhost/_local/a')).rejects.toThrow('extension');
});

it('shows, copies and logs no secrets of the user, and leaves files of unknown type to the viewer', async () => {
  // The server can't tell the type, and the ending sb9 doesn't either, so the viewer gets
  // undefined.
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const file = 'https://s.example/tokenpluginfile.php/s3cret/20/a/plan.sb9';
  await CoreUtils.openInBrowser(file);
  await CoreUtils.openOnlineFile(file);
  // The key stays in the opened address, as there is no login address to replace it and the file
  // wouldn't open without it.
  expect([systemBrowser.open.mock.lastCall, fileOpener.open.mock.lastCall]).toEqual([
    [file],
    [file, undefined, undefined],
  ]);

  fileOpener.open.mockRejectedValueOnce(new Error('no viewer'));
  await expect(CoreUtils.openOnlineFile(file)).rejects.toThrow('No app on this device');
  const told = JSON.stringify([confirm.mock.calls, log.mock.calls]);
  // The name of the file must be found too, as a text without any address would also have no key
  // in it.
  expect([told.includes('plan.sb9'), told.includes('s3cret')]).toEqual([true, false]);

  // `withoutSecrets` takes out just what was remembered, so the key has to be registered before
  // the copy.
  rememberSecret('s3cret');
  await CoreUtils.copyToClipboard(`See ${file}`);
  expect(clipboard.copy).toHaveBeenCalledExactlyOnceWith('See https://s.example/pluginfile.php/20/a/plan.sb9');
});

// The line break is there because URL parsers drop it, which makes the second address the same as
// the first. The last one belongs to another app and would need `forOtherApp`.
it.each(['javascript:alert(1)', 'java\nscript:alert(1)', 'data:text/html,x', 'market://details?id=1'])(
  'does not open %s',
  async (url) => {
    // Calls from earlier tests are still recorded in the shared mock.
    systemBrowser.open.mockClear();
    await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
    expect(systemBrowser.open).not.toHaveBeenCalled();
    // `openInBrowser` returns quietly, but `openInApp` has to answer a window and therefore
    // throws.
    expect(() => CoreUtils.openInApp(url)).toThrow();
  },
);
