/*
 * Checks the messages service by running it against a simulated site that keeps conversations and
 * records the requests it gets. Before each test a student is logged in and the two shared
 * variables are set. A test then prepares the site's state, its failures or the connection, calls
 * the service, and looks at the result, the recorded requests or what is stored on the device.
 * Preparation has to come first, as the service acts on what the site and the connection are like
 * at the time of the call.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { addConversation, addMessage, INDIVIDUAL, messagingOf } from '../../../../demo-site/messages/messaging';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUser } from '@/core/features/user/services/user';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MESSAGES_MEMBER_INFO_CHANGED } from '../constants';
import { ADDON_MESSAGES_SCHEMA } from './database';
import { AddonMessages, AddonMessagesProvider } from './messages';
import { AddonMessagesOffline } from './messages-offline';

/**
 * These ids have to agree with the demo site's own data. This one is the logged-in student, which
 * is why requests carry a userid of '3'.
 */
const ADA = 3;
const TEACHER = 4;
const MEI = 5;
const SAMUEL = 6;
const LENA = 7;
/**
 * Has to hold more than fifty messages, as the paging test expects a full first page and more to
 * load.
 */
const LONG = 2;
const WITH_TEACHER = 3;
const BETWEEN = 'core_message_get_conversations';
let demoSite: DemoSite;
let site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [ADDON_MESSAGES_SCHEMA, USER_SITE_SCHEMA] }));
});

/**
 * Gives the parameters of each matching request in the order of arrival. They are recorded as the
 * site receives them, so numbers have to be compared as strings.
 */
const calls = (name: string) =>
  demoSite.received.filter((call) => call.name === `core_message_${name}`).map(({ params }) => params);

/** Makes the site one without conversations. */
async function playOldSite(): Promise<void> {
  // The function has to be missing before the site info is updated, because that is where the app
  // learns what the site offers. The record is emptied last, so that tests see only their own
  // requests.
  demoSite.missingFunctions.add(BETWEEN);
  await CoreSites.updateSiteInfo(site.getId());
  demoSite.received.length = 0;
}

