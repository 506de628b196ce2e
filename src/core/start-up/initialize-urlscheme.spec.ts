/*
 * Calls window.handleOpenURL as the device would, and checks the launch event, the handling of the
 * address and the message after a failure. The first test controls the clock and replaces the
 * handler. The second leaves the handler as it is and replaces only the dialogs.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCustomURLSchemesProvider } from '@/core/services/custom-url-schemes';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { initializeURLScheme } from './initialize-urlscheme';

/**
 * Within this file, this hides the global URL class.
 */
const URL = `${CoreConstants.CONFIG.customurlscheme}://https://demo.example`;

it('takes each address that is meant for the app once, however often the device hands it over', () => {
  const launched: string[] = [];
  const now = vi.spyOn(Date, 'now');
  const handle = vi.spyOn(TestBed.inject(CoreCustomURLSchemesProvider), 'handleCustomURL').mockResolvedValue();
  CoreEvents.on(CoreEvents.APP_LAUNCHED_URL, ({ url }) => launched.push(url));
  initializeURLScheme();

  for (const [time, url] of [
    [0, URL],
    [1, 'file:///a'],
    [2, `${URL}/other`],
    [2999, URL],
    [3000, URL],
  ] as const) {
    now.mockReturnValue(time);
    window.handleOpenURL?.(url);
  }
  // At 2999 the first address is ignored, as 2999 - 0 is below 3000. At 3000 it counts again,
  // because an ignored call doesn't renew the time. "/other" is accepted at 2, since each address
  // has its own time.
  expect(launched).toEqual([URL, `${URL}/other`, URL]);
  expect(handle.mock.calls.flat()).toEqual(launched);
});

it('tells the user what went wrong', async () => {
  const showErrorModalDefault = vi.fn();
  const showModalLoading = () => Promise.resolve({ dismiss: () => Promise.resolve() });
  TestBed.overrideProvider(CoreDomUtilsProvider, { useValue: { showErrorModalDefault, showModalLoading } });
  initializeURLScheme();
  window.handleOpenURL?.(`${CoreConstants.CONFIG.customurlscheme}://token=%%%`);
  // handleOpenURL doesn't hand back a promise, so the test has to poll for the message.
  await vi.waitFor(() =>
    expect(showErrorModalDefault).toHaveBeenCalledExactlyOnceWith(
      undefined,
      Translate.instant('core.login.invalidsite'),
    ),
  );
});
