/*
 * Runs the comment services against the demo site and checks that a comment or deletion reaches it
 * once, even when the connection or the answer is lost. Each test logs in through `useSite`,
 * steers failures on the demo site, and then compares three things: the requests it received, the
 * comments it holds and the rows still waiting on the device. `CoreComments` is the user's way of
 * writing, `CoreCommentsOffline` plants or reads waiting rows, and `CoreCommentsSync` sends them
 * later. Failure switches must be set before the call they should hit, and the connection restored
 * before a sync.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { addComment } from '../../../../../demo-site/functions/comments';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreRefusedWork, CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { SYNC_SITE_SCHEMA } from '@/core/services/sync/schema';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreCommentsList } from '../classes/comments-list';
import { CORE_COMMENTS_AUTO_SYNCED, CORE_COMMENTS_COUNT_CHANGED } from '../constants';
import { CoreComments } from './comments';
import { CoreCommentsOffline } from './comments-offline';
import { CoreCommentsSync } from './comments-sync';
import { CORE_COMMENTS_SCHEMA } from './database';

/**
 * The order matches the parameters contextLevel, instanceId, component, itemId and area, so the
 * tuple can be spread into the service calls. Its item id, 3, is also the default in `seed`, which
 * makes seeded comments and sent ones share a list.
 */
const ITEM = ['module', 235, 'mod_data', 3, 'database_entry'] as const;
const ADD = 'core_comment_add_comments';
const DELETE = 'core_comment_delete_comments';

const useSite = () =>
  useLoggedInSite('student', { schemas: [CORE_COMMENTS_SCHEMA, SYNC_SITE_SCHEMA, USER_SITE_SCHEMA] });

/**
 * Answers the ids, oldest comment first. The age passed on shrinks with the index, 1, 0.999, 0.998
 * and so on, so a higher index is a newer comment and lands on an earlier page.
 */
function seed(site: DemoSite, count: number, itemid = 3, username = 'student'): number[] {
  const item = { contextlevel: 'module', instanceid: 235, component: 'mod_data', itemid, area: 'database_entry' };
  return Array.from(
    { length: count },
    (_, index) => addComment(item, `Comment ${index}`, username, { site }, 1 - index / 1000).id,
  );
}

/**
 * Requests count as received even when their answer was lost, which is how the tests notice a
 * comment that was sent twice.
 */
const callsOf = (site: DemoSite, name: string) => site.received.filter((call) => call.name === name);

test("counts comments, also on sites that don't tell how many there are", async () => {
  const { demoSite } = await useSite();
  const count = (itemId: number) => CoreComments.getCommentsCount('module', 235, 'mod_data', itemId, 'database_entry');
  seed(demoSite, 37, 1);
  expect(await count(1)).toBe('37');

  demoSite.hidesCommentCounts = true;
  // Items 10 to 13 get 1, 16, 15 and 3 comments. With 15 on a page, that is less than a page, one
  // more than a page, exactly a page, and less again.
  [1, 16, 15, 3].forEach((number, index) => seed(demoSite, number, index + 10));
  // The order of the calls matters, as they share `pageSize`. Item 10 leaves it at 1 and finds
  // page 1 empty, so the answer is "1". Item 11 raises it to 15 and finds a second page, which
  // makes the size certain. Item 12 therefore gives "14+" without a look at page 1, although it
  // has exactly 15. Item 13 has 3, fewer than 15, which is exact.
  expect([await count(10), await count(11), await count(12), await count(13)]).toEqual(['1', '14+', '14+', '3']);

  // A login resets `pageSize` to 1 and makes it uncertain. So item 12 is now checked for a second
  // page, has none, and gives "15" where it gave "14+" before.
  CoreEvents.trigger(CoreEvents.LOGIN, {}, 'another');
  await CoreComments.invalidateCommentsByInstance('module', 235);
  expect(await count(12)).toBe('15');

  // The failed read becomes a count of -1, which is below any page size and so is returned as it
  // is.
  demoSite.failNext('nope', { functionName: 'core_comment_get_comments' });
  expect(await count(14)).toBe('-1');
});

