/*
 * Checks the loading dialog in a real browser page, through the document, mock listeners and
 * simulated taps rather than its private state. The tests share one document and look for any
 * `ion-loading` in it, so each has to end with its dialog gone and its buttons removed. Several
 * steps depend on time: the dialog comes 40 ms after it was asked for, and a tap counts as held
 * back before that.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CoreUtils } from '@/core/services/utils';
import { CoreIonLoadingElement } from './ion-loading';

const shownText = (): string | undefined => document.querySelector('ion-loading')?.textContent.trim();

// `dismiss` runs within the 40 ms, so it just clears the schedule. `present` then wakes up and
// returns without creating a dialog, but the listener is told all the same.
test('never shows for quick operations', async () => {
  const loading = new CoreIonLoadingElement('Saving');
  const listener = vi.fn();
  loading.onDismiss(listener);
  const presented = loading.present();
  await loading.dismiss();
  await presented;
  expect(shownText()).toBeUndefined();
  expect(listener).toHaveBeenCalledTimes(1);
});

test('makes room for an alert and comes back', async () => {
  const loading = new CoreIonLoadingElement('Saving');
  const listener = vi.fn();
  loading.onDismiss(listener);
  await loading.present();
  expect(shownText()).toBe('Saving');

  await loading.pause();
  expect(shownText()).toBeUndefined();
  // No dialog exists while paused, so the text is merely stored, and `resume` builds a new dialog
  // with it. The tags are gone in the comparison because `textContent` is read.
  await loading.updateText('Still <b>saving</b>');
  await loading.resume();
  expect(shownText()).toBe('Still saving');
  expect(listener).not.toHaveBeenCalled();

  await loading.updateText('Nearly done');
  // The element renders a changed message a little later, hence the polling.
  await vi.waitFor(() => expect(shownText()).toBe('Nearly done'));
  await loading.dismiss();
  // The second call finds nothing scheduled, paused or open and returns before the listeners, so
  // the count stays at one.
  await loading.dismiss();
  expect(listener).toHaveBeenCalledTimes(1);
});

test.each(['long', 'short'])('lets a button that is tapped twice act once, however %s that takes', async (work) => {
  const button = document.body.appendChild(document.createElement('button'));
  const loadings: CoreIonLoadingElement[] = [];
  button.addEventListener('click', () => {
    const loading = new CoreIonLoadingElement('Saving');
    loadings.push(loading);
    void loading.present();
    // Here the work ends in the same tick as the tap, and the second tap of the double click must
    // still be swallowed.
    if (work === 'short') void loading.dismiss();
  });

  await userEvent.dblClick(button);
  expect(loadings).toHaveLength(1);
  await loadings[0].dismiss();
  await userEvent.click(button);
  expect(loadings).toHaveLength(2);
  await loadings[1].dismiss();
  button.remove();
});

test.each(['before its dialog is there', 'while that opens'])(
  'when work ends %s, only the place of the last tap stays covered',
  async (end) => {
    const { config } = (window as unknown as { Ionic: { config: Map<string, boolean> } }).Ionic;
    config.set('animated', true); // so that opening takes its time
    // Registered as a hook, so that the shared setting is put back even when an expectation fails.
    onTestFinished(() => void config.set('animated', false));
    const [first, second] = [10, 200].map((top) => {
      const button = document.body.appendChild(document.createElement('button'));
      button.style.cssText = `position: fixed; top: ${top}px; left: 10px; width: 40px; height: 40px`;
      return button;
    });
    const areFree = new Promise((resolve) => {
      first.addEventListener('click', async () => {
        const loading = new CoreIonLoadingElement('Saving');
        void loading.present();
        if (end === 'while that opens')
          await new Promise((open) => document.addEventListener('ionLoadingWillPresent', open, { once: true }));
        void loading.dismiss();
        // Longer than the delay of 40 ms, so a dialog that was wrongly still scheduled would be
        // there by now.
        await CoreUtils.wait(50);
        // The points are the centres of the buttons: 10 + 20 = 30 across and down for the first,
        // 200 + 20 = 220 down for the second.
        resolve([document.elementFromPoint(30, 30) === first, document.elementFromPoint(30, 220) === second]);
      });
    });
    const act = vi.fn();
    second.addEventListener('click', act);

    await userEvent.click(first);
    expect(await areFree).toEqual([false, true]);
    await userEvent.click(second, { force: true });
    expect(act).toHaveBeenCalledOnce();
    // A dialog that is still closing would be found by the next test.
    await vi.waitUntil(() => !document.querySelector('ion-loading'));
    first.remove();
    second.remove();
  },
);

// Plays the part of Ionic: sends the back button event, collects what is registered with priority
// 99 and runs it. The count is checked after that, which works because closing is asynchronous and
// the element is still in the document.
test('keeps people on the page below, unless nothing is lost when they leave', async () => {
  const pressBack = (): void => {
    const handlers: (() => void)[] = [];
    // other priorities belong to other listeners of the same event
    const register = (priority: number, handler: () => void): void => {
      if (priority === 99) handlers.push(handler);
    };
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
    handlers.forEach((handler) => handler());
    expect(handlers).toHaveLength(document.querySelector('ion-loading') ? 1 : 0);
  };
  const loading = new CoreIonLoadingElement('Sending');
  const cancel = vi.fn();
  loading.allowCancel(cancel);
  await loading.present();
  pressBack();
  // cancelling would delete what the user has recorded
  expect(cancel).not.toHaveBeenCalled();

  // From here on the back button has a function to call; `allowCancel` alone gave it none.
  const left = loading.allowLeaving();
  pressBack();
  expect(left.aborted).toBe(true);
  await vi.waitUntil(() => !document.querySelector('ion-loading'));
  pressBack();
});