describe('conversations', () => {
  // Only the first row expects the parameter: it needs both the newer release and type 1. The
  // limit of 51 is one more than a page of 50, which shows whether another page follows.
  it.each([
    ['4.3', 1, 'true'],
    ['4.3', 2, undefined],
    ['3.6', 1, undefined],
  ])('of %s and type %i merge what one writes to oneself: %s', async (release, type, mergeself) => {
    site.setInfo({ ...site.getInfo()!, version: release === '3.6' ? '2018120300' : '2023100900' });
    await AddonMessages.getConversations(type);
    expect(calls('get_conversations')).toEqual([
      { userid: '3', limitfrom: '0', limitnum: '51', type: String(type), ...(mergeself && { mergeself }) },
    ]);
  });

  it('are listed and opened, though the site sends null instead of empty lists', async () => {
    // Bound before the spy replaces the method, as the mock would otherwise call itself without
    // end.
    const run = demoSite.run.bind(demoSite);
    // The replacer visits the answer at every depth, so the lists inside each conversation become
    // null as well as those at the top.
    vi.spyOn(demoSite, 'run').mockImplementation((...call) =>
      JSON.parse(
        JSON.stringify(run(...call), (key, value: unknown) => (['members', 'messages'].includes(key) ? null : value)),
      ),
    );
    const { conversations } = await AddonMessages.getConversations();
    const opened = await AddonMessages.getConversationMessages(LONG);
    const empty = { members: [], messages: [] };
    expect([...conversations, opened]).toMatchObject([...conversations.map(() => empty), empty]);
    // Without this, an empty list of conversations would pass the comparison above and prove
    // nothing about them.
    expect(conversations.length).toBeGreaterThan(1);
  });

  it("are asked for without that when the site doesn't know it", async () => {
    // Only one request is refused, so the names expected below have to come from a second one.
    demoSite.failNext('invalidparameter', { functionName: BETWEEN });
    const { conversations } = await AddonMessages.getConversations(1, false);
    expect(conversations.map(({ name }) => name)).toEqual(['Tomás Ribeiro', 'Samuel Okafor', 'Mei Lin']);
    expect(conversations[0]).toMatchObject({
      userid: TEACHER,
      lastmessage: '<p>And bring the model. <b>All</b> of it.</p>',
      sentfromcurrentuser: false,
    });
  });

  it('come in pages of fifty', async () => {
    const state = messagingOf(demoSite);
    // People repeat here: indexes 0, 20 and 40 all pair Ada with user 20. A page of 50 with more
    // to load takes at least 51 conversations, so these 47 rely on four or more that the site
    // already has.
    for (let index = 0; index < 47; index++)
      addMessage(state, addConversation(state, INDIVIDUAL, [ADA, 20 + (index % 20)]), ADA, 'Hi', index);
    const first = await AddonMessages.getConversations(INDIVIDUAL);
    expect([first.conversations.length, first.canLoadMore]).toEqual([50, true]);
    expect(await AddonMessages.getConversations(INDIVIDUAL, undefined, 50)).toMatchObject({ canLoadMore: false });
  });

  it('keep only the newest page of messages for later', async () => {
    const { messages, canLoadMore } = await AddonMessages.getConversationMessages(LONG);
    // The remainder of 0 shows that times are whole seconds given in milliseconds.
    expect([messages.length, canLoadMore, messages[0].timecreated % 1000]).toEqual([50, true, 0]);
    // Read once while there is a connection, so that the failure at the end shows that this page
    // wasn't kept, not that it was never asked for.
    await AddonMessages.getConversationMessages(LONG, { limitFrom: 50 });
    playConnection('none');
    await AddonMessages.invalidateConversationMessages(LONG);
    expect((await AddonMessages.getConversationMessages(LONG)).messages).toHaveLength(50);
    await expect(AddonMessages.getConversationMessages(LONG, { limitFrom: 50 })).rejects.toThrow();
  });

  it('are sorted by their last messages, and messages by time with those that wait at the end', () => {
    const of = (id: number, lastmessagedate?: number) => ({ id, lastmessagedate }) as never;
    // The date 9 comes first, then the two with 5, the higher id before the lower, and last the
    // one without a date.
    expect(AddonMessages.sortConversations([of(1), of(2, 5), of(3, 9), of(4, 5)]).map(({ id }) => id)).toEqual([
      3, 4, 2, 1,
    ]);
    const messages = [
      { id: 2, timecreated: 5 },
      { timecreated: 1, pending: true },
      { id: 1, timecreated: 5 },
      { id: 3, timecreated: 2 },
    ];
    // Messages with the same time go by ascending id, so 1 comes before 2. The pending one is last
    // though its time is the earliest.
    expect(AddonMessages.sortMessages(messages).map(({ id }) => id)).toEqual([3, 1, 2, undefined]);
  });
});

