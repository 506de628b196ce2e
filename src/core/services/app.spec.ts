/*
 * Checks that a redirect is handed out once across page reloads, which store address fits a
 * device, and how callers wait for the app to resume or for a browser login to end. A reload is
 * played with a second `CoreAppProvider`, whose memory starts empty while `sessionStorage` is
 * shared with the `CoreApp` singleton. The order of the redirect steps matters, as what one leaves
 * in the storage is found by the next restart.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { APP_LIFE } from '@/device';
import { type DeviceProfile, playDevice } from '@/device/profile';
import { CoreApp, CoreAppProvider } from './app';

const REDIRECT = {
  redirectPath: 'course/7',
  redirectOptions: { params: { course: { id: 7 } } },
  urlToOpen: 'https://s.example/x',
};

/** Creates the service again, as a reload of the page does. */
function restart(): CoreAppProvider {
  // `TestBed.inject` would give back the existing instance, along with the redirect in its memory.
  const app = TestBed.runInInjectionContext(() => new CoreAppProvider());
  app.consumeStorageRedirect();

  return app;
}

it('uses a redirect once, before or after a reload', () => {
  CoreApp.storeRedirect('site1', REDIRECT);
  expect(restart().consumeMemoryRedirect()).toEqual({ siteId: 'site1', ...REDIRECT });
  expect(restart().consumeMemoryRedirect()).toBeUndefined();

  CoreApp.storeRedirect(CoreConstants.NO_SITE_ID, REDIRECT);
  expect(CoreApp.consumeMemoryRedirect()).toMatchObject(REDIRECT);
  expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();
  // Using the redirect from memory must also remove the stored copy, or this restart would bring
  // it back.
  expect(restart().consumeMemoryRedirect()).toBeUndefined();
});

it('keeps a redirect for the reload that is about to come', () => {
  CoreApp.storeRedirect('site1', REDIRECT, true);
  // a guard that runs before the reload must not use the redirect
  expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();
  // The early call found nothing in memory and returned before it touched the storage, so the
  // entry is still there.
  expect(restart().consumeMemoryRedirect()).toMatchObject(REDIRECT);
});

// iOS without an `ios` id falls back to `mobile`, while a browser skips `mobile` and takes
// `default`.
it.each<[DeviceProfile, object, string | undefined]>([
  [
    'android',
    { android: 'com.app', ios: 'id1', mobile: 'm', default: 'd' },
    'https://play.google.com/store/apps/details?id=com.app',
  ],
  ['ios', { android: 'com.app', ios: 'id1', mobile: 'm', default: 'd' }, 'https://apps.apple.com/app/id1'],
  ['ios', { android: 'com.app', mobile: 'm', default: 'd' }, 'm'],
  ['browser', { android: 'com.app', ios: 'id1', mobile: 'm', default: 'd' }, 'd'],
  ['android', { default: 'd' }, 'd'],
  ['android', {}, undefined],
])('finds the app store of %s with %o', (device, stores, expected) => {
  playDevice(device);
  expect(CoreApp.getAppStoreUrl(stores)).toBe(expected);
});

it('waits for the app to come back, but not for ever', async () => {
  const resume = new Subject<void>();
  const done = vi.fn();
  TestBed.overrideProvider(APP_LIFE, { useValue: { resume } });
  vi.useFakeTimers();
  try {
    void CoreApp.waitForResume(500).then(() => done('time'));
    await vi.advanceTimersByTimeAsync(499);
    expect(done).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    // A `Subject` doesn't replay, so the wait must begin before `resume.next()`.
    void CoreApp.waitForResume(500).then(() => done('resume'));
    resume.next();
    // Runs the pending promise callbacks without moving the clock, so this end can't come from the
    // 500 ms timer.
    await vi.advanceTimersByTimeAsync(0);
    expect(done.mock.calls).toEqual([['time'], ['resume']]);
  } finally {
    vi.useRealTimers();
  }
});

it('lets others wait for the end of a login in the browser', async () => {
  await CoreApp.waitForSSOAuthentication(); // no login is running, so this ends at once
  CoreApp.startSSOAuthentication();
  const heard: string[] = [];
  const waiting = CoreApp.waitForSSOAuthentication().then(() => heard.push('done'));
  await Promise.resolve();
  expect([CoreApp.isSSOAuthenticationOngoing(), heard.length]).toEqual([true, 0]);
  // Waiters already hold the promise, so they still end although the field is cleared.
  CoreApp.finishSSOAuthentication();
  await waiting;
  expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
});
