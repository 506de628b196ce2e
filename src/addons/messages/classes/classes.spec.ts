/*
 * Tests the classes behind the pages of messages: the list of bubbles, the read state, the changes
 * to a person, the footer and the sections of conversations. The tests of the read state share a
 * pattern: they merge messages into a list, tell the state about it, and look at the marked
 * position, the calls to the provider or the events. Each test starts with a new log-in as the
 * same student, whose id is `ME`.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import {
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
  ADDON_MESSAGES_NEW_MESSAGE,
  ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
} from '../constants';
import { ADDON_MESSAGES_SCHEMA } from '../services/database';
import { AddonMessagesProvider } from '../services/messages';
import type { AddonMessagesConversationMember, AddonMessagesOfflineMessage } from '../types';
import { AddonMessagesConversationOption } from './conversation-option';
import { getFooter } from './footer-type';
import { changeMember } from './member-actions';
import { type AddonMessagesListedMessage, AddonMessagesMessageList } from './message-list';
import { AddonMessagesOpenConversation } from './open-conversation';
import { AddonMessagesReadState } from './read-state';

const ME = 3;
const MEI = 5;
const LENA = 7;
const DAY = 86_400_000;
let siteId: string;
beforeEach(async () => {
  siteId = (await useLoggedInSite('student', { schemas: [ADDON_MESSAGES_SCHEMA, USER_SITE_SCHEMA] })).site.getId();
});

/**
 * The time defaults to the id, so ascending ids also give ascending times unless a test passes its
 * own.
 */
const message = (
  id: number | undefined,
  useridfrom: number,
  timecreated = id ?? 0,
  more = {},
): AddonMessagesListedMessage => ({ id, useridfrom, text: `Text ${id}`, timecreated, ...more });

test('what is listed stays, and only the rest comes and goes', () => {
  const list = new AddonMessagesMessageList({ isGroup: false, members: {} }, ME);
  // `merge` answers how many new messages others have written: 1 and 3 count here, the user's own
  // 2 doesn't.
  expect(list.merge([message(1, MEI), message(2, ME), message(3, MEI)])).toBe(2);
  const [first] = list.messages;
  const { version } = list;
  // Merging the same messages again adds nothing and leaves `version` alone, so whoever watches it
  // sees no change.
  expect([list.merge([message(1, MEI), message(2, ME), message(3, MEI)]), list.version]).toEqual([0, version]);

  const sending = message(-1, ME, 9, { pending: true, text: 'Hi <img src=x onerror=alert(1)>' });
  list.addMessage(sending, false);
  expect(sending.shownText).toBe('Hi <img src="x">');
  // Message 4 is the only new one. Messages 2 and 3 and the pending one go, as the site hasn't
  // sent them again, while message 1 stays the same object. The order follows the time, not the
  // order of arrival.
  expect([
    list.merge([message(4, MEI), message(1, MEI)]),
    list.messages.map(({ id }) => id),
    list.messages[0] === first,
  ]).toEqual([1, [1, 4], true]);
  // the page is full
  expect([list.merge([message(2, MEI), message(4, MEI)], true), list.messages.map(({ id }) => id)]).toEqual([
    1,
    [1, 2, 4],
  ]);

  // Once sent, the message gets the id 5 by `update`. The next merge has to recognise it by that
  // id and keep the object instead of putting a second one beside it.
  list.addMessage(sending, false);
  list.update(sending, { id: 5, text: '<p>Hi</p>', pending: false });
  list.merge([message(1, MEI), message(5, ME, 9)]);
  expect(list.messages[1]).toBe(sending);
});

test("bubbles show what the ones beside them don't", () => {
  const list = new AddonMessagesMessageList({ isGroup: true, members: { [MEI]: {}, [LENA]: {} } }, ME);
  // Messages 3 to 5 share one time, so only their ids put them in order. The pending one comes
  // last although its time is the earliest.
  list.merge([
    message(1, MEI),
    message(2, MEI),
    message(3, MEI, DAY),
    message(4, LENA, DAY),
    message(5, ME, DAY),
    message(undefined, ME, 1, { pending: true }),
  ]);
  // Each text holds date, user data and tail as digits. Message 2 gives "001": it has the day and
  // the writer of message 1, but ends a run because a date follows. Message 5 has a tail although
  // the user wrote the next one too, since a date comes between them. The user's own messages show
  // no user data.
  expect(
    list.messages.map(({ showDate, showUserData, showTail }) =>
      [showDate, showUserData, showTail].map(Number).join(''),
    ),
  ).toEqual(['110', '001', '111', '011', '001', '101']);
});

