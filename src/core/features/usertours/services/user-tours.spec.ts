/*
 * Checks the service together with its component, in a real document and with a database. A test
 * requests a tour and then waits for an overlay with the expected text, because `showIfPending`
 * answers before the tour is visible. Before each test, a new button is put into the document;
 * requests explain it unless they override `focus`.
 */
import { Component, Input } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreApp, CoreAppProvider } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Zone } from '@/core/singletons';
import { useDatabases } from '@/testing/databases';
import { showTemplate } from '@/testing/templates';
import type { CoreUserTourHandle, CoreUserTourRequest } from '../types';
import { CoreUserTours } from './user-tours';

@Component({ selector: 'test-tour', template: '{{ text }}', standalone: false })
class TourComponent {
  @Input() text = '';
}

let focus: HTMLElement;
/**
 * The text of a tour is its id, so that `shownTour` can tell which one is visible.
 */
const tour = (id: string, options?: Partial<CoreUserTourRequest>): CoreUserTourRequest => ({
  id,
  component: TourComponent,
  componentProps: { text: id },
  focus,
  side: 'end',
  alignment: 'start',
  ...options,
});
// in Angular's zone, as in the app
const show = (request: CoreUserTourRequest): Promise<CoreUserTourHandle | undefined> =>
  Zone.run(() => CoreUserTours.showIfPending(request));
const dismiss = (): Promise<void> => Zone.run(() => CoreUserTours.dismiss());
const overlay = (): HTMLElement | null => document.querySelector('core-user-tours-user-tour.is-active');
const shownTour = async (text: string): Promise<HTMLElement> => {
  await vi.waitFor(() => expect(overlay()?.textContent?.trim()).toBe(text));
  return overlay()!;
};
/**
 * Counts tours that aren't active too, so one that is still being prepared also has to be gone.
 */
const noTour = (): Promise<void> =>
  vi.waitFor(() => expect(document.querySelectorAll('core-user-tours-user-tour')).toHaveLength(0));
/** Moves the time forward, so that the tour can be closed. */
const readIt = (): void => void vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000);
const aMoment = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 50));

beforeEach(async () => {
  await useDatabases();
  await CoreApp.initializeDatabase();
  // The service shows nothing in automated runs, so every request would be answered with
  // undefined.
  vi.spyOn(CoreAppProvider, 'isAutomated').mockReturnValue(false);
  const page = showTemplate('<button style="width: 44px; height: 44px; margin: 20px">?</button>');
  // An element outside the document has no size, and would count as not visible.
  document.body.append(page.nativeElement as HTMLElement);
  focus = (page.nativeElement as HTMLElement).querySelector('button')!;
});

it('explains something once, until the user has had time to read it', async () => {
  focus.focus();
  await show(tour('a'));
  const shown = await shownTour('a');
  const popover = shown.querySelector<HTMLElement>('.user-tour-wrapper')!;
  expect(shown.querySelector('.user-tour-focus')!.getBoundingClientRect()).toEqual(focus.getBoundingClientRect());
  // The popover is scaled while it fades in, so its edge reaches the final place only when the
  // animation ends. The 10 is the space for the arrow.
  await vi.waitFor(() => expect(popover.getBoundingClientRect().left).toBe(focus.getBoundingClientRect().right + 10));
  await vi.waitFor(() => expect(document.activeElement).toBe(popover));
  focus.focus();
  expect(document.activeElement, 'the keyboard stays in the tour').toBe(popover);

  // This click comes before the minimum time is over, and the one on the popover is inside the
  // wrapper. Neither may close the tour; only the later click on the backdrop does.
  shown.click();
  readIt();
  popover.click();
  await aMoment();
  expect(shown.isConnected).toBe(true);
  shown.click();
  await noTour();
  expect(document.activeElement).toBe(focus);
  expect(await show(tour('a'))).toBeUndefined();

  await CoreUserTours.resetTours();
  expect(await show(tour('a'))).toBeDefined();
  const again = await shownTour('a');
  // The tour takes the keyboard after its animation. Closed earlier, it would have no listener
  // that hands the focus on.
  await vi.waitFor(() => expect(again.contains(document.activeElement)).toBe(true));
  const outlet = document.body.appendChild(document.createElement('ion-router-outlet'));
  outlet.innerHTML = '<h1>New page</h1>';
  await vi.waitUntil(() => outlet.querySelector('h1')!.checkVisibility()); // the outlet draws itself a moment later
  // A disabled button can't take the focus back, so the title of the visible page gets it.
  focus.setAttribute('disabled', ''); // as if its page had been left
  await dismiss();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('New page'));
  outlet.remove();
});

it.each([
  ['has left a content that may be playing', openContent],
  ['has closed a notice', openNotice],
  ['has ended a tap', beginTap],
])('waits until the user %s', async (_, open) => {
  const close = await open();
  await show(tour('later'));
  // That nothing appears can't be waited for, so the test gives a tour the time to come up
  // wrongly.
  await aMoment();
  expect(overlay()).toBeNull();

  await close();
  await shownTour('later');
  await dismiss();
});

async function openContent(): Promise<() => Promise<unknown>> {
  document.body.insertAdjacentHTML('beforeend', '<iframe class="core-iframe"></iframe>');
  const content = document.body.lastElementChild!;
  return async () => {
    content.remove();
    document.dispatchEvent(new CustomEvent('ionViewDidEnter'));
  };
}

async function openNotice(): Promise<() => Promise<unknown>> {
  const notice = await CoreDomUtils.showToast('Wait', false, 60_000);
  return () => notice.dismiss();
}

async function beginTap(): Promise<() => Promise<unknown>> {
  // The event bubbles, so that listeners further up in the document receive it as well.
  const send = (name: string): boolean => focus.dispatchEvent(new PointerEvent(name, { bubbles: true }));
  send('pointerdown');
  return async () => send('pointerup');
}

it('shows one tour after the other', async () => {
  // This tour waits for the other's acknowledgement before it enters the queue, so it doesn't
  // block the screen. The order becomes alone, first, second, although it was requested first.
  await show(tour('second', { after: 'first', afterTimeout: 1 }));
  await show(tour('alone', { focus: undefined }));
  const shown = await shownTour('alone');
  expect(shown.querySelectorAll('.user-tour-overlay')).toHaveLength(1);

  await show(tour('first'));
  for (const text of ['alone', 'first', 'second']) {
    await shownTour(text);
    await dismiss();
  }
  await noTour();
});

it('keeps for the next time what the user could not see', async () => {
  focus.hidden = true;
  // When its turn comes, the button is hidden, so the tour closes itself without being stored as
  // seen, and makes way for the next.
  await show(tour('a'));
  await show(tour('next', { focus: undefined }));
  await shownTour('next');
  focus.hidden = false;
  await dismiss();
  await noTour();

  // Each request has its own signal: canceling this one before it is shown leaves the following
  // request for the same id alone.
  (await show(tour('a')))!.cancel();
  const handle = await show(tour('a'));
  await shownTour('a');
  handle!.cancel();
  await noTour();

  await show(tour('a'));
  await shownTour('a');
  // this happens when the user goes to another page
  focus.hidden = true;
  // Hiding the button changes its size to 0, which the service's `ResizeObserver` reports.
  await noTour();
  focus.hidden = false;

  // Without an element to explain, `watch` alone decides how long the tour stays.
  await show(tour('a', { focus: undefined, watch: focus }));
  await shownTour('a');
  focus.remove();
  await noTour();
  // A handle is answered only for a pending tour, so none of the withdrawals above has been stored
  // as seen.
  expect(await show(tour('a'))).toBeDefined();
});
