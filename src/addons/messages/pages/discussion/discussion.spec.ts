/*
 * Tests what the discussion page shows when parts of a conversation come from the device, from a
 * slow site or not at all, and where it marks new messages. Before each test, useMessagePages
 * signs in a student and gives the demo site and the app's element. The tests then disturb the
 * site through its switches or through spies, navigate to a conversation, and wait for the text or
 * the elements to appear.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { messagingOf } from '../../../../../demo-site/messages/messaging';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils, CoreUtilsProvider } from '@/core/services/utils';
import { AddonMessages, AddonMessagesProvider } from '../../services/messages';
import { AddonMessagesOffline } from '../../services/messages-offline';
import { useMessagePages } from '../../testing';

/**
 * Ids of conversations on the demo site. They count from 1, so conversation 3 is at index 2 of its
 * array.
 */
const WITH_TEACHER = 3;
const WITH_SAMUEL = 4;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  ({ demoSite, app } = await useMessagePages('student'));
});

test('shows in a conversation also what was written to the person before it was known', async () => {
  // The message is saved for the person and not for the conversation, so the page has to find it
  // through the other member.
  const { members } = messagingOf(demoSite).conversations[WITH_TEACHER - 1];
  await AddonMessagesOffline.saveMessage(
    members.find((id) => id !== demoSite.user('student').id)!,
    'From the train',
  );
  await CoreNavigator.navigate(`/main/messages/discussion/${WITH_TEACHER}`);
  await vi.waitFor(() => expect(app.querySelector('addon-messages-bubbles')?.textContent).toContain('From the train'));
});

test('on a bad line, a conversation opens with what the device has of it, and with what is on its way', async () => {
  const path = `/main/messages/discussion/${WITH_TEACHER}`;
  const textOfPage = (): string => app.querySelector('page-addon-messages-discussion')?.textContent ?? '';
  // the device doesn't know the other person yet
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  // Only the call for the member fails, so the messages are still read and stored, while the other
  // person stays unknown.
  demoSite.failNext('dberror', { functionName: 'core_message_get_member_info' });
  await CoreNavigator.navigate(path);
  await vi.waitFor(() => expect(textOfPage()).toContain('And bring the model.'));
  await CoreNavigator.navigate('/main/messages/contacts', { reset: true });
  // The first page has to be gone, or its text would satisfy the check after the second visit.
  await vi.waitFor(() => expect(textOfPage()).toBe(''));

  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'wait').mockResolvedValue(undefined); // pauses take no time in the tests
  // The site's answers now come too late for the test, so what appears has to come from the
  // device.
  demoSite.delay = 60_000;
  // Not awaited, as the message has to be still on its way when the page opens.
  void AddonMessages.sendMessageToConversation({ id: WITH_TEACHER }, 'I have it');
  await CoreNavigator.navigate(path);
  // Checks the order too: the stored message comes before the one being sent. The s flag lets the
  // dot match line breaks between them.
  await vi.waitFor(() => expect(textOfPage()).toMatch(/And bring the model.*I have it/s));
  expect(app.querySelector('page-addon-messages-discussion textarea')).not.toBeNull();
});

test.each([
  ['says nothing of the other person, if it has the messages', true],
  ['says that the messages are missing', false],
])('without a line, a conversation %s', async (_, isStored) => {
  const path = `/main/messages/discussion/${WITH_TEACHER}`;
  const count = (): number => app.querySelectorAll('addon-messages-bubbles core-message').length;
  // A first visit with a line puts the messages on the device. Without it, the page has nothing to
  // fall back on.
  if (isStored) {
    await CoreNavigator.navigate(path);
    await vi.waitFor(() => expect(count()).toBeGreaterThan(1));
    await CoreNavigator.navigate('/main/messages/contacts', { reset: true });
    await vi.waitFor(() => expect(count()).toBe(0));
  }
  demoSite.offline = true;
  const readMember = vi
    .spyOn(TestBed.inject(AddonMessagesProvider), 'getMemberInfo')
    .mockRejectedValue(new CoreNetworkError());
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  await CoreNavigator.navigate(path);
  // With stored messages no error is expected, so there is none to wait for. The failing request
  // for the member shows instead that the page has got that far.
  await vi.waitFor(() => expect(isStored ? readMember : showError).toHaveBeenCalled());
  await CoreUtils.nextTicks(10); // until the error has reached the page
  // the page before may tell of its own troubles
  const told = showError.mock.calls.filter(([, text]) => text === 'addon.messages.errorwhileretrievingmessages');
  expect([count() > 1, told.length]).toEqual(isStored ? [true, 0] : [false, 1]);
});

test.each([
  ['older ones', WITH_TEACHER],
  ['no others', WITH_SAMUEL],
])('a mark shows where the new messages of a conversation with %s begin', async (_, id) => {
  const { messages, readUntil } = messagingOf(demoSite).conversations[id - 1];
  // Leaves just the last message unread: with ids 10, 11 and 12, reading ends at 11. A
  // conversation with a single message has no second to last, so 0 is set and that message is new.
  readUntil.set(demoSite.user('student').id, messages.at(-2)?.id ?? 0);
  await CoreNavigator.navigate(`/main/messages/discussion/${id}`);
  // The selector matches a message directly after the mark, so this also checks that there is
  // exactly one such place.
  await vi.waitFor(() => expect(app.querySelectorAll('addon-messages-bubbles .unread + core-message')).toHaveLength(1));
});
