import { expect, test, vi } from 'vitest';
import { CoreIonLoadingElement } from './ion-loading';

const shownText = (): string | undefined => document.querySelector('ion-loading')?.textContent.trim();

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
  await loading.updateText('Still <b>saving</b>');
  await loading.resume();
  expect(shownText()).toBe('Still saving');
  expect(listener).not.toHaveBeenCalled();

  await loading.updateText('Nearly done');
  await vi.waitFor(() => expect(shownText()).toBe('Nearly done'));
  await loading.dismiss();
  await loading.dismiss();
  expect(listener).toHaveBeenCalledTimes(1);
});
