/*
 * Checks how the app reacts to addresses that load in the in-app browser, and to its closing.
 * Services are replaced by stubs that note their calls in one list, while events play the part of
 * the browser. The tests compare the whole list, so the order of the calls and any unexpected call
 * count as well.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreLoginHelper, CoreLoginHelperProvider } from '@/core/features/login/services/login-helper';
import { CoreCustomURLSchemesProvider } from '@/core/services/custom-url-schemes';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { playDevice } from '@/device/profile';
import { prepareInAppBrowser } from './prepare-inapp-browser';

const SCHEME = `${CoreConstants.CONFIG.customurlscheme}://`;
const PAGE = 'https://demo.example/a?b=c';

/** What happened, in order. */
let happened: unknown[][];

beforeEach(() => {
  happened = [];
  // This override has to come before the first inject below, which creates the injector and fixes
  // its providers.
  const showErrorModal = (error: unknown): void => void happened.push(['showErrorModal', error]);
  TestBed.overrideProvider(CoreDomUtilsProvider, { useValue: { showErrorModal } });
  const watch = (target: object, ...methods: string[]): void =>
    methods.forEach((method) => {
      // The real methods don't run. The stubs return a promise because callers may wait for it or
      // handle its errors.
      vi.spyOn(target as Record<string, () => unknown>, method).mockImplementation((...args) => {
        happened.push([method, ...args]);
        return Promise.resolve();
      });
    });
  watch(TestBed.inject(CoreCustomURLSchemesProvider), 'handleCustomURL');
  watch(TestBed.inject(CoreUtilsProvider), 'closeInAppBrowser', 'openInApp', 'openInBrowser');
  watch(TestBed.inject(CoreLoginHelperProvider), 'checkLogout');
  prepareInAppBrowser();
});

const load = (...urls: string[]): void => urls.forEach((url) => CoreEvents.trigger(CoreEvents.IAB_LOAD_START, { url }));

it.each([`${SCHEME}token=abc`, `https://${SCHEME}token=abc`])('goes back to the app with %s', (url) => {
  load(PAGE, url);
  expect(happened).toEqual([['handleCustomURL', `${SCHEME}token=abc`], ['closeInAppBrowser']]);
});

it('says so when a log-in comes back for another app', () => {
  load('otherapp://token=abc');
  expect(happened).toEqual([
    ['closeInAppBrowser'],
    ['showErrorModal', expect.objectContaining({ message: 'This address is meant for another app: otherapp' })],
  ]);
});

it('opens what is for another app outside, and shows the page again that led there', () => {
  const openOutside = ['openInBrowser', 'market://details?id=1', { showBrowserWarning: false, forOtherApp: true }];
  load(PAGE, 'market://details?id=1');
  // Taking the calls out with splice empties the list, so the second half of the test starts from
  // nothing.
  expect(happened.splice(0)).toEqual([openOutside, ['openInApp', PAGE]]);

  // Closing the browser makes the app forget PAGE. The same address then has no page to return to,
  // and the browser is closed instead.
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  load('market://details?id=1');
  expect(happened).toEqual([openOutside, ['closeInAppBrowser']]);
});

it('leaves other apps to the system on iOS', () => {
  // Addresses for other apps are only handled on Android, unless they carry a login token.
  playDevice('ios');
  load(PAGE, 'market://details?id=1');
  expect(happened).toEqual([]);
});

it('ends the wait for a browser that is closed', () => {
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  expect(happened).toEqual([]);
  // The promise isn't awaited, as the event that ends the wait only comes on the next line.
  void CoreLoginHelper.waitForBrowser();
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  expect(happened).toEqual([['checkLogout']]);
  expect(CoreLoginHelper.isWaitingForBrowser()).toBe(false);
});
