/*
 * Runs the dialog functions of `CoreDomUtils` against real overlay elements and checks what ends
 * up in the document. A typical test starts a call, waits until the overlay is there, presses a
 * button or measures a box, and then looks at the answer of the promise. The calls share state in
 * the provider: the map of open alerts decides whether an alert is reused, and the list of loading
 * dialogs decides what comes back when the last alert closes. Therefore the order of opening and
 * closing within a test matters.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils, CoreDomUtilsProvider, ToastDuration } from '@/core/services/dom-utils';
import { CoreFileProvider } from '@/core/services/file';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { playConnection } from '@/testing/demo-site';

// The elements are taken out directly, without `dismiss()`, so that the next test counts only
// overlays of its own.
afterEach(() =>
  document.querySelectorAll('ion-alert, ion-loading, ion-toast, ion-modal').forEach((overlay) => overlay.remove()),
);

/**
 * Answers undefined if the element or the match is missing, so a comparison fails with a readable
 * difference instead of an exception.
 */
const text = (element: Element | null, selector: string): string | undefined =>
  element?.querySelector(selector)?.textContent?.trim();
const alerts = (): HTMLIonAlertElement[] => Array.from(document.querySelectorAll('ion-alert'));

/** Taps a button of the alert on the screen. */
async function tap(label: string): Promise<void> {
  // An alert is drawn some time after the call that opens it, so the button is searched for
  // repeatedly.
  const button = await vi.waitFor(() => {
    const found = Array.from(document.querySelectorAll<HTMLElement>('ion-alert button')).find(
      ({ textContent }) => textContent?.trim() === label,
    );
    // The exception is what makes `vi.waitFor` try again. Returning undefined would count as
    // success and end the waiting.
    if (!found) throw new Error(`No button "${label}"`);
    return found;
  });
  button.click();
}

describe('alerts', () => {
  it('shows the same alert once, also for two calls in a row', async () => {
    // Both calls run before either promise settles. The second one finds the promise that the
    // first has already put in `displayedAlerts`, so both get the same element.
    const [first, second] = await Promise.all([CoreDomUtils.showAlert('A', 'b'), CoreDomUtils.showAlert('A', 'b')]);
    expect(second).toBe(first);
    expect(alerts()).toHaveLength(1);

    // Closing removes the key from the map, so the same title and message then lead to a new
    // element.
    await first.dismiss();
    expect(await CoreDomUtils.showAlert('A', 'b')).not.toBe(first);
  });

  // A loading dialog has to stay hidden whether it is already drawn or still on its way when the
  // alert opens.
  it.each(['are there', 'are about to come'])(
    'keeps loading dialogs that %s off the screen until the last alert is closed',
    async (state) => {
      const loading = CoreDomUtils.startModalLoading('Wait');
      if (state === 'are there') await vi.waitFor(() => expect(document.querySelector('ion-loading')).not.toBeNull());
      else expect(document.querySelector('ion-loading')).toBeNull();

      // The messages differ, so the two alerts have different keys. Only the first call finds the
      // map empty and pauses the loading dialogs.
      const [first, second] = await Promise.all([CoreDomUtils.showAlert('A', 'a'), CoreDomUtils.showAlert('A', 'b')]);
      await vi.waitFor(() => expect(document.querySelector('ion-loading')).toBeNull());
      await first.dismiss();
      // Gives a loading dialog that returns too early the time to show up. One alert is still in
      // the map here, so `forgetAlert` must not resume anything yet.
      await CoreUtils.wait(50);
      expect(document.querySelector('ion-loading')).toBeNull();
      await second.dismiss();
      await vi.waitFor(() => expect(document.querySelector('ion-loading')).not.toBeNull());

      // A resumed dialog is still in the list of active ones until it is closed itself.
      await loading.dismiss();
      expect(CoreDomUtils.activeLoadingModals).toHaveLength(0);
    },
  );

  it('has a name for screen readers, with a heading or without', async () => {
    for (const [header, message, name] of [
      ['A', 'b', 'A'],
      ['', 'Sure?', 'Sure?'],
    ]) {
      const alert = await CoreDomUtils.showAlert(header, message);
      // Without a header, `nameByMessage` moves the id from `aria-describedby` to
      // `aria-labelledby`, so the label leads to the message. With a header, it leads to the
      // title.
      const label = alert.querySelector('[role="alertdialog"]')!.getAttribute('aria-labelledby');
      expect(text(alert, `#${label}`)).toBe(name);
    }
  });

  it('closes by itself as if cancelled', async () => {
    const cancelled = vi.fn();
    // After 10 ms, `closeLater` closes the alert and calls the cancel handler itself. It has to
    // skip the button 'x', which is a plain string without a role.
    await CoreDomUtils.showAlertWithOptions(
      { message: 'a', buttons: ['x', { text: 'y', role: 'cancel', handler: cancelled }] },
      10,
    );
    await vi.waitFor(() => expect(alerts()).toHaveLength(0));
    expect(cancelled).toHaveBeenCalledOnce();
  });
});

