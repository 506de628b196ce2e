/*
 * Tests swiping without real touches: a fake gesture controller keeps the callbacks that the
 * directive registers, and `swipe` calls them. The results show in the `transform` of the content,
 * in the calls to the manager and in the switching of the gesture.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import type { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { GestureConfig } from '@/core/ionic';
import { GestureController } from '@/core/ionic';
import { CoreSharedModule } from '@/core/shared.module';

// The direction belongs to the document, which the tests share, so a right-to-left row would turn
// round the swipes after it.
afterEach(() => {
  document.dir = '';
});

@Component({
  template: '<ion-content [core-swipe-navigation]="manager"><button>Save</button></ion-content>',
  imports: [CoreSharedModule],
})
class PageComponent {
  manager?: CoreSwipeNavigationItemsManager;
}

async function open(manager: Partial<Record<keyof CoreSwipeNavigationItemsManager, unknown>>, hasOthers = true) {
  const gesture = { enable: vi.fn(), destroy: vi.fn() };
  const create = vi.fn<(config: GestureConfig) => typeof gesture>(() => gesture);
  // Providers can be overridden only before the test bed creates its first component.
  TestBed.overrideProvider(GestureController, { useValue: { create } });
  const fixture = TestBed.createComponent(PageComponent);
  const source = { waitForLoaded: async () => undefined };
  fixture.componentInstance.manager = {
    getSource: () => source,
    hasOtherItems: () => hasOthers,
    ...manager,
  } as unknown as CoreSwipeNavigationItemsManager;
  fixture.autoDetectChanges();
  // The directive enables the gesture only after `waitForLoaded`, so this wait comes before the
  // checks.
  await fixture.whenStable();

  const content = (fixture.nativeElement as HTMLElement).querySelector('ion-content')!;
  const [config] = create.mock.lastCall!;
  // The three steps get the same distance. `onEnd` isn't awaited, so what follows a question to
  // the manager has to be polled for.
  const swipe = (deltaX: number): void => {
    for (const step of ['onStart', 'onMove', 'onEnd'] as const) (config[step] as (detail: object) => void)({ deltaX });
  };
  return { content, gesture, swipe };
}

// The page slides with the finger in both directions of writing, but the meaning changes: 200
// pixels to the right open the previous item, or the next one in `rtl`.
it.each([
  [200, '', 'navigateToPreviousItem', 'translateX(100%)'],
  [-200, '', 'navigateToNextItem', 'translateX(-100%)'],
  [200, 'rtl', 'navigateToNextItem', 'translateX(100%)'],
])('a swipe by %i pixels (%s) calls %s', async (distance, direction, operation, transform) => {
  document.dir = direction;
  const navigate = vi.fn(async () => true);
  const has = async () => true;
  const { content, swipe } = await open({ hasNextItem: has, hasPreviousItem: has, [operation]: navigate });
  swipe(distance);
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledOnce());
  expect(content.style.transform).toBe(transform);
});

it('follows the finger, and goes back after a short swipe or without a neighbour', async () => {
  const hasPreviousItem = vi.fn(async () => false);
  const { content, swipe } = await open({ hasPreviousItem });
  // 140 is below the limit of 150, so the page returns at once and the manager isn't asked. With
  // 200, it stays at 200 × 0.6 = 120 pixels until the manager answers.
  swipe(140);
  expect(hasPreviousItem).not.toHaveBeenCalled();
  expect(content.style.transform).toBe('');
  swipe(200);
  expect(content.style.transform).toBe('translateX(120px)');
  await vi.waitFor(() => expect(content.style.transform).toBe(''));
});

it.each([
  ['is refused', async () => false],
  ['fails', () => Promise.reject(new Error('offline'))],
])('the page comes back, and can be used, when the navigation %s', async (_, navigateToNextItem) => {
  const { content, gesture, swipe } = await open({ hasNextItem: async () => true, navigateToNextItem });
  const clicked = vi.fn();
  content.querySelector('button')!.addEventListener('click', clicked);
  swipe(-200);
  // The gesture is switched off with `enable(false)` during the navigation, so a last call without
  // an argument means that it is on again.
  await vi.waitFor(() => expect(gesture.enable).toHaveBeenLastCalledWith());
  expect(content.style.transform).toBe('');
  // The listener that swallows clicks during a swipe must be gone by now, or the button would stay
  // dead.
  content.querySelector('button')!.click();
  expect(clicked).toHaveBeenCalledOnce();
});

it('stays off for a single item', async () => {
  const { gesture } = await open({}, false);
  expect(gesture.enable).not.toHaveBeenCalled();
});
