/*
 * Widens the viewport across the 768 pixels at which the layout changes.
 */
import { firstValueFrom } from 'rxjs';
import { afterEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { CoreScreen } from './screen';

afterEach(() => page.viewport(412, 839));

it('follows the width of the viewport', async () => {
  CoreScreen.watchViewport();
  expect([CoreScreen.isMobile, CoreScreen.isTablet]).toEqual([true, false]);
  // Subscribes before the resize, as the subject doesn't repeat a change for late subscribers.
  const change = firstValueFrom(CoreScreen.layoutObservable);
  await page.viewport(1024, 768);
  expect(await change).toBe('tablet');
  expect([CoreScreen.isMobile, CoreScreen.isTablet]).toEqual([false, true]);
});