test('keeps what did not arrive, and only that', async () => {
  const { demoSite } = await useSite();
  // An error answered by the site itself is final: the row stored before sending is removed again
  // and the error reaches the caller, unlike a lost connection, which answers false and keeps the
  // row.
  demoSite.failNext('nope', { functionName: ADD });
  await expect(CoreComments.addComment('Refused', ...ITEM)).rejects.toMatchObject({ errorcode: 'nope' });
  expect(await CoreCommentsOffline.getComment(...ITEM)).toBeUndefined();

  playConnection('none');
  expect([await CoreComments.addComment('First', ...ITEM), await CoreComments.addComment('Second', ...ITEM)]).toEqual([
    false,
    false,
  ]);
  // An item has room for one waiting comment, so the second replaces the first.
  expect(await CoreCommentsOffline.getAllComments()).toMatchObject([{ content: 'Second' }]);

  playConnection('wifi');
  // sent by the user, so the sync must not send it again
  expect(await CoreComments.addComment('Second', ...ITEM)).toMatchObject({ content: 'Second' });
  expect(await CoreCommentsOffline.getAllComments()).toEqual([]);

  await CoreCommentsOffline.saveComment('Thrid', ...ITEM);
  // the user has changed the waiting comment in the form, so its old text must not be sent
  await CoreComments.addComment('Third', ...ITEM);
  expect(await CoreCommentsOffline.getAllComments()).toEqual([]);
});

test('a comment is on the device while it is being sent, in case the app is ended, and no sync sends it too', async () => {
  const { demoSite, site } = await useSite();
  // Bound before the spy is installed, so the replacement can still reach the real `write`.
  const send = site.write.bind(site);
  let found: unknown;
  // Replaces the first write only, which is the one that adds the comment. The code inside runs at
  // the moment when the row must already be stored and no answer has come yet.
  vi.spyOn(site, 'write').mockImplementationOnce(async (...call) => {
    // The sync is attempted while `addComment` holds the item through `withoutSync`. Its rejection
    // is swallowed, as only the number of requests matters here.
    await CoreCommentsSync.syncComments(...ITEM).catch(() => undefined);
    found = await CoreCommentsOffline.getAllComments();
    return send(...call);
  });
  expect(await CoreComments.addComment('Once', ...ITEM)).toMatchObject({ content: 'Once' });
  // One row during sending, one request in all, no row afterwards.
  expect([found, callsOf(demoSite, ADD).length, await CoreCommentsOffline.getAllComments()]).toEqual([
    [expect.objectContaining({ content: 'Once' })],
    1,
    [],
  ]);
});

test('sends what waits, each once', async () => {
  const { demoSite } = await useSite();
  const ids = seed(demoSite, 4);
  const changes: number[] = [];
  const synced: string[] = [];
  CoreEvents.on(CORE_COMMENTS_COUNT_CHANGED, ({ countChange }) => changes.push(countChange));
  CoreEvents.on(CORE_COMMENTS_AUTO_SYNCED, ({ componentName }) => synced.push(componentName));
  // Leaves four rows waiting: one new comment and the deletions of three of the four seeded ones.
  const store = async () => {
    await CoreCommentsOffline.saveComment('New', ...ITEM);
    for (const id of ids.slice(0, 3)) await CoreCommentsOffline.deleteComment(id, ...ITEM);
  };

  await store();
  demoSite.failNext('nope', { functionName: DELETE, message: 'Not these' });
  // Both syncs start before either has finished. The refusal is set up for one request only, so a
  // second attempt at the deletions would succeed and leave no rows.
  const [result, same] = await Promise.all([
    CoreCommentsSync.syncComments(...ITEM),
    CoreCommentsSync.syncComments(...ITEM),
  ]);
  expect([result, same]).toEqual([
    { updated: false, warnings: [expect.stringContaining('Not these')] },
    { updated: false, warnings: [] },
  ]);
  // The new comment went out once and changed the count by 1. The three refused deletions stay on
  // the device.
  expect([callsOf(demoSite, ADD).length, changes, (await CoreCommentsOffline.getAllComments()).length]).toEqual([
    1,
    [1],
    3,
  ]);

  await CoreCommentsOffline.saveComment('Another', ...ITEM);
  await CoreCommentsSync.syncAllComments();
  // The second sync adds one comment and deletes three, reported as a single change of 1 - 3 = -2.
  expect([changes, synced, await CoreCommentsOffline.getAllComments()]).toEqual([[1, -2], ['mod_data'], []]);
  // The three deletions travel in one request, with the ids as text.
  expect(callsOf(demoSite, DELETE).at(-1)?.params).toEqual({ comments: ids.slice(0, 3).map(String) });

  playConnection('none');
  await expect(CoreCommentsSync.syncAllComments()).rejects.toThrow(
    "Cannot sync 'all comments' because device is offline.",
  );
});