describe('questions', () => {
  it('resolves or rejects a confirmation, and refuses the same one meanwhile', async () => {
    const first = CoreDomUtils.showConfirm('Sure?');
    // Unlike `showAlert`, a repeated question doesn't share the open one: it is rejected as
    // cancelled, so that one tap can't confirm two actions.
    const second = CoreDomUtils.showConfirm('Sure?');
    await expect(second).rejects.toBeInstanceOf(CoreCanceledError);
    await tap('OK');
    await first;

    // The first question must be gone before the next one, as `tap` takes the first button with a
    // matching label in any open alert.
    await vi.waitFor(() => expect(alerts()).toHaveLength(0));
    const third = CoreDomUtils.showDeleteConfirm();
    await tap('Cancel');
    await expect(third).rejects.toBeInstanceOf(CoreCanceledError);
  });

  it('hands over what was entered, to the own handler of a button, too', async () => {
    const prompt = CoreDomUtils.showPrompt<string>('Your name', undefined, 'Name', 'text', [
      {
        text: 'Shout',
        // The promise gets what the handler passes to `resolve`, not the raw input: 'Ada' is
        // entered and 'ADA' comes out.
        handler: (data, resolve) => resolve((data as { promptinput: string }).promptinput.toUpperCase()),
      },
    ]);
    const input = await vi.waitFor(() => document.querySelector<HTMLInputElement>('ion-alert input') ?? expect.fail());
    input.value = 'Ada';
    // Setting `value` from a script fires no event, and the alert takes over the entered text only
    // on `input`.
    input.dispatchEvent(new Event('input'));
    await tap('Shout');
    expect(await prompt).toBe('ADA');
  });
});

describe('errors', () => {
  // Null means that there is nothing to show. Objects without a message become escaped JSON, in
  // which the value of a token is replaced wherever it occurs, so `again` is masked as well
  // because it repeats the value from the address.
  it.each([
    ['nothing', null, null],
    ['a silent error', new CoreSilentError('x'), null],
    ['a policy that has a page of its own', new CoreWSError({ errorcode: 'sitepolicynotagreed', message: 'x' }), null],
    ['a text', 'a &lt;b&gt;', 'a &lt;b&gt;'],
    ['an error', new CoreError('No'), 'No'],
    [
      'an object without a message',
      { url: '/ws?wstoken=abc123', again: 'abc123' },
      '{&quot;url&quot;:&quot;/ws?wstoken=secret&quot;,&quot;again&quot;:&quot;secret&quot;}',
    ],
    [
      'several tokens',
      { token: 'a1', privatetoken: 'b2' },
      '{&quot;token&quot;:&quot;secret&quot;,&quot;privatetoken&quot;:&quot;secret&quot;}',
    ],
  ])('knows the text of %s', (_, error, message) => {
    expect(CoreDomUtils.getErrorMessage(error)).toBe(message);
  });

  it('adds technical details when asked to, without tokens and markup of others', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    CoreDomUtils.setDebugDisplay(true);
    // The message comes first, then `debuginfo` with its markup escaped and its token masked, then
    // `backtrace` with a `<br>` for its line break. Two `<br>` separate the parts.
    const error = { message: 'No', debuginfo: '<b>"token":"b2"</b>', backtrace: 'one\ntwo' };
    expect(CoreDomUtils.getErrorMessage(error)).toBe(
      'No<br><br>&lt;b&gt;&quot;token&quot;:&quot;secret&quot;&lt;/b&gt;<br><br>one<br>two',
    );
  });

  it.each([
    ['its own title', Object.assign(new CoreError('x'), { title: 'Mine' }), 'Mine'],
    ['a site that was not found', 'core.sitenotfoundhelp', 'core.cannotconnect'],
    ['a site that does not answer', 'core.siteunavailablehelp', 'core.cannotconnect'],
    ['anything else', 'x', 'core.error'],
  ])('has a header for %s', async (_, error, header) => {
    // The expected header goes through `Translate.instant` in every row. 'Mine' is not a key and
    // has to come back unchanged.
    const alert = await CoreDomUtils.showErrorModal(error, true);
    expect(text(alert, '.alert-title')).toBe(Translate.instant(header));
  });

  it('marks network errors, and shows no cancelled ones', async () => {
    expect(await CoreDomUtils.showErrorModal(new CoreCanceledError())).toBeNull();
    const alert = await CoreDomUtils.showErrorModal(new CoreNetworkError());
    expect(alert?.classList).toContain('core-alert-network-error');
  });

  it('shows the default error in place of one without a message', async () => {
    const fault = new TypeError('x is undefined');
    // A `TypeError` does have a message, but it counts as an error without one, as its text means
    // nothing to users. No alert is closed in this loop, so a call with the same header and
    // message is answered with the one that is already open.
    for (const error of ['', null, {}, fault])
      expect(text(await CoreDomUtils.showErrorModalDefault(error, 'Default'), '.alert-message')).toBe('Default');
    expect(
      text(await CoreDomUtils.showErrorModalFirstWarning([{ message: 'First' }], 'Default'), '.alert-message'),
    ).toBe('First');
  });

  it('shows details of a site as harmless HTML', async () => {
    const error = new CoreSiteError({
      message: 'No',
      errorcode: 'a<b',
      errorDetails: '<b>why</b><img src="x" onerror="window.hacked = true">',
    });
    const alert = await CoreDomUtils.showErrorModal(error);
    const details = alert?.querySelector('.core-error-info-container');
    expect(text(details ?? null, 'b')).toBe('why');
    // The error code is treated as plain text and keeps its `<`, while the details are treated as
    // HTML and keep their `<b>` but lose the event handler.
    expect(details?.textContent).toContain('a<b');
    expect(details?.querySelector('[onerror]')).toBeNull();
  });

  it('answers null for a failed operation, shows why, and removes the loading dialog', async () => {
    // The failure of the operation is not passed on as a rejection: callers have to check for
    // null.
    expect(
      await CoreDomUtils.showOperationModals('Saving', false, () => Promise.reject(new CoreError('Full'))),
    ).toBeNull();
    await vi.waitFor(() => expect(text(document.querySelector('ion-alert'), '.alert-message')).toBe('Full'));
    // A dialog left in this list would come back on the screen as soon as the error alert closes.
    expect(CoreDomUtils.activeLoadingModals).toHaveLength(0);
  });
});

