import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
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

test.each(['long', 'short'])('lets a button that is tapped twice act once, however %s that takes', async (work) => {
  const button = document.body.appendChild(document.createElement('button'));
  const loadings: CoreIonLoadingElement[] = [];
  button.addEventListener('click', () => {
    const loading = new CoreIonLoadingElement('Saving');
    loadings.push(loading);
    void loading.present();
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

  const left = loading.allowLeaving();
  pressBack();
  expect(left.aborted).toBe(true);
  await vi.waitUntil(() => !document.querySelector('ion-loading'));
  pressBack();
});