test('a comment of which only the site knows that it has arrived is not sent again', async () => {
  const { demoSite } = await useSite();
  // The site carries out the request, but the connection breaks before the answer. `addComment`
  // then answers false and keeps a row which records that sending was begun. `offline` has to be
  // reset by hand, or the following calls would fail too.
  const loseAnswer = async (text: string) => {
    demoSite.breaksAfter = ADD;
    expect(await CoreComments.addComment(text, ...ITEM)).toBe(false);
    demoSite.offline = false;
  };
  await loseAnswer('Yes<br>& no');
  playConnection('none');
  // Writing the same text offline must leave the row alone, since its sending record is what lets
  // the sync look for the comment on the site first.
  await CoreComments.addComment('Yes<br>& no', ...ITEM);
  playConnection('wifi');
  await CoreCommentsSync.syncComments(...ITEM);
  await loseAnswer(GREETING);
  // the comment that waited was offered in the form
  expect(await CoreComments.addComment(GREETING, ...ITEM)).toMatchObject({ content: GREETING });
  // Two texts, one request each: the first was recognised by the sync, the second by `addComment`.
  expect([callsOf(demoSite, ADD).length, await CoreCommentsOffline.getAllComments()]).toEqual([2, []]);
});

// Offline, the new text is stored together with the sending record of the old one, and the sync
// replaces the version on the site. Online, `addComment` does so itself and the sync finds nothing
// left to do.
test.each(['none', 'wifi'] as const)(
  'a comment that was changed takes the place of the version that has arrived: changed with the connection "%s"',
  async (connection) => {
    const { demoSite } = await useSite();
    seed(demoSite, 1);
    demoSite.breaksAfter = ADD;
    await CoreComments.addComment('Blue', ...ITEM);
    demoSite.offline = false;
    playConnection(connection);
    await CoreComments.addComment('Green', ...ITEM);
    playConnection('wifi');
    await CoreCommentsSync.syncComments(...ITEM);
    // The newest comes first. "Blue" is gone from the site, while the older seeded comment, which
    // is no version of the waiting one, is untouched.
    expect((await CoreComments.getComments(...ITEM)).comments.map(({ content }) => content)).toEqual([
      'Green',
      'Comment 0',
    ]);
  },
);

test('who deletes a comment that waits deletes it on the site, too, if it has arrived without an answer', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = ADD;
  await CoreComments.addComment('Blue', ...ITEM);
  const [contextlevel, instanceid, component, itemid, area] = ITEM;
  // Without an id this means the waiting comment. As it may have arrived, its row is kept with
  // empty text; the sync finds "Blue" on the site, sees that the words differ and deletes it.
  // Dropping the row would leave "Blue" there for good.
  await CoreComments.deleteComment({ contextlevel, instanceid, component, itemid, area, content: 'Blue' });
  demoSite.offline = false;
  await CoreCommentsSync.syncComments(...ITEM);
  expect([(await CoreComments.getComments(...ITEM)).comments, await CoreCommentsOffline.getAllComments()]).toEqual([
    [],
    [],
  ]);
});