it('runs nothing that stands in the text of a dialog', async () => {
  // the form has a field named "children", which confuses Ionic's own cleaner
  const html = '<form><input name="children"><img src="x:" onerror="window.hacked = true"></form>';
  const loading = await CoreDomUtils.showModalLoading(html);
  await vi.waitFor(() => expect(document.querySelector('ion-loading')).not.toBeNull());
  // The added dot makes the text differ from the first one, so this is a real change.
  await loading.updateText(`${html}.`);
  await CoreDomUtils.showToast(html);
  await CoreDomUtils.showAlert('A', html);
  // Not awaited, as the promise waits for an answer that nobody gives here.
  void CoreDomUtils.showTextareaPrompt('A', html, []);
  // The pictures must have been drawn first. Otherwise the check for `onerror` would also succeed
  // on a page without any content.
  await vi.waitFor(() => expect(document.querySelectorAll('ion-alert img, ion-toast img')).toHaveLength(2));
  await vi.waitFor(() => expect(alerts()).toHaveLength(2));
  expect(document.querySelector('[onerror]')).toBeNull();
  await loading.dismiss();
});

describe('sizes of downloads', () => {
  const GB = 1024 * 1024 * 1024;
  const { WIFI_DOWNLOAD_THRESHOLD: large, DOWNLOAD_THRESHOLD: largeForMobileData } = CoreConstants;
  // Must be called before anything is injected, as `TestBed` accepts no overrides once its
  // injector exists.
  const playFreeSpace = (size: number) =>
    TestBed.overrideProvider(CoreFileProvider, { useValue: { calculateFreeSpace: async () => size } });

  // An undefined key means that no question is asked. The limits are inclusive: on wifi, `large -
  // 1` passes silently and `large` asks. A size of 0 is only unknown if `total` is false; a
  // complete 0 asks only when a confirmation is forced.
  it.each([
    ['wifi', { size: 0, total: true }, false, undefined],
    ['wifi', { size: 0, total: false }, false, 'core.course.confirmdownloadunknownsize'],
    ['wifi', { size: 500, total: false }, false, 'core.course.confirmpartialdownloadsize'],
    ['wifi', { size: large - 1, total: true }, false, undefined],
    ['wifi', { size: large, total: true }, false, 'core.course.confirmdownload'],
    ['wifi', { size: 0, total: true }, true, 'core.course.confirmdownloadzerosize'],
    ['cellular', { size: largeForMobileData, total: true }, false, 'core.course.confirmdownload'],
  ] as const)('on %s asks for %o (always: %s) with %s', async (connection, size, always, key) => {
    playFreeSpace(50 * GB);
    playConnection(connection);
    // Replaces the method on the shared instance that `confirmDownloadSize` calls through. A real
    // question would wait for a tap.
    const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
    await CoreDomUtils.confirmDownloadSize(size, undefined, undefined, undefined, undefined, always);

    if (!key) return expect(ask).not.toHaveBeenCalled();
    // Takes the text up to its first placeholder, because the question has the size filled in from
    // there on.
    const [, beforeSize] = /^([^{]*)/.exec(Translate.instant(key))!;
    expect(ask.mock.calls[0][0]).toContain(
      (connection === 'cellular' ? Translate.instant('core.course.confirmlimiteddownload') : '') + beforeSize,
    );
  });

  it('refuses what does not fit', async () => {
    // After subtracting the reserve, 0 bytes are left, so 5000 is too much. On Android this throws
    // before a question is asked.
    playFreeSpace(CoreConstants.MINIMUM_FREE_SPACE);
    await expect(CoreDomUtils.confirmDownloadSize({ size: 5000, total: true })).rejects.toBeInstanceOf(CoreError);
  });
});

// Names are looked up in the configured times, while a number is used as it is. With 0, a toast
// stays until it is closed.
it.each([
  [undefined, 2000],
  [ToastDuration.LONG, 3500],
  [ToastDuration.STICKY, 0],
  [1234, 1234],
])('shows a toast (%s) for %s ms', async (duration, time) => {
  const toast = await CoreDomUtils.showToastWithOptions({ message: 'Saved', duration });
  expect(toast.duration).toBe(time);
});

it.each([
  ['top', '<ion-footer></ion-footer>'],
  ['bottom', '<ion-footer></ion-footer>'],
  ['bottom', '<div collapsible-footer></div>'],
  ['bottom', '<ion-fab></ion-fab>'],
  ['bottom', '<div class="placement-bottom"><ion-tab-bar></ion-tab-bar></div>'],
] as const)('shows a toast at the %s, and does not cover %s', async (position, footer) => {
  const page = document.body.appendChild(document.createElement('div'));
  page.innerHTML = footer;
  // The selector finds the innermost element, which is the tab bar in the last row and the footer
  // itself in the others.
  Object.assign(page.querySelector<HTMLElement>(':not(:has(*))')!.style, {
    position: 'fixed',
    bottom: '0',
    height: '99px',
    border: '0', // the tab bar has one as soon as its styles are there
  });
  const toast = await CoreDomUtils.showToastWithOptions({ message: 'Saved', position });
  const { top, bottom } = toast.shadowRoot!.querySelector('.toast-wrapper')!.getBoundingClientRect();
  // At the bottom, the gap below the toast must be at least the 99 pixels of the footer and less
  // than 150. In a window 800 pixels high, its lower edge lies above 650 and at 701 at most.
  expect(position === 'top' ? top < 50 : bottom > innerHeight - 150 && bottom <= innerHeight - 99).toBe(true);

  // the next page has none
  page.remove();
  // The open toast follows the page: without the footer it moves down by exactly its 99 pixels.
  if (position === 'bottom')
    await vi.waitFor(() =>
      expect(toast.shadowRoot!.querySelector('.toast-wrapper')!.getBoundingClientRect().bottom).toBeCloseTo(
        bottom + 99,
      ),
    );
});

it('shows a toast on the screen, and above the footer, if the page loads again at that moment', async () => {
  const footer = document.body.appendChild(document.createElement('ion-footer'));
  Object.assign(footer.style, { position: 'fixed', bottom: '0', height: '99px' });
  // Not awaited yet, so that the footer disappears after the call but before the toast has been
  // placed.
  const showing = CoreDomUtils.showToastWithOptions({ message: 'Approved', duration: 0 });
  footer.style.display = 'none';

  const box = (await showing).shadowRoot!.querySelector('.toast-wrapper')!;
  // Measures anew on each call, as the toast moves during the test.
  const getGap = (): number => innerHeight - box.getBoundingClientRect().bottom;
  expect(getGap()).toBeGreaterThan(0);
  expect(getGap()).toBeLessThan(50);
  footer.style.display = 'block';
  // When the footer returns, the toast has to rise above it, although it was placed without one.
  await vi.waitFor(() => expect(getGap()).toBeGreaterThan(99));
  expect(getGap()).toBeLessThan(150);
  footer.remove();
});

it('does not move a toast any more that was closed while it appeared', async () => {
  const close = ({ target }: Event): void => void (target as HTMLIonToastElement).dismiss();
  // Closes the toast before its opening has finished. With `once`, toasts of later tests are left
  // alone.
  document.addEventListener('ionToastWillPresent', close, { once: true });
  const toast = await CoreDomUtils.showToastWithOptions({ message: 'Saved', duration: 0 });
  await vi.waitFor(() => expect(toast.isConnected).toBe(false));
  // Leaves time for a late move, which would show up in `translate`.
  await CoreUtils.wait(600);
  expect(toast.style.translate).toBe('');
});
