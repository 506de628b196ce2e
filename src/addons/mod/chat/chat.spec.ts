/*
 * Tests the chat against a demo site: the room as the user sees it, the helper that arranges
 * messages, and the past sessions. Each test starts with fresh databases and a new login, then
 * mostly works through the real page by typing, submitting and reading the text on it. Failures
 * come either from the demo site, which can refuse a call or drop the line, or from a spy on the
 * site's write method, which holds an answer back until the test lets it go.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { chatsOf } from '../../../../demo-site/data/chats';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { AddonModChatLazyModule } from './chat-lazy.module';
import { AddonModChatSessionsSource } from './classes/sessions-source';
import { AddonModChat } from './services/chat';
import { AddonModChatHelper } from './services/chat-helper';
import { AddonModChatPrefetchHandler } from './services/handlers/prefetch';
import type { AddonModChatFormattedMessage } from './types';

/** "Q&A: the open door" in the practice room, where somebody answers. */
const COURSE = 90;
const CM = 9345;
/**
 * The id of the chat itself, which web service calls use; CM is its course module, which the
 * routes use.
 */
const CHAT = 10345;
const POLL = 'mod_chat_get_chat_latest_messages';
const LOGIN = 'mod_chat_login_user';
const SEND = 'mod_chat_send_chat_message';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  usePages([{ path: 'main/home/mod_chat', loadChildren: () => AddonModChatLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
});

/**
 * The parameters of each call of this function that the demo site has received, oldest first.
 */
const sent = (function_: string) =>
  demoSite.received.filter(({ name }) => name === function_).map(({ params }) => params);
const page = (): HTMLElement | null => document.querySelector('page-addon-mod-chat-chat');
const see = (text: string) => vi.waitFor(() => expect(page()?.textContent).toContain(text));

/**
 * Goes through the index page first, so that there is a page to go back to. It is done only when
 * the room shows the user's arrival, which means that login and the first messages have worked.
 */
async function enter(): Promise<void> {
  await CoreNavigator.navigate(`/main/home/mod_chat/${COURSE}/${CM}`);
  await CoreNavigator.navigate(`/main/home/mod_chat/${COURSE}/${CM}/chat`, { params: { chatId: CHAT, title: 'Door' } });
  await see('Aino Virtanen has come in');
}

/**
 * Setting the value alone tells Angular nothing, so the input event has to follow before the form
 * is submitted.
 */
async function say(text: string): Promise<void> {
  const area = page()!.querySelector('textarea')!;
  area.value = text;
  area.dispatchEvent(new Event('input', { bubbles: true }));
  page()!
    .querySelector('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }));
}

test('people talk, each message is there once, and one who was away comes back by itself', async () => {
  // Only intervals are faked, so that the test decides when the room polls while promises and
  // setTimeout go on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await enter();
  await say('How deep\nis it?');
  await see('I would ask the river');
  // The user's own words and the answer to them. A third one would mean that a message was added
  // both on sending and on polling.
  expect(page()!.querySelectorAll('core-message')).toHaveLength(2);

  // One poll is told that the user is no longer in the room, after which the page has to log in
  // again without being asked.
  demoSite.failNext('notlogged', { functionName: POLL });
  await vi.waitFor(() => {
    vi.advanceTimersByTime(4000);
    // The first login is from entering, the second from coming back.
    expect(sent(LOGIN)).toHaveLength(2);
  });
  // The room has caught up when its latest poll names as many messages as the demo site holds.
  // Counting bubbles before that could miss a duplicate.
  await vi.waitFor(() =>
    expect(sent(POLL).at(-1)).toMatchObject({ chatlasttime: String(chatsOf(demoSite).messages.length) }),
  );
  expect([page()!.querySelectorAll('core-message').length, document.querySelector('ion-alert')]).toEqual([2, null]);
});

test('what could not be sent is in the form again, as it was written', async () => {
  await enter();
  demoSite.failNext('nope', { functionName: SEND, message: 'Not now' });
  await say('One\nTwo');
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('Not now'));
  await vi.waitFor(() => expect(page()!.querySelector('textarea')!.value).toBe('One\nTwo'));
  // Losing the connection brings up a notice and getting it back removes it; neither may touch the
  // text that was given back.
  playConnection('none');
  await see('as soon as you are online');
  playConnection('wifi');
  await vi.waitFor(() => expect(page()!.textContent).not.toContain('as soon as you are online'));
  expect(page()!.querySelector('textarea')!.value).toBe('One\nTwo');
  // An alert left open would still be in the document when the next test looks for one.
  await document.querySelector('ion-alert')?.dismiss();
});

test('what has arrived without an answer leaves the form once the room shows it', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await enter();
  // The demo site takes the message, then the line goes before the answer is out. To the app this
  // looks like a failed sending.
  demoSite.breaksAfter = SEND;
  await say('Anybody\nthere?');
  const written = (): string => page()!.querySelector('textarea')!.value;
  // Checked as a pair: the user is told of the error and has the text back, line break included.
  await vi.waitFor(() => expect([!!document.querySelector('ion-alert'), written()]).toEqual([true, 'Anybody\nthere?']));
  demoSite.offline = false;
  await vi.waitFor(() => {
    // Each round lets one polling interval pass. It runs inside the zone so that change detection
    // follows and the page is up to date.
    Zone.run(() => vi.advanceTimersByTime(4000));
    // the room has given up if it asked for messages while the line was gone
    page()!.querySelector<HTMLElement>('.notice ion-button')?.click();
    // Polling has brought the message back from the site, so keeping it in the form would invite
    // sending it twice.
    expect(written()).toBe('');
  });
  await document.querySelector('ion-alert')?.dismiss();
});