test('the same words may be a comment twice', async () => {
  const { demoSite } = await useSite();
  await CoreComments.addComment('Thanks', ...ITEM);
  playConnection('none');
  // This row has no sending record, so the sync sends it without searching. Otherwise the first
  // "Thanks" would be taken for it.
  await CoreComments.addComment('Thanks', ...ITEM);
  playConnection('wifi');
  await CoreCommentsSync.syncComments(...ITEM);
  // the next one gets lost
  demoSite.offline = true;
  // Now a record exists and the site is searched, but the two earlier comments must not pass for
  // the lost one. The third request proves that they don't.
  await CoreComments.addComment('Thanks', ...ITEM);
  demoSite.offline = false;
  await CoreCommentsSync.syncComments(...ITEM);
  expect(callsOf(demoSite, ADD)).toHaveLength(3);
});

test('a comment that has arrived is not sent again after the device’s clock was set back', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = ADD;
  await CoreComments.addComment('Once', ...ITEM);
  demoSite.offline = false;
  const now = Date.now();
  // Two hours back, in milliseconds. The start of sending was recorded before this, so the search
  // must still accept the comment's time on the site.
  vi.spyOn(Date, 'now').mockReturnValue(now - 7_200_000);
  // Gives the site the same two hours as a lead, so that only the device's clock seems to move.
  demoSite.clockAhead = 7_200_000;
  await CoreCommentsSync.syncComments(...ITEM);
  expect(callsOf(demoSite, ADD)).toHaveLength(1);
});

test('a deletion of which only the site knows that it has arrived keeps no other one back', async () => {
  const { demoSite } = await useSite();
  // The first two ids are the oldest of 18 and therefore on the second page, beyond the 15 newest.
  const [first, second, ...others] = seed(demoSite, 18); // more than a page
  demoSite.breaksAfter = DELETE;
  const [contextlevel, instanceid, component, itemid, area] = ITEM;
  expect(
    await CoreComments.deleteComment({ id: first, contextlevel, instanceid, component, itemid, area, content: '' }),
  ).toBe(false);
  demoSite.offline = false;
  await CoreCommentsOffline.deleteComment(second, ...ITEM);
  // The first deletion is already done on the site and must neither cause a warning nor stop the
  // second.
  expect(await CoreCommentsSync.syncComments(...ITEM)).toEqual({ warnings: [], updated: true });
  expect([(await CoreComments.getComments(...ITEM)).count, await CoreCommentsOffline.getAllComments()]).toEqual([
    others.length,
    [],
  ]);
  // some sites fail to send an empty page
  expect(callsOf(demoSite, 'core_comment_get_comments').map(({ params }) => params['page'])).not.toContain('2');
});

test('a comment on something that was deleted is kept for the user, and waits no longer', async () => {
  const { demoSite } = await useSite();
  const [id] = seed(demoSite, 1);
  await CoreCommentsOffline.saveComment('Blue', ...ITEM);
  await CoreCommentsOffline.deleteComment(id, ...ITEM);
  // Empties the courses, so the item that both waiting rows belong to no longer exists.
  for (const { sections } of demoSite.courses) sections.forEach((section) => (section.modules = []));
  await CoreCommentsSync.syncAllComments();
  // Only the comment's text is worth keeping for the user. The deletion is dropped without an
  // entry, and neither counts as unsent work any more.
  expect([await CoreRefusedWork.getAll(), await CoreSites.hasUnsentWork()]).toEqual([
    [expect.objectContaining({ text: 'Blue' })],
    false,
  ]);
});

test.each([ITEM, ['user', 4, 'blog', 1, 'format_blog'] as const])(
  'who has written about something that was deleted is told once he uses his account: %s',
  async (...item) => {
    const { demoSite, site } = await useSite();
    const show = vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'showWarnings').mockResolvedValue();
    await CoreCommentsOffline.saveComment('Blue', ...item);
    demoSite.failNext('invalidrecord', { functionName: ADD });
    // Another account is now in use, so the sync handles the first user's comment in the
    // background and has to hold back the warning.
    await logIn(demoSite, 'mei');
    await CoreCommentsSync.syncAllComments();
    const [{ warning }] = await CoreRefusedWork.getAll(site.getId());
    expect(show).not.toHaveBeenCalled();
    // Loading the account twice shows that the warning comes the first time only; the second call
    // gets an empty list.
    for (let time = 0; time < 2; time++) await CoreSites.loadSite(site.getId());
    await vi.waitFor(() => expect(show.mock.calls).toEqual([[[warning]], [[]]]));
  },
);