describe('sending', () => {
  const conversation = { id: WITH_TEACHER, name: 'Tomás' };
  const send = async (text: string) => (await AddonMessages.sendMessageToConversation(conversation, text)).sent;

  it('is done at once, and in order', async () => {
    // All three are started without waiting for one another, so the order on the site depends on
    // the service and not on the caller.
    const sent = await Promise.all(['one', 'two', 'three'].map(send));
    expect(sent).toEqual([true, true, true]);
    expect(
      messagingOf(demoSite)
        .conversations[WITH_TEACHER - 1].messages.slice(-3)
        .map(({ text }) => text),
    ).toEqual(['<p>one</p>', '<p>two</p>', '<p>three</p>']);
  });

  it('waits for a connection, and then for those that have waited longer', async () => {
    playConnection('none');
    const { sent, message } = await AddonMessages.sendMessageToConversation(conversation, 'one');
    const [stored] = await AddonMessagesOffline.getConversationMessages(WITH_TEACHER, ADA);
    expect([sent, message]).toEqual([false, { id: -1, useridfrom: ADA, text: 'one', timecreated: stored.timecreated }]);
    expect(stored).toMatchObject({
      pending: true,
      deviceoffline: 1,
      useridfrom: ADA,
      conversation: { name: 'Tomás', isfavourite: 0 },
    });
    playConnection('wifi');
    // There is a connection again, but 'one' still waits. Sending 'two' now would put it ahead, so
    // it is stored too and no request goes out.
    expect([await send('two'), calls('send_messages_to_conversation')]).toEqual([false, []]);
  });

  it("keeps nothing that the site doesn't want, and everything else", async () => {
    demoSite.failNext('nope', { message: 'No!', functionName: 'core_message_send_messages_to_conversation' });
    await expect(send('one')).rejects.toThrow('No!');
    expect(await AddonMessagesOffline.getAllMessages()).toEqual([]);
    // An answer that isn't from the web service doesn't say that the message was refused, so it is
    // kept. It is not marked as written offline, since there was a connection.
    demoSite.rubbish = '<html>';
    expect(await send('two')).toBe(false);
    expect(await AddonMessagesOffline.getAllMessages()).toMatchObject([{ text: 'two', deviceoffline: 0 }]);
  });

  it('to a person tells why it is refused', async () => {
    // The entry '7:3' makes the site refuse what Ada writes to Lena.
    messagingOf(demoSite).blocked.add(`${LENA}:${ADA}`);
    await expect(AddonMessages.sendMessage(LENA, 'Hi')).rejects.toMatchObject({
      errorcode: 'sendmessageerror',
      message: expect.stringContaining('contacts') as string,
    });
    expect(await AddonMessages.sendMessage(SAMUEL, 'Hi')).toMatchObject({ sent: true, message: { conversationid: 4 } });
  });

  it('ends for a deleted conversation', async () => {
    playConnection('none');
    await send('one');
    playConnection('wifi');
    await AddonMessages.deleteConversation(WITH_TEACHER);
    expect(await AddonMessagesOffline.getAllMessages()).toEqual([]);
  });
});

describe('people', () => {
  // Has to be called before the action under test, as events triggered earlier are not recorded.
  const listen = () => {
    const told = vi.fn();
    CoreEvents.on(ADDON_MESSAGES_MEMBER_INFO_CHANGED, told, site.getId());
    return told;
  };

  it('are shown as blocked only when the site has done it', async () => {
    const told = listen();
    demoSite.failNext('nope', { functionName: 'core_message_block_user' });
    await expect(AddonMessages.blockContact(MEI)).rejects.toThrow();
    expect(told).not.toHaveBeenCalled();

    // The site has already blocked the person when clearing the cache fails. The caller gets the
    // error, yet listeners must still be told once, or they would go on showing the old state.
    vi.spyOn(TestBed.inject(AddonMessagesProvider), 'invalidateAllMemberInfo').mockRejectedValueOnce(new Error('Full'));
    await expect(AddonMessages.blockContact(MEI)).rejects.toThrow('Full');
    expect(told.mock.calls).toEqual([[{ userId: MEI, userBlocked: true, siteId: site.getId() }]]);
    expect(await AddonMessages.isBlocked(MEI)).toBe(true);
  });

  it('become contacts when they have asked and the user agrees', async () => {
    expect(await AddonMessages.isContact(LENA)).toBe(false);
    expect((await AddonMessages.getContactRequests()).requests.map(({ id }) => id)).toContain(LENA);
    await AddonMessages.confirmContactRequest(LENA);
    expect(calls('confirm_contact_request')).toEqual([{ userid: '7', requesteduserid: '3' }]);
    // One request is left after this one was confirmed, so the count must not come from an answer
    // stored earlier.
    expect([await AddonMessages.isContact(LENA), await AddonMessages.getContactRequestsCount()]).toEqual([true, 1]);
    expect((await AddonMessages.getUserContacts()).contacts.map(({ id }) => id)).toEqual([MEI, SAMUEL, LENA]);
    await expect(AddonMessages.createContactRequest(ADA)).rejects.toThrow('You know yourself already.');
  });

  it('are found, with their messages', async () => {
    const { contacts, nonContacts, canLoadMoreNonContacts } = await AddonMessages.searchUsers('a', 0, 3);
    expect([contacts.length, nonContacts.length, canLoadMoreNonContacts]).toEqual([1, 3, true]);
    expect((await AddonMessages.searchMessages('ruler?')).messages[0]).toMatchObject({
      userid: SAMUEL,
      conversationid: 4,
    });
  });
});

