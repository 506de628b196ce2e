/*
 * Checks that messages kept on the device reach the demo site once and in order, whatever fails on
 * the way. The tests write through `AddonMessages`, or store directly through
 * `AddonMessagesOffline`, then disturb the connection, the site or the storage and run
 * `AddonMessagesSync`. Afterwards they compare two sides: what the demo site holds from Ada, and
 * what still waits on the device. Where the number of requests matters, they count what the demo
 * site has received.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { addMessage, messagingOf } from '../../../../demo-site/messages/messaging';
import type { DemoSite } from '../../../../demo-site/site';
import { GREETING } from '../../../../demo-site/text-filter';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { MAINTENANCE_CODE } from '@/protocol';
import { playConnection, restartApp, useLoggedInSite } from '@/testing/demo-site';
import { AddonMessagesConversationActions } from '../classes/conversation-actions';
import { AddonMessagesConversationSync } from '../classes/conversation-sync';
import { AddonMessagesOpenConversation } from '../classes/open-conversation';
import { ADDON_MESSAGES_AUTO_SYNCED } from '../constants';
import { ADDON_MESSAGES_SCHEMA } from './database';
import { AddonMessages } from './messages';
import { AddonMessagesOffline, AddonMessagesOfflineProvider } from './messages-offline';
import { AddonMessagesSync } from './messages-sync';

const ADA = 3;
const SAMUEL = 6;
/**
 * The id of a conversation, not of a user, though it equals Ada's. The demo site's list starts at
 * 0, so conversation 3 is found at index 2.
 */
const TEACHER = { id: 3 };
const SEND = 'core_message_send_messages_to_conversation';
let demoSite: DemoSite;
let site: CoreSite;

// The helpers below read both variables when they are called, so they follow the site that is set
// up for each test.
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [ADDON_MESSAGES_SCHEMA] }));
});

/** What Ada has written there lately. */
const written = (): string[] =>
  messagingOf(demoSite)
    .conversations[TEACHER.id - 1].messages.slice(4)
    .filter(({ useridfrom }) => useridfrom === ADA)
    .map(({ text }) => text);
/**
 * Returns the promise, so a test can start a message and do something else before it is sent.
 */
const write = (text: string) => AddonMessages.sendMessageToConversation(TEACHER, text);
const waiting = async (): Promise<string[]> => (await AddonMessagesOffline.getAllMessages()).map(({ text }) => text);

/** Writes without a connection. */
async function writeOffline(...texts: string[]): Promise<void> {
  playConnection('none');
  // One after the other, as the order of writing is what several tests check.
  for (const text of texts) await write(text);
  playConnection('wifi');
}

