/*
 * Changes the size of the page or of its visible part and checks what the keyboard makes of it. A
 * loss of height only counts while a field has the focus. The heights arrive through a
 * subscription, which each test ends itself.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { webKeyboard } from './keyboard';

afterEach(async () => {
  document.querySelector('input')?.remove();
  // The tests measure from this height, so it must be back before the next one.
  await page.viewport(412, 839);
});

it('takes the room that the page loses while somebody types for the keyboard', async () => {
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(1);
  const keyboard = webKeyboard();
  const heights: number[] = [];
  const input = document.body.appendChild(document.createElement('input'));
  const subscription = keyboard.heightChanges.subscribe((height) => heights.push(height));
  // the page gets smaller, but not by a keyboard, as no field has the focus
  await page.viewport(412, 500);
  await page.viewport(412, 839);
  input.focus();
  keyboard.hide(); // there is none yet: who types with a real one goes on in his field
  expect(document.activeElement).toBe(input);
  // The page loses 839 − 539 = 300 pixels, now with the focus in a field.
  await page.viewport(412, 539);
  await vi.waitFor(() => expect(heights.at(-1)).toBe(300));
  keyboard.hide();
  expect(document.activeElement).toBe(document.body);
  await page.viewport(412, 839);
  // The earlier change to 500 must not appear here as a height of 339.
  await vi.waitFor(() => expect(heights).toEqual([0, 300, 0]));
  subscription.unsubscribe();
});

it('keeps the page above a keyboard that covers it, as that of iPhones does', async () => {
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(1);
  // Lets the body become smaller than the window, so that its measured height can follow the
  // keyboard.
  document.documentElement.style.height = '100%';
  document.body.style.minHeight = '0';
  const whole = document.documentElement.clientHeight;
  const subscription = webKeyboard().heightChanges.subscribe();
  const input = document.body.appendChild(document.createElement('input'));
  input.focus();
  // Only the visible part shrinks by 300 pixels, while the page itself keeps its size.
  const visible = vi.spyOn(visualViewport!, 'height', 'get').mockReturnValue(whole - 300);
  visualViewport!.dispatchEvent(new Event('resize'));
  expect(document.body.getBoundingClientRect().height).toBeCloseTo(whole - 300, 0);
  visible.mockRestore();
  visualViewport!.dispatchEvent(new Event('resize'));
  expect(document.body.style.height).toBe('');
  subscription.unsubscribe();
});