describe('a site without conversations', () => {
  /** Gives Ada and Lena a discussion with so many messages of each. */
  const write = (received: number, sent: number): void => {
    const state = messagingOf(demoSite);
    const conversation = addConversation(state, INDIVIDUAL, [ADA, LENA]);
    // Received messages come first, then sent ones, a second apart. The text is the index, so
    // after 2 received and 1 sent the newest message is '2'.
    for (let index = 0; index < received + sent; index++)
      addMessage(state, conversation, index < received ? LENA : ADA, `${index}`, Date.now() / 1000 - 500 + index);
    conversation.readUntil.set(ADA, state.lastMessageId).set(LENA, state.lastMessageId);
  };

  // Received and sent messages are asked for separately, 50 at most each. A full answer counts as
  // having more, even if nothing follows, as in the first row. With 30 and 20 neither is full, so
  // the 50 are all there is, while 40 and 30 make 70 and are cut.
  it.each([
    [50, 0, 50, true],
    [30, 20, 50, false],
    [40, 30, 50, true],
    [3, 2, 5, false],
  ])('%i messages received and %i sent: %i, more: %s', async (received, sent, count, more) => {
    write(received, sent);
    await playOldSite();
    const { messages, canLoadMore } = await AddonMessages.getDiscussion(LENA);
    expect([messages.length, canLoadMore]).toEqual([count, more]);
    expect(calls('get_messages').every(({ limitnum }) => limitnum === '50')).toBe(true);
  });

  it('shows the newest message with each person', async () => {
    write(2, 1);
    await playOldSite();
    await CoreUser.storeUser(20, "Chiara D'Amico");
    playConnection('none');
    await AddonMessages.sendMessage(20, 'Later');
    playConnection('wifi');
    const discussions = await AddonMessages.getDiscussions();
    expect(discussions[LENA]).toEqual({
      fullname: 'Lena Vogel',
      profileimageurl: expect.any(String) as string,
      message: expect.objectContaining({ message: '2', pending: false }) as object,
    });
    expect(discussions[SAMUEL].unread).toBe(true);
    // Nothing but the waiting message is known of this person, so the name is empty and the id is
    // 0. That empty name must not replace the one stored above.
    expect(discussions[20]).toMatchObject({ fullname: '', message: { id: 0, message: 'Later', pending: true } });
    // The names are stored without the caller waiting for it, so the check is repeated until it
    // succeeds.
    await vi.waitFor(async () => expect((await CoreUser.getUserFromLocalDb(LENA)).fullname).toBe('Lena Vogel'));
    expect((await CoreUser.getUserFromLocalDb(20)).fullname).toBe("Chiara D'Amico"); // nobody has overwritten the name
  });

  it('counts, blocks and knows contacts in its own way', async () => {
    await playOldSite();
    demoSite.missingFunctions.add('core_message_block_user');
    // The info is updated again because the block function was removed after the update in
    // playOldSite.
    await CoreSites.updateSiteInfo(site.getId());
    expect(await AddonMessages.getUnreadConversationCounts()).toEqual({
      favourites: 0,
      individual: 2,
      group: 0,
      self: 0,
    });
    expect([await AddonMessages.isContact(MEI), await AddonMessages.isBlocked(MEI)]).toEqual([true, false]);
    await AddonMessages.blockContact(MEI);
    // Mei was a contact before. Once blocked, she is listed only among the blocked, and Samuel
    // alone remains online.
    expect(await AddonMessages.getAllContacts()).toMatchObject({ online: [{ id: SAMUEL }], blocked: [{ id: MEI }] });
  });
});