test('who has written about something that was deleted is told, also when the line breaks meanwhile', async () => {
  const { demoSite } = await useSite();
  const show = vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'showWarnings').mockResolvedValue();
  const [id] = seed(demoSite, 1);
  await CoreCommentsOffline.saveComment('Blue', ...ITEM);
  await CoreCommentsOffline.deleteComment(id, ...ITEM);
  demoSite.failNext('invalidrecord', { functionName: ADD });
  // The comment is refused first, then the deletion fails in a way that aborts the whole sync.
  demoSite.failNext('sitemaintenance', { functionName: 'core_comment_delete_comments' });
  await expect(CoreCommentsSync.syncAllComments()).rejects.toThrow();
  // The planned failures are used up, so a warning found after this run must have been kept from
  // the aborted one.
  await CoreCommentsSync.syncAllComments();
  const [{ warning }] = await CoreRefusedWork.getAll();
  await CoreRefusedWork.showForgotten();
  expect(show.mock.calls).toEqual([[[warning]]]);
});

test('a list reaches the oldest comment whatever comes and goes meanwhile', async () => {
  const { demoSite } = await useSite();
  const ids = seed(demoSite, 31);
  const list = new CoreCommentsList({
    contextLevel: 'module',
    instanceId: 235,
    component: 'mod_data',
    itemId: 3,
    area: 'database_entry',
  });
  // Two calls at once must load one page, not the same page twice or two pages.
  await Promise.all([list.loadMore(), list.loadMore()]);
  expect([list.comments.length, list.canLoadMore]).toEqual([15, true]);

  // `addComment` answers false if the comment was only stored, in which case the test fails here.
  await list.add((await CoreComments.addComment('New', ...ITEM)) || expect.unreachable());
  // Both are on the loaded page, which holds 16 to 30. With "New" added and these two gone, the
  // site's first page runs from "New" down to 15, and its second starts at 14. A list that simply
  // asked for the next page would miss "Comment 15".
  for (const id of [ids[30], ids[20]]) {
    await CoreComments.deleteCommentsOnline([id], ...ITEM);
    list.remove(id);
  }
  await CoreComments.getComments(...ITEM);
  // A failed read must not move the list's position, or the loop below would leave a gap.
  demoSite.failNext('nope', { functionName: 'core_comment_get_comments' });
  await expect(list.loadMore()).rejects.toMatchObject({ errorcode: 'nope' });
  while (list.canLoadMore) await list.loadMore();
  expect(list.comments.map(({ content }) => content)).toEqual([
    ...Array.from({ length: 30 }, (_, index) => `Comment ${index}`).filter((text) => text !== 'Comment 20'),
    'New',
  ]);
});

test("each bubble shows what the one before doesn't", async () => {
  const { demoSite } = await useSite();
  const item = { contextlevel: 'module', instanceid: 235, component: 'mod_data', itemid: 3, area: 'database_entry' };
  (
    [
      ['mei', 2],
      ['mei', 2],
      ['mei', 1],
      ['student', 1],
      ['student', 1],
    ] as const
  ).forEach(([name, days]) => addComment(item, '', name, { site: demoSite }, days));
  const list = new CoreCommentsList({
    contextLevel: 'module',
    instanceId: 235,
    component: 'mod_data',
    itemId: 3,
    area: 'database_entry',
  });
  await list.loadMore();
  // Each comment becomes three digits for date, user data and tail, so "110" shows the first two
  // without a tail. The texts are all empty, which leaves author and day as the differences. The
  // last two are the logged-in user's own and show no user data.
  expect(
    list.comments.map(({ showDate, showUserData, showTail }) =>
      [showDate, showUserData, showTail].map(Number).join(''),
    ),
  ).toEqual(['111', '001', '110', '001', '000']);
});