// Counted from the end over what others wrote: with 3 unread among 1, 2, 4 and 5 these are 5, 4
// and 2, so 2 is marked. With 5 unread but only 3 listed the result is -1, and with none unread it
// is 0.
test.each([
  [3, [1, 2, 4, 5], 2],
  [5, [1, 2, 4], -1],
  [0, [1], 0],
])('of a conversation with %i unread messages, the first one is marked', async (unreadcount, ids, expected) => {
  const open = new AddonMessagesOpenConversation(2);
  const list = new AddonMessagesMessageList(open, ME);
  const state = new AddonMessagesReadState(open, list, siteId);
  await open.getConversation();
  // Set after the conversation was read, or the count from the site would replace it.
  open.conversation!.unreadcount = unreadcount;
  list.merge([...ids.map((id) => message(id, MEI)), message(9, ME)]);
  state.messagesChanged(ME);
  expect(state.unreadMessageFrom).toBe(expected);
});

test('the unread conversations are counted again after one was read, also without a list of them', async () => {
  const open = new AddonMessagesOpenConversation(2);
  await open.getConversation();
  open.conversation!.unreadcount = 1;
  // Listening starts before the state is told anything, so the event can't come too early. If it
  // never comes, the promise stays open and the test runs into its time limit.
  const counted = new Promise<number>((resolve) =>
    CoreEvents.on(ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS, ({ individual }) => resolve(individual)),
  );
  new AddonMessagesReadState(open, new AddonMessagesMessageList(open, ME), siteId).messagesChanged(ME);
  expect(await counted).toBeGreaterThanOrEqual(0);
});

test('a conversation is marked as read when there is something new, not at each look', async () => {
  const open = new AddonMessagesOpenConversation(2);
  await open.getConversation();
  open.conversation!.unreadcount = 1;
  const list = new AddonMessagesMessageList(open, ME);
  const state = new AddonMessagesReadState(open, list, siteId);
  const marked = vi
    .spyOn(TestBed.inject(AddonMessagesProvider), 'markAllConversationMessagesRead')
    .mockResolvedValue(undefined);
  const calls: number[] = [];
  // The numbers stand for how many new messages each round reports. The first round marks, the
  // second has nothing new or unread, and the third marks again although the unread count is
  // already 0. That makes 1, 1 and 2 calls in total.
  for (const added of [1, 0, 1]) {
    list.merge([message(calls.length + 1, MEI)]);
    state.messagesChanged(ME, added);
    // Waits until the first marking has reset the count; otherwise the second round could mark
    // because of the old 1.
    await vi.waitFor(() => expect(open.conversation?.unreadcount).toBe(0));
    calls.push(marked.mock.calls.length);
  }
  expect(calls).toEqual([1, 1, 2]);
});

test('what somebody has written while the user was writing is read, too', async () => {
  const open = new AddonMessagesOpenConversation(2);
  await open.getConversation();
  open.conversation!.unreadcount = 0;
  const list = new AddonMessagesMessageList(open, ME);
  const state = new AddonMessagesReadState(open, list, siteId);
  const marked = vi
    .spyOn(TestBed.inject(AddonMessagesProvider), 'markAllConversationMessagesRead')
    .mockResolvedValue(undefined);
  state.messagesChanged(ME, list.merge([message(1, MEI), message(5, ME)]));
  // Message 4 lands before the user's own message 5, so the last message is the same as before.
  // Only the number that `merge` returns tells that there is something new.
  state.messagesChanged(ME, list.merge([message(1, MEI), message(4, MEI), message(5, ME)]));
  expect(marked).toHaveBeenCalledOnce();
});

test('a last message is announced once, and so is that there is none', () => {
  const told = vi.fn();
  const open = new AddonMessagesOpenConversation(2);
  const list = new AddonMessagesMessageList(open, ME);
  CoreEvents.on(ADDON_MESSAGES_NEW_MESSAGE, (event) => told(event.message, event.timecreated));
  const state = new AddonMessagesReadState(open, list, siteId);
  // Five rounds give three events: a repeated state is silent, while an empty list is announced
  // with no text and the time 0, even in the first round.
  for (const messages of [[], [], [message(1, ME)], [message(1, ME)], []]) {
    list.merge(messages);
    state.messagesChanged(ME);
  }
  expect(told.mock.calls).toEqual([
    [undefined, 0],
    ['Text 1', 1],
    [undefined, 0],
  ]);
});

