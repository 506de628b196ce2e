/*
 * Checks with real alerts that watchOverlays gives the page back to screen readers once no overlay
 * is left, and that an opened dialog has no animation any more.
 */
import { expect, it, vi } from 'vitest';
import { AlertController } from '@/core/singletons';
import { usePages } from '@/testing/pages';
import { watchOverlays } from './watch-overlays';

it('gives the page back when two overlays leave at the same time', async () => {
  usePages([]);
  watchOverlays();
  const outlet = document.querySelector('ion-router-outlet')!;
  const alerts = await Promise.all([AlertController.create({}), AlertController.create({})]);
  await Promise.all(alerts.map((alert) => alert.present()));
  expect(outlet.ariaHidden).toBe('true');
  await Promise.all(alerts.map((alert) => alert.dismiss()));
  // The attribute may go a little after the alerts have been dismissed, so the test waits for it.
  await vi.waitFor(() => expect(outlet.ariaHidden).toBeNull());
});

it('ends the animation of a dialog that has opened, which stays as it is', async () => {
  usePages([]);
  watchOverlays();
  const alert = await AlertController.create({ message: 'Hello', animated: true });
  await alert.present();
  expect(alert.getAnimations({ subtree: true })).toEqual([]);
  // Ending the animation must not undo its result: the dialog has to stay fully visible.
  const { opacity } = getComputedStyle(alert.querySelector('.alert-wrapper')!);
  expect(opacity).toBe('1');
  await alert.dismiss();
});
