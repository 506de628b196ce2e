/*
 * Checks the DOM helpers against real layout: elements get actual sizes and positions, and the
 * results are compared with these. Elements start detached, so a test decides when to attach one,
 * and they are removed when it finishes. Waits that must stay pending go through `isOver`; those
 * that must end are simply awaited, so a failure there shows as a timeout.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';
import { CoreDom } from './dom';

function makeElement(html: string): HTMLElement {
  const element = document.createElement('div');
  element.innerHTML = html;
  onTestFinished(() => element.remove());
  return element;
}

/**
 * Whether a wait ends within a short time. Only used for waits that must not end, as others may take longer on a busy
 * machine.
 */
async function isOver(wait: Promise<unknown>): Promise<boolean> {
  // Losing the race doesn't cancel the wait, so the same one can be checked again or awaited
  // later.
  return Promise.race([
    wait.then(() => true),
    new Promise<boolean>((resolve) => setTimeout(() => resolve(false), 100)),
  ]);
}

test('waits for an element to be attached, seen and on the screen', async () => {
  const element = makeElement('text');
  const cancelled = CoreDom.waitToBeInDOM(element);
  cancelled.cancel();
  const attached = CoreDom.waitToBeInDOM(element);
  const visible = CoreDom.waitToBeVisible(element);
  const onScreen = CoreDom.waitToBeInViewport(element);
  expect(await Promise.all([attached, visible, onScreen].map(isOver))).toEqual([false, false, false]);

  // Hidden before it is attached, so that it is in the document without a size: only the first
  // wait may end.
  element.style.display = 'none';
  document.body.append(element);
  await attached;
  expect(await Promise.all([visible, onScreen].map(isOver))).toEqual([false, false]);

  // Replaces the whole inline style, `display: none` included. The element now has a size, but
  // lies far below the screen.
  element.style.cssText = 'position: absolute; top: 5000px';
  await visible;
  expect(await isOver(onScreen)).toBe(false);

  element.style.top = '0';
  await onScreen;
  // All conditions are met by now, so only the cancelling can keep this wait from ending.
  expect(await isOver(cancelled)).toBe(false);
});

test('scrolls the page to what a selector finds', async () => {
  // The block below the target leaves room to scroll. Without it, the 300px box would reach its
  // end long before 490.
  const { nativeElement } = showTemplate(`
    <div style="height: 300px"><ion-content><div style="height: 500px"></div><div id="target">here</div><div style="height: 900px"></div></ion-content></div>
  `) as { nativeElement: HTMLElement };

  expect(await CoreDom.scrollToElement(nativeElement, '#nowhere')).toBe(false);
  expect(await CoreDom.scrollToElement(nativeElement, '#target', { addYAxis: -10, duration: 0 })).toBe(true);
  const scrollElement = await nativeElement.querySelector('ion-content')!.getScrollElement();
  expect(scrollElement.scrollTop).toBe(490);
});

test('knows the end of what scrolls', () => {
  const element = makeElement('<div style="height: 500px"></div>');
  element.style.cssText = 'height: 100px; overflow: auto';
  document.body.append(element);
  // 361 + 100 = 461 is short of 500, but within a margin of 40, which begins at 460.
  element.scrollTop = 361;
  expect([CoreDom.scrollIsBottom(element), CoreDom.scrollIsBottom(element, 40)]).toEqual([false, true]);
  element.scrollTop = 400;
  expect(CoreDom.scrollIsBottom(element)).toBe(true);
});

test('tells once of several resizes', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const callback = vi.fn();
  const listener = CoreDom.onWindowResize(callback, 50);
  // Every resize restarts the delay of 50 ms, so nothing is called during these 100 ms.
  for (let i = 0; i < 10; i++) {
    window.dispatchEvent(new Event('resize'));
    vi.advanceTimersByTime(10);
  }
  vi.advanceTimersByTime(50);
  expect(callback).toHaveBeenCalledTimes(1);

  window.dispatchEvent(new Event('resize'));
  // The timer of the last resize is still running here, so `off` has to clear it as well.
  listener.off();
  vi.advanceTimersByTime(50);
  expect(callback).toHaveBeenCalledTimes(1);
});

test('makes an element a button for the keyboard', () => {
  const callback = vi.fn();
  const element = makeElement('text <input>');
  const button = document.createElement('button');
  // The events bubble, as otherwise a key pressed in the inner field would never reach the
  // element.
  const press = (target: Element, key: string): void =>
    ['keydown', 'keyup'].forEach((type) => target.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true })));
  CoreDom.initializeClickableElementA11y(element, callback);
  expect([element.tabIndex, element.getAttribute('role')]).toEqual([0, 'button']);

  element.click();
  press(element, 'Enter');
  press(element, ' ');
  press(element, 'a');
  press(element.querySelector('input')!, 'Enter');
  // One call each for the click, Enter on keydown and Space on keyup.
  expect(callback).toHaveBeenCalledTimes(3);

  CoreDom.initializeClickableElementA11y(button, callback);
  // with a real key, the browser also sends a click
  press(button, 'Enter');
  expect(callback).toHaveBeenCalledTimes(3);
});