test('who shows a person asks again how things stand when the site refuses to change them', async () => {
  const told = vi.fn();
  CoreEvents.on(ADDON_MESSAGES_MEMBER_INFO_CHANGED, told);
  // Replaced so that no dialog opens, and its calls can be counted.
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  // she hasn't asked
  await changeMember('confirmContactRequest', { id: MEI, fullname: 'Mei' } as AddonMessagesConversationMember, vi.fn());
  // The event names only the person and the site, not a new state, so listeners have to read that
  // themselves.
  expect([showError.mock.calls.length, told.mock.calls]).toEqual([1, [[{ userId: MEI, siteId }]]]);
});

const asked = { contactrequests: [{ userid: ME, requesteduserid: MEI }] };
const asks = { contactrequests: [{ userid: MEI, requesteduserid: ME }] };
// Shows which condition wins when several hold. A block comes before a request from the other
// person, and that request before `canmessage`, unless the two are contacts already. The user's
// own request matters only while messages can't be sent.
test.each([
  [undefined, 'message'],
  [{ isblocked: true, ...asks }, 'blocked'],
  [{ canmessage: true, ...asks }, 'requestReceived'],
  [{ canmessage: true, ...asked }, 'message'],
  [asked, 'requestSent'],
  [{ requirescontact: true }, 'requiresContact'],
  [{}, 'unable'],
  [{ canmessage: true, iscontact: true, ...asks }, 'message'],
])('below a conversation with %j stands "%s"', (member, type) => {
  expect(getFooter(member && ({ id: MEI, ...member } as AddonMessagesConversationMember), ME).type).toBe(type);
});

test('the next page of conversations begins after those that the site has sent, and repeats none', () => {
  const option = new AddonMessagesConversationOption('individual', '', '', 1);
  const page = (...ids: number[]) => ids.map((id) => ({ id })) as never[];
  option.setPage(page(1, 2, 3), true, false);
  option.conversations.unshift(...page(0)); // these messages only wait on the device
  expect(option.offset).toBe(3);
  // The new conversation has moved the rows on the site down by one, so 3 comes a second time. It
  // isn't listed twice, yet it counts for the offset: 3 + 2 = 5.
  option.setPage(page(3, 4), false, true); // somebody has written meanwhile
  expect([option.conversations.map(({ id }) => id), option.offset]).toEqual([[0, 1, 2, 3, 4], 5]);
});

test('what waits is shown in the rows of its conversations, or in new ones', async () => {
  const individual = new AddonMessagesConversationOption('individual', '', '', 1);
  const favourites = new AddonMessagesConversationOption('favourites', '', '');
  individual.conversations = [
    { id: 12, userid: LENA, lastmessage: 'Site', lastmessagedate: 100 },
    { id: 13, userid: 20, lastmessage: 'Site', lastmessagedate: 100 },
  ] as never;
  // Waiting messages have their time in milliseconds, the rows in seconds: 50,000 is 50 and thus
  // older than the row's 100. Conversation 12 shows its message nevertheless, as messages with a
  // conversation id replace one from the site whatever its date. For person 20 the dates are
  // compared, and "Site" stays.
  const messages = [
    { conversationid: 12, text: 'Old, but waits', timecreated: 50_000 },
    { touserid: 20, text: 'Older', timecreated: 50_000 },
    { touserid: MEI, text: 'One', timecreated: 1000 },
    { touserid: MEI, text: 'Two', timecreated: 2000 },
    { conversationid: 14, text: 'Star', timecreated: 3000, conversation: { name: 'Best', isfavourite: 1, type: 1 } },
  ] as AddonMessagesOfflineMessage[];
  await individual.loadOfflineMessages(messages);
  await favourites.loadOfflineMessages(messages);
  // Mei has no row yet, so she gets a single new one with the id 0 and the later of her two
  // messages. Conversation 14 is missing here because its stored data makes it a favourite.
  expect(individual.conversations.map(({ id, name, lastmessage }) => [id, name, lastmessage])).toEqual([
    [0, 'Mei Lin', 'Two'],
    [12, undefined, 'Old, but waits'],
    [13, undefined, 'Site'],
  ]);
  expect(favourites.conversations).toMatchObject([{ id: 14, name: 'Best', isfavourite: true, lastmessage: 'Star' }]);
});
