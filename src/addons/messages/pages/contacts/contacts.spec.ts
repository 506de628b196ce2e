/*
 * Tests the two ways back from the contacts page: the device's button and the arrow in the page.
 * The first goes through goBack, which plays the part of Ionic by collecting the handlers for the
 * button and running them by priority.
 */
import { expect, test, vi } from 'vitest';
import type { BackButtonEvent } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { useMessagePages } from '../../testing';

/** As the device's button does. Answers whether the page itself had to go. */
function goBack(): boolean {
  let leavesPage = false;
  const handlers: Parameters<BackButtonEvent['detail']['register']>[] = [
    [
      0,
      () => {
        leavesPage = true;
      },
    ],
  ];
  // Listeners run before dispatchEvent returns, so the list of handlers is complete when runNext
  // starts.
  document.dispatchEvent(
    new CustomEvent('ionBackButton', {
      detail: { register: (...handler: (typeof handlers)[0]) => void handlers.push(handler) },
    }),
  );
  // Sorts ascending and takes the last, so priority 10 goes before 0. Each handler gets runNext
  // and may pass the event on. If none does, the handler with priority 0 isn't reached and the
  // answer is false.
  const runNext = (): void =>
    void handlers
      .sort(([a], [b]) => a - b)
      .pop()?.[1](runNext);
  runNext();
  return leavesPage;
}

test('back leads to the first tab before it leads away', async () => {
  const { app } = await useMessagePages('student');

  await CoreNavigator.navigate('/main/messages/contacts');
  const tabs = await vi.waitUntil(() => {
    // Gives false until both tabs are there, which keeps waitUntil trying.
    const found = app.querySelectorAll<HTMLElement>('[role=tab]');
    return found.length === 2 && found;
  });
  const selected = (): number => [...tabs].findIndex((tab) => tab.ariaSelected === 'true');
  await vi.waitFor(() => expect(selected()).toBe(0));
  tabs[1].click();
  await vi.waitFor(() => expect(selected()).toBe(1));
  await vi.waitFor(() => expect(goBack()).toBe(false)); // once the page has come to rest
  await vi.waitFor(() => expect(selected()).toBe(0));
  expect(goBack()).toBe(true);
});

test('after a reload, the arrow leads to the first page of the tab, which has none', async () => {
  const { app } = await useMessagePages('student');
  const arrow = (page: string): HTMLElement | null =>
    app.querySelector(`${page}:not(.ion-page-hidden) ion-back-button`);

  await CoreNavigator.navigate('/main/messages/contacts', { reset: true });
  const ownArrow = await vi.waitUntil(() => arrow('page-addon-messages-contacts'));
  await vi.waitFor(() => expect(ownArrow.checkVisibility()).toBe(true));
  ownArrow.click();
  const next = await vi.waitUntil(() => arrow('page-addon-messages-group-conversations'));
  // During the change both pages can be in the document, so the old one has to be gone before the
  // arrow is judged.
  await vi.waitFor(() => expect(app.querySelector('page-addon-messages-contacts')).toBeNull());
  expect(next.checkVisibility()).toBe(false);
});