describe('what waits', () => {
  it('is sent once, also when the device is too full to remove it', async () => {
    await writeOffline('one');
    // Only the first removal fails. Later calls reach the real method, so the second sync can
    // clean up.
    const remove = vi
      .spyOn(TestBed.inject(AddonMessagesOfflineProvider), 'removeMessage')
      .mockRejectedValueOnce(new Error('Full'));
    await expect(AddonMessagesSync.syncDiscussion(TEACHER.id)).rejects.toThrow('Full');
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    // Two attempts to remove but one text on the site: the second sync removed the message without
    // sending it again.
    expect([remove.mock.calls.length, written(), await waiting()]).toEqual([2, ['<p>one</p>'], []]);

    // the same with one that has arrived without an answer
    demoSite.breaksAfter = SEND;
    // The demo site takes this message and then breaks off, so the app gets no answer and has to
    // keep its copy.
    await write('two');
    demoSite.offline = false;
    remove.mockRejectedValueOnce(new Error('Full'));
    await expect(AddonMessagesSync.syncDiscussion(TEACHER.id)).rejects.toThrow('Full');
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    expect([written(), await waiting()]).toEqual([['<p>one</p>', '<p>two</p>'], []]);
  });

  it('is sent in order, also what is written meanwhile', async () => {
    await writeOffline('one', 'two');
    // Neither sync is awaited before the third message is written, so all three overlap. Both
    // syncs must still report the same result.
    const syncs = [AddonMessagesSync.syncDiscussion(TEACHER.id), AddonMessagesSync.syncDiscussion(TEACHER.id)];
    const third = write('three');
    expect(await Promise.all(syncs)).toEqual([
      { warnings: [], conversationId: TEACHER.id },
      { warnings: [], conversationId: TEACHER.id },
    ]);
    // Not sent by its own call, because others were waiting before it. Yet it has arrived after
    // them and nothing is left.
    expect(await third).toMatchObject({ sent: false });
    expect([written(), await waiting()]).toEqual([['<p>one</p>', '<p>two</p>', '<p>three</p>'], []]);
  });

  // The columns are the texts stored, what the site already has, and the requests expected. One
  // message on the site accounts for one stored message: with "hi" stored twice and present once,
  // one request remains.
  it.each([
    [['hi'], ['<p>hi</p>'], 0], // the message had arrived
    [['hi', 'hi'], ['<p>hi</p>'], 1],
    [['a<br>b & c'], ['<p>a<br />b &amp; c</p>'], 0],
    [['<b>hi</b>'], ['<p>hi</p>'], 1],
    [
      ['see https://a.example :)'],
      ['<p>see <a href="https://a.example">https://a.example</a> <img src="smile.png" alt="smile"></p>'],
      0,
    ],
  ])('%j is compared with what the site has: %j', async (texts, onSite, sent) => {
    // Stored without `isBeingSent`, so `wassent` is 1: the message may have arrived, and the sync
    // has to look before sending.
    for (const text of texts) await AddonMessagesOffline.saveConversationMessage(TEACHER, text);
    const state = messagingOf(demoSite);
    for (const text of onSite) addMessage(state, state.conversations[TEACHER.id - 1], ADA, text, Date.now() / 1000);
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    expect([demoSite.received.filter(({ name }) => name === SEND).length, await waiting()]).toEqual([sent, []]);
  });

  it('is not sent again when others have written a lot since it arrived', async () => {
    await AddonMessagesOffline.saveConversationMessage(TEACHER, 'hi');
    const state = messagingOf(demoSite);
    const add = (from: number, text: string): unknown =>
      addMessage(state, state.conversations[TEACHER.id - 1], from, text, Date.now() / 1000);
    add(ADA, '<p>hi</p>');
    // Sixty newer messages bury Ada's, so a look at just the latest few would miss it and send it
    // twice.
    for (let number = 0; number < 60; number++) add(SAMUEL, `${number}`);
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    expect([demoSite.received.filter(({ name }) => name === SEND).length, await waiting()]).toEqual([0, []]);
  });

  // Equal texts must not be mistaken for each other. The first "ok" is confirmed, the second
  // arrives without an answer, the third doesn't arrive and the fourth is written without a
  // connection: four in the end, neither three nor five.
  it('is sent though the same was written a moment ago', async () => {
    await write('ok');
    demoSite.breaksAfter = SEND;
    await write('ok');
    demoSite.offline = false;
    await AddonMessagesSync.syncAllDiscussions();
    demoSite.offline = true;
    // nobody knows whether it has arrived
    await write('ok');
    demoSite.offline = false;
    await writeOffline('ok');
    await AddonMessagesSync.syncAllDiscussions();
    expect(written()).toEqual(['<p>ok</p>', '<p>ok</p>', '<p>ok</p>', '<p>ok</p>']);
  });

  it('is sent though the same was written a moment ago, also when the app ends and the site fails then', async () => {
    await write('ok');
    demoSite.offline = true;
    await write('ok');
    demoSite.offline = false;
    // A new run has lost what was remembered in memory about the first "ok". Only the `others`
    // stored with the second message can still tell them apart.
    await restartApp();
    // The failed attempt matters: `markAsSent` merges the stored `others` with the new ones. If it
    // replaced them, the next sync could take the first "ok" for the second.
    demoSite.failNext(MAINTENANCE_CODE, { functionName: SEND });
    await expect(AddonMessagesSync.syncDiscussion(TEACHER.id)).rejects.toThrow();
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    expect(written()).toEqual(['<p>ok</p>', '<p>ok</p>']);
  });

  it('reaches a person in the order in which it was written, to them or in the conversation', async () => {
    // The other member of the conversation. The same person can thus be written to in two ways,
    // which are stored in two tables.
    const userid = messagingOf(demoSite).conversations[TEACHER.id - 1].members.find((id) => id !== ADA)!;
    playConnection('none');
    await AddonMessages.sendMessage(userid, 'one');
    playConnection('wifi');
    // There is a connection again, but "one" still waits, so this must not overtake it.
    await AddonMessages.sendMessageToConversation({ ...TEACHER, userid }, 'two');
    // The first sync fails at "one". "two" must then stay back as well, or it would arrive first.
    demoSite.failNext('sitemaintenance', { functionName: 'core_message_send_instant_messages' });
    await expect(AddonMessagesSync.syncAllDiscussions()).rejects.toThrow();
    await AddonMessagesSync.syncAllDiscussions();
    expect(written()).toEqual(['<p>one</p>', '<p>two</p>']);
  });

  it('is on the device while it is being sent, in case the app is ended, and no sync sends it too', async () => {
    // Bound before the spy is set, so that the replacement can still send for real.
    const send = site.write.bind(site);
    let found: unknown;
    vi.spyOn(site, 'write').mockImplementationOnce(async (...call) => {
      // Runs in the middle of sending "one". If this sync took the message too, the site would
      // have it twice.
      await AddonMessagesSync.syncDiscussion(TEACHER.id);
      // A new provider has an empty set of messages being sent, so it lists both. The shared one
      // would leave them out as not waiting.
      found = await new AddonMessagesOfflineProvider().getAllMessages(); // as at the next start of the app
      return send(...call);
    });
    expect(await Promise.all([write('one'), write('two')])).toMatchObject([{ sent: true }, { sent: true }]);
    // "one" was marked before its request, "two" is stored but hasn't had its turn.
    expect(found).toMatchObject([
      { text: 'one', wassent: 1 },
      { text: 'two', wassent: 0 },
    ]);
    expect([written(), await waiting()]).toEqual([['<p>one</p>', '<p>two</p>'], []]);
  });

  it('is sent later also when the device could not note that it was sent', async () => {
    // Set on the prototype, so it applies to whichever instance is used. The first two attempts to
    // mark a message fail.
    vi.spyOn(AddonMessagesOfflineProvider.prototype, 'markAsSent')
      .mockRejectedValueOnce(new Error('full'))
      .mockRejectedValueOnce(new Error('full'));
    demoSite.offline = true;
    await write('one');
    demoSite.offline = false;
    await AddonMessagesSync.syncAllDiscussions();
    expect(written()).toEqual(['<p>one</p>']);
  });

  it('arrives once when the answer gets lost', async () => {
    const text = `Once: ${GREETING}`;
    demoSite.breaksAfter = SEND;
    // Without an answer the app can't claim success, although the site has the text. The sync
    // finds it there and only removes the copy.
    expect(await write(text)).toMatchObject({ sent: false });
    demoSite.offline = false;
    await AddonMessagesSync.syncDiscussion(TEACHER.id);
    expect([written(), await waiting()]).toEqual([[`<p>${text}</p>`], []]);
  });

  it('is in the conversation as soon as it is known that it has arrived, also when it was written to the person', async () => {
    const userid = messagingOf(demoSite).conversations[TEACHER.id - 1].members.find((id) => id !== ADA)!;
    // Fills the cache before the message exists, so that an outdated copy would show up at the
    // end.
    await AddonMessages.getConversationMessages(TEACHER.id);
    demoSite.breaksAfter = 'core_message_send_instant_messages';
    await AddonMessages.sendMessage(userid, 'Once');
    demoSite.offline = false;
    await AddonMessagesSync.syncAllDiscussions();
    // From here on only the cache can answer, so the message must have got there by the end of the
    // sync.
    demoSite.offline = true;
    const { messages } = await AddonMessages.getConversationMessages(TEACHER.id);
    expect(messages[0].text).toContain('Once');
  });

  it('is not sent again when it has arrived, and its author has deleted it on the site', async () => {
    demoSite.breaksAfter = SEND;
    await write('Once');
    demoSite.offline = false;
    // Without the pending copy from the device, the first message is the one on the site, which is
    // to be deleted.
    const { messages } = await AddonMessages.getConversationMessages(TEACHER.id, { excludePending: true });
    const domUtils = TestBed.inject(CoreDomUtilsProvider);
    vi.spyOn(domUtils, 'showDeleteConfirm').mockResolvedValue(undefined);
    vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
    const actions = new AddonMessagesConversationActions(new AddonMessagesOpenConversation(TEACHER.id), site.getId());
    expect(await actions.deleteMessage(messages[0])).toBe(true);
    await AddonMessagesSync.syncAllDiscussions();
    // The one request is the first, unanswered one. The text is gone from the site by now, yet the
    // sync doesn't take that as a reason to send it.
    expect([demoSite.received.filter(({ name }) => name === SEND).length, await waiting()]).toEqual([1, []]);
  });

  it('is sent although the user may not look whether it has arrived: the site says what is to become of it', async () => {
    await AddonMessagesOffline.saveConversationMessage(TEACHER, 'hi');
    // Two refusals in a row: the first stops the look at the conversation, the second answers the
    // sending itself. Only the latter drops the message, with one warning.
    demoSite.failNext('nopermissions', { functionName: 'core_message_get_conversation_messages' });
    demoSite.failNext('usercantbemessaged', { functionName: SEND });
    expect([(await AddonMessagesSync.syncDiscussion(TEACHER.id)).warnings.length, await waiting()]).toEqual([1, []]);
  });

  it("is dropped with a warning when the site doesn't want it", async () => {
    const synced = vi.fn();
    CoreEvents.on(ADDON_MESSAGES_AUTO_SYNCED, synced);
    // The blank text in the middle is refused, and must not hold up the one after it.
    await writeOffline('one', ' ', 'three');
    await AddonMessagesSync.syncAllDiscussions();
    expect([written(), await waiting()]).toEqual([['<p>one</p>', '<p>three</p>'], []]);
    expect(synced.mock.calls).toMatchObject([
      [
        {
          conversationId: TEACHER.id,
          warnings: ['A message to “Tomás Ribeiro” could not be sent. This message is empty or too long.'],
        },
      ],
    ]);
    // The refused message is gone from what waits, but is recorded here.
    expect(await CoreRefusedWork.getAll()).toHaveLength(1);
  });

  it('is dropped with a warning for the next visit when the user has left the conversation by then', async () => {
    await writeOffline(' ');
    const sync = new AddonMessagesConversationSync(new AddonMessagesOpenConversation(TEACHER.id), site.getId());
    const sending = sync.start();
    // Stops while the sending is still under way, so nobody is there to see the warning. It has to
    // be stored for later instead.
    sync.stop();
    expect(await sending).toBe(true);
    // Polled, as the sending's promise doesn't tell when the warning is stored.
    await vi.waitFor(async () =>
      expect(await AddonMessagesSync.getSyncWarnings(AddonMessagesSync.getSyncId(TEACHER.id))).toHaveLength(1),
    );
  });

  it("stays when it doesn't arrive, and the next connection sends only what was written without one", async () => {
    await writeOffline('one', 'two');
    // Refused before anything is tried, so both messages keep `deviceoffline` 1.
    playConnection('none');
    await expect(AddonMessagesSync.syncDiscussion(TEACHER.id)).rejects.toThrow('Cannot sync in offline.');
    playConnection('wifi');
    demoSite.offline = true;
    await expect(AddonMessagesSync.syncDiscussion(TEACHER.id)).rejects.toThrow();
    demoSite.offline = false;
    // After an attempt with a connection they no longer count as waiting for one. The test waits
    // for that, since the next step depends on it.
    await vi.waitFor(async () => expect(await AddonMessagesOffline.getAllDeviceOfflineMessages()).toEqual([]));
    // With `true` only messages written without a connection are sent. There are none left, so
    // both stay until the full sync below.
    await AddonMessagesSync.syncAllDiscussions(undefined, true);
    expect([written(), await waiting()]).toEqual([[], ['one', 'two']]);
    await AddonMessagesSync.syncAllDiscussions();
    expect(written()).toEqual(['<p>one</p>', '<p>two</p>']);
  });
});

it('leaves a second between messages on a site without conversations', async () => {
  // Without this function the site counts as one without conversations. The site info is updated
  // next so that the app learns of it.
  demoSite.missingFunctions.add('core_message_get_conversations');
  await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
  playConnection('none');
  for (const text of ['one', 'two']) await AddonMessages.sendMessage(SAMUEL, text);
  playConnection('wifi');
  const start = Date.now();
  await AddonMessagesSync.syncAllDiscussions();
  // Two messages have one gap between them, hence at least 1000 ms in all.
  expect(Date.now() - start).toBeGreaterThanOrEqual(1000);
  // The demo site still files them in a conversation, whose last two entries show the order of
  // arrival.
  expect(
    messagingOf(demoSite)
      .conversations[3].messages.slice(-2)
      .map(({ text }) => text),
  ).toEqual(['<p>one</p>', '<p>two</p>']);
});
