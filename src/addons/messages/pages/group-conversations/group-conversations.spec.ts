/*
 * Runs the page of the conversations in a real browser against a demo site. The tests change the
 * state of that site directly, as if other people or another device had done it, so the page gets
 * no event from the change itself. It learns of it when the unread conversations are counted again
 * and the number differs from its rows. As loading takes time, the checks are repeated until the
 * page shows what is expected.
 */
import { TestBed } from '@angular/core/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addMessage, findBetween, messagingOf } from '../../../../../demo-site/messages/messaging';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { ADDON_MESSAGES_READ_CHANGED, AddonMessagesConversationType } from '../../constants';
import { AddonMessages } from '../../services/messages';
import { AddonMessagesMainMenuHandler } from '../../services/handlers/mainmenu';
import { useMessagePages } from '../../testing';

/** Counts again and again, as the app does every few minutes: one count may share the answer of another before it. */
const waitCounting = (check: () => void): Promise<void> =>
  vi.waitFor(async () => {
    // Run in the zone, so that Angular notices what the count changes. A check that throws makes
    // waitFor count once more.
    await Zone.run(() => AddonMessagesMainMenuHandler.refreshBadge());
    check();
  });

test('a conversation is only marked in the list while it is open', async () => {
  // Registered before the size changes, so the narrow screen comes back even if the test fails.
  onTestFinished(() => page.viewport(412, 839));
  await page.viewport(1024, 768);
  const { app } = await useMessagePages('teacher');
  const marked = (): number => app.querySelectorAll('[aria-current=page]').length;

  await CoreNavigator.navigate('/main/messages/group-conversations/discussion/6');
  await vi.waitFor(() => expect(marked()).toBe(1));
  // This address has no ids, and the page then keeps its old selection. The mark has to go because
  // no conversation is open in the split view any more.
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(marked()).toBe(0));
});

test('a message that is counted is also in the list, which stays as long as it was', async () => {
  const { demoSite, app } = await useMessagePages('student');
  const [ada, aino, samuel] = ['student', 'aino', 'samuel'].map((name) => demoSite.user(name).id);
  const state = messagingOf(demoSite);
  // Times fall from 999999999 to 999999940, so "Hello 60" ends up below the other 59. Each message
  // is marked as read by its own id, which keeps these rows out of the unread number.
  for (let index = 1; index <= 60; index++) {
    const from = demoSite.user(`crowd${index}`).id;
    const conversation = findBetween(state, ada, from, true)!;
    conversation.readUntil.set(ada, addMessage(state, conversation, from, `Hello ${index}`, 1e9 - index).id);
  }
  await CoreNavigator.navigate('/main/messages/group-conversations');
  // Scrolling to the last row makes the list load its next part, until the oldest message has
  // arrived.
  const last = await vi.waitUntil(() => {
    const row = app.querySelector('addon-messages-row:last-of-type');
    row?.scrollIntoView();
    return row?.textContent.includes('Hello 60') && row;
  });

  // the number stays the same, as another conversation was read meanwhile
  const { id: conversationId } = findBetween(state, ada, samuel)!;
  await AddonMessages.markAllConversationMessagesRead(conversationId);
  // Sets the row to read without fetching the list. If two were unread, the site counts two again
  // after the next message, while the rows show only one, and this difference makes the page load
  // again.
  CoreEvents.trigger(ADDON_MESSAGES_READ_CHANGED, { conversationId }, CoreSites.getCurrentSiteId());
  addMessage(state, findBetween(state, ada, aino, true)!, aino, 'Are you there?', Date.now() / 1000);
  await waitCounting(() => expect(app.textContent).toContain('Are you there?'));
  // It is still the same element, so the list was not cut back to its first part in between.
  expect(last.isConnected).toBe(true);
});

test('what was read on another device is read in the list, and hides no newer message', async () => {
  const { demoSite, app } = await useMessagePages('student');
  const [ada, aino] = ['student', 'aino'].map((name) => demoSite.user(name).id);
  const state = messagingOf(demoSite);
  const unread = (): number => app.querySelectorAll('addon-messages-row ion-badge').length;
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(unread()).toBeGreaterThan(0));

  // The last message of each conversation becomes the point up to which Ada has read, or 0 if
  // there is none. The page still shows its badges until the next count.
  for (const { messages, readUntil } of state.conversations) readUntil.set(ada, messages.at(-1)?.id ?? 0);
  await waitCounting(() => expect(unread()).toBe(0));
  addMessage(state, findBetween(state, ada, aino, true)!, aino, 'Are you there?', Date.now() / 1000);
  await waitCounting(() => expect(app.textContent).toContain('Are you there?'));
});

test('without a line, a section opens that the device has', async () => {
  const { demoSite, app } = await useMessagePages('student');
  const [ada, aino] = ['student', 'aino'].map((name) => demoSite.user(name).id);
  const state = messagingOf(demoSite);
  const conversation = findBetween(state, ada, aino, true)!;
  addMessage(state, conversation, aino, 'Are you there?', Date.now() / 1000);
  await CoreNavigator.navigate('/main/messages/group-conversations');
  // The section has to be loaded once with a connection, as the end of the test expects it from
  // the device.
  await vi.waitFor(() => expect(app.textContent).toContain('Are you there?'));

  // the groups are not stored, and would open now, as nobody among the people has written any more
  const { conversations } = await AddonMessages.getConversations(AddonMessagesConversationType.INDIVIDUAL);
  // With nothing unread among the individual conversations, getFirstOption prefers the groups if
  // there are any.
  await Promise.all(conversations.map(({ id }) => AddonMessages.markAllConversationMessagesRead(id)));
  await AddonMessages.refreshUnreadConversationCounts();
  // Leaves the list, so that the later visit has to decide again which section opens.
  await CoreNavigator.navigate('/main/messages/contacts', { reset: true });
  await vi.waitFor(() => expect(app.querySelector('page-addon-messages-contacts ion-item')).toBeTruthy());
  playConnection('none');
  // The page reports its loading errors through this method. It is replaced, so that a call is
  // recorded and no dialog opens.
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  await CoreNavigator.navigate('/main/messages/group-conversations', { reset: true });
  await vi.waitFor(() => expect(app.textContent).toContain('Are you there?'));
  expect(showError).not.toHaveBeenCalled();
});