test('what the room shows already is not given back when the answer to it is lost later', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await enter();
  const site = CoreSites.getRequiredCurrentSite();
  // The original is kept, bound to its site, because the spy below replaces the method and still
  // has to call it.
  const write = site.write.bind(site);
  const lost = new CorePromisedValue<never>();
  // The message does reach the site, but its answer becomes lost, which stays open until the test
  // rejects it. Other calls pass through unchanged.
  vi.spyOn(site, 'write').mockImplementation((name, ...rest) =>
    name === SEND ? write(name, ...rest).then(() => lost) : write(name, ...rest),
  );
  await say('Anybody\nthere?');
  await vi.waitFor(() => {
    Zone.run(() => vi.advanceTimersByTime(4000));
    expect(page()!.textContent).toContain('I would ask the river');
  });
  // By now the room shows the reply, and with it the user's own message, so this late error no
  // longer matters.
  lost.reject(new CoreNetworkError());
  await CoreUtils.wait(100); // in which an error would be told
  expect([page()!.querySelector('textarea')!.value, document.querySelector('ion-alert')]).toEqual(['', null]);
});

test('the same words once more are given back when only the first ones have arrived', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await enter();
  const site = CoreSites.getRequiredCurrentSite();
  const write = site.write.bind(site);
  const shown = new CorePromisedValue<void>();
  const lost = new CorePromisedValue<never>();
  // The first sending finds no earlier one at the demo site and goes through, while the second
  // finds one and hangs on lost without arriving. Polls wait for shown, so the room can't show the
  // first "ok" too early.
  const spy = vi.spyOn(site, 'write').mockImplementation(async (name, ...rest) => {
    if (name === SEND && sent(SEND).length) return lost;
    if (name === POLL) await shown;
    return write(name, ...rest);
  });
  await say('ok');
  // The latest call is a poll that is being held back, so the second "ok" is written before the
  // room has shown the first.
  await vi.waitFor(() => expect(spy).toHaveBeenLastCalledWith(POLL, expect.anything(), expect.anything()));
  await say('ok');
  shown.resolve();
  await see('Go on');
  lost.reject(new CoreNetworkError());
  // Two were said and one has arrived. Comparing the text alone would take the second for
  // delivered, so the room has to tell them apart.
  await vi.waitFor(() => expect(page()!.querySelector('textarea')!.value).toBe('ok'));
  await document.querySelector('ion-alert')?.dismiss();
});

test('what was on its way when the app was ended is in the form again', async () => {
  await enter();
  const site = CoreSites.getRequiredCurrentSite();
  const write = site.write.bind(site);
  // A promise that never settles stands for an app that ends before the answer comes.
  const spy = vi
    .spyOn(site, 'write')
    .mockImplementation((name, ...rest) => (name === SEND ? new Promise(() => undefined) : write(name, ...rest)));
  await say('Is it\nover?');
  // Leaving earlier could mean that nothing was on its way yet.
  await vi.waitFor(() => expect(spy.mock.calls.map(([name]) => name)).toContain(SEND));
  await CoreNavigator.back();
  await vi.waitFor(() => expect(page()).toBeNull());
  // The old page is gone, so the text can only come from what was stored on the device.
  await enter();
  await vi.waitFor(() => expect(page()!.querySelector('textarea')!.value).toBe('Is it\nover?'));
});

/**
 * Messages share one timestamp unless a test gives another, so they fall on the same day.
 */
const message = (userid: number, more: Partial<AddonModChatFormattedMessage> = {}): AddonModChatFormattedMessage => ({
  userid,
  message: 'x',
  timestamp: 1_700_000_000,
  ...more,
});

test('a bubble says who speaks when somebody else begins, after a notice and on a new day', () => {
  // The first argument is the user who looks on, so user 1 is oneself. The last message is 100 000
  // seconds later than the others, more than the 86 400 of a day, which makes it a new date in any
  // time zone.
  const shown = AddonModChatHelper.addMessages(
    1,
    [],
    [
      message(2),
      message(2),
      message(3),
      message(1),
      message(1, { issystem: true, message: 'exit' }),
      message(3, { beep: 'all' }),
      message(3),
      message(3, { timestamp: 1_700_100_000 }),
    ],
  );
  // Gives the indexes of the messages that have the flag set.
  const which = (name: 'showDate' | 'special' | 'showUserData' | 'showTail') =>
    shown.flatMap((one, index) => (one[name] ? [index] : []));
  // Names appear at 0 as the first, at 2 for a new speaker, at 6 after a notice and at 7 on a new
  // day. Index 3 has none, being one's own, and 4 and 5 are notices.
  expect([which('showDate'), which('special'), which('showUserData')]).toEqual([
    [0, 7],
    [4, 5],
    [0, 2, 6, 7],
  ]);
  // Only index 0 lacks a tail, because the same person goes on at index 1.
  expect(which('showTail')).toEqual([1, 2, 3, 4, 5, 6, 7]);
});

test('nobody sees whom others beep', () => {
  // Seen by user 1: an ordinary message, a beep for all, one for oneself and one's own beep are
  // shown. The last, from user 2 to user 3, is not.
  const beeps: [userid: number, beep: string][] = [
    [2, ''],
    [2, 'all'],
    [2, '1'],
    [1, '3'],
    [2, '3'],
  ];
  expect(beeps.map(([userid, beep]) => AddonModChatHelper.isForUser(message(userid, { beep }), 1))).toEqual([
    true,
    true,
    true,
    true,
    false,
  ]);
});

test('past sessions show a few people of many, and are there offline once downloaded', async () => {
  const source = new AddonModChatSessionsSource(COURSE, CHAT, CM);
  // Has to come before the connection goes, as everything after it is answered from what was
  // stored here.
  await AddonModChatPrefetchHandler.prefetch({ id: CM, course: COURSE } as never, COURSE);
  playConnection('none');
  await source.load();
  const [few, many] = source.getItems()!;
  // Three people are all shown, but of five only the first three, because five is above the limit
  // of four.
  expect([few, many].map(({ sessionusers, allsessionusers }) => [sessionusers.length, allsessionusers.length])).toEqual(
    [
      [3, 3],
      [3, 5],
    ],
  );
  expect(few.sessionusers[0]).toMatchObject({ userfullname: 'Bilal Aziz', messagecount: 2 });
  expect([source.getItemPath(few), source.getItemQueryParams()]).toEqual([
    `${few.sessionstart}/${few.sessionend}`,
    { chatId: CHAT, groupId: 0 },
  ]);
  expect(await AddonModChat.getSessionMessages(CHAT, few.sessionstart, few.sessionend)).toHaveLength(5);
  // There is still no connection, so the list with short sessions must have been downloaded as
  // well.
  source.showAll = true;
  await source.reload();
  expect(source.getItems()).toHaveLength(3);
});
