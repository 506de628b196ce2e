/*
 * Tests the forum's services, handlers, list source and forms against a demo site that keeps its
 * own discussions, posts and a record of the calls it received. Most tests log in, change the site
 * behind the app's back or make it fail, and then compare three things: what the app returns, what
 * it has stored on the device and what was sent. Refusals by the site, a missing connection and a
 * line that breaks after a request has arrived are played separately, because the app has to treat
 * them differently. The last part also opens real pages in tabs.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { addDiscussion, addPost, forumsOf, messageArea } from '../../../../demo-site/forums/discussions';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { loadPosts } from './classes/discussion-loader';
import { AddonModForumDiscussionsSource } from './classes/discussions-source';
import { AddonModForumPostFormState } from './classes/post-form-data';
import { addWaitingReplies } from './classes/reply-counts';
import { buildThread } from './classes/thread';
import { AddonModForumPostFormComponent } from './components/post-form/post-form';
import { ADDON_MOD_FORUM_AUTO_SYNCED, ADDON_MOD_FORUM_COMPONENT } from './constants';
import { ADDON_MOD_FORUM_SCHEMA } from './services/database';
import { AddonModForum } from './services/forum';
import { AddonModForumHelper } from './services/forum-helper';
import { AddonModForumOffline } from './services/forum-offline';
import { AddonModForumSync } from './services/forum-sync';
import { AddonModForumDiscussionLinkHandler } from './services/handlers/discussion-link';
import { AddonModForumModuleHandler } from './services/handlers/module';
import { AddonModForumPrefetchHandler } from './services/handlers/prefetch';
import { sortDiscussionPosts } from './services/forum/posts';
import type { AddonModForumPostItem } from './types';

/** The practice room and its forum with two dozen discussions. */
const COURSE = 90;
/**
 * The id of the course module, used by routes and by the module handler. The forum services take
 * the id of the forum itself, which is the next constant; the two must not be swapped.
 */
const CM = 9041;
const FORUM = 10041;
const ADD = 'mod_forum_add_discussion';
const REPLY = 'mod_forum_add_discussion_post';

const useSite = (user = 'aino') => useLoggedInSite(user, { schemas: [ADDON_MOD_FORUM_SCHEMA, CORE_RATING_SCHEMA] });
/**
 * Looks at the calls recorded so far, so it has to be asked again after each step. Calls that the
 * site refused are counted as well.
 */
const sent = ({ received }: DemoSite, function_: string) => received.filter(({ name }) => name === function_);
/**
 * Puts a reply straight into the offline store without trying to send it. The subject has a bare <
 * so that a test can see where it gets escaped.
 */
const store = (postId: number, discussionId: number, message = 'Hi') =>
  AddonModForumOffline.replyPost(postId, discussionId, FORUM, 'Bridges we know & love', COURSE, 'If a<b', message);
/**
 * Has just the fields that sorting and threading need, hence the cast. A time of false marks a
 * post that still waits.
 */
const post = (id: number, parentid: number, timecreated: number | false, subject = 'S') =>
  ({ id, parentid, timecreated, subject, capabilities: {}, author: {} }) as AddonModForumPostItem;

test('reads discussions page by page, in orders that the site knows', async () => {
  const { demoSite } = await useSite();
  const { discussions, canLoadMore } = await AddonModForum.getDiscussions(FORUM, { sortOrder: 5 });
  expect([
    discussions.length,
    canLoadMore,
    discussions[0].numreplies,
    AddonModForum.getDiscussionsListCacheKey(FORUM, 5),
  ]).toEqual([10, true, 3, `qzaModForum:discussions:${FORUM}:5`]);
  // Two pages of ten give 20 discussions.
  expect((await AddonModForum.getDiscussionsInPages(FORUM, { numPages: 2 })).discussions).toHaveLength(20);

  // The page and order asked for next have not been read in this test, so no earlier answer can
  // stand in. The failure comes back as a flag with an empty list, not as a rejection.
  demoSite.failNext('nope', { functionName: 'mod_forum_get_forum_discussions' });
  expect(await AddonModForum.getDiscussionsInPages(FORUM, { page: 2, sortOrder: 3 })).toEqual({
    discussions: [],
    error: true,
  });
});

test('a new discussion is on the first page also when the line breaks right after it has arrived, and on no other', async () => {
  const { demoSite } = await useSite();
  const read = async () => {
    const { discussions } = await AddonModForum.getDiscussionsInPages(FORUM);
    return discussions.map(({ name }) => name);
  };
  const before = await read();
  await AddonModForum.addNewDiscussionOnline(FORUM, 'Q & A', 'Text');
  // From here on the list can only come from what the device has stored, so the new discussion
  // must have been put there as part of adding it.
  demoSite.offline = true;
  const after = await read();
  // The length stays the same because the last discussion of the list gives way to the new one.
  // The size of the set shows that no name is there twice, as would happen if one were moved to
  // the second page and also left on the first. The name is read back as HTML, hence the &amp;.
  expect([after[0], after.length, new Set(after).size]).toEqual(['Q &amp; A', before.length, before.length]);
});

test('the forums of a course ask together for their unread posts', async () => {
  const { demoSite } = await useSite();
  // The same forum is there twice, as two rows that ask at the same moment.
  const rows = [CM, CM + 1, CM].map((id) => ({ id, data: { title: '', extraBadge: '' } }));
  await Promise.all(rows.map(({ id, data }) => AddonModForumModuleHandler.updateExtraBadge(data, COURSE, id)));
  await AddonModForumModuleHandler.updateExtraBadge(rows[0].data, COURSE, CM);
  // Three rows that ask together make one request, and the row that asks later makes a second: 2
  // in all instead of 4.
  expect(sent(demoSite, 'mod_forum_get_forums_by_courses')).toHaveLength(2);
});

// The state of the site is the reverse of the flag: locking sends 0 and unlocking sends 1. The
// site receives them as strings.
test.each([
  [true, '0'],
  [false, '1'],
])('locked %s is the state %s of the site', async (locked, targetstate) => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = forumsOf(demoSite).discussions.filter(({ forum }) => forum === FORUM);
  expect(await AddonModForum.setLockState(FORUM, id, locked)).toMatchObject({ locked });
  expect(sent(demoSite, 'mod_forum_set_lock_state')[0].params).toMatchObject({ targetstate });
});

test('what waits stands at the end, in both directions', () => {
  const sorted = (direction: string) => {
    // Sorting works in place, so each direction gets a new array.
    const posts = [post(1, 1, 5), post(2, 1, false), post(3, 1, 9)];
    sortDiscussionPosts(posts, direction);
    return posts.map(({ timecreated }) => timecreated);
  };
  // In a plain comparison false counts as 0 and would come first when ascending. It has to be last
  // both times.
  expect([sorted('ASC'), sorted('DESC')]).toEqual([
    [5, 9, false],
    [9, 5, false],
  ]);
});

test('answers stand below what they answer, however deep, and none is lost', () => {
  // The waiting post -7 is put first so that its place cannot come from the order of the input.
  // Post 3 has an empty subject, and post 6 answers 99, which is not in the list.
  const posts = [
    post(-7, 2, false),
    post(1, 0, 1),
    post(2, 1, 2),
    post(3, 1, 3, ''),
    post(4, 2, 4),
    post(5, 4, 5),
    post(6, 99, 6),
  ];
  const rowsOf = (order: 'nested' | 'flat-newest') =>
    buildThread(posts, order).rows.map(({ post: { id }, depth, position }) => [position, id, depth]);
  // Post 1 begins the discussion and is no row, so its answers 2 and 3 have depth 0. Below 2 comes
  // 4 with its answer 5, and only then -7, because what waits is last among its siblings. Post 6
  // has lost its parent and is kept at depth 0.
  expect(rowsOf('nested')).toEqual([
    [1, 2, 0],
    [2, 4, 1],
    [3, 5, 2],
    [4, -7, 1],
    [5, 3, 0],
    [6, 6, 0],
  ]);
  // Newest first by time, yet the waiting post is still at the end.
  expect(rowsOf('flat-newest').map(([, id]) => id)).toEqual([6, 5, 4, 3, 2, -7]);
  expect(buildThread(posts, 'nested').startingPost?.id).toBe(1);
});

test('a discussion waits until the site has it', async () => {
  const { demoSite } = await useSite();
  // The time identifies a stored discussion: adding again with the same one is another try at the
  // same discussion.
  const add = (groups: number[], time?: number) =>
    AddonModForumHelper.addNewDiscussion(
      FORUM,
      'F',
      COURSE,
      'New',
      'Text',
      undefined,
      { discussionsubscribe: true },
      groups,
      time,
    );
  const stored = () => AddonModForumOffline.getNewDiscussions(FORUM);
  // Here the device itself knows that it has no connection. Further down it believes to be on wifi
  // while the site cannot be reached. Both must end with a stored discussion, for which null is
  // returned.
  playConnection('none');
  expect(await add([3, 4], 1000)).toBeNull();
  // Two chosen groups are stored as the single number -2; the lone group 0 further down becomes
  // -1.
  expect(await stored()).toMatchObject([{ groupid: -2, timecreated: 1000, options: { discussionsubscribe: true } }]);

  playConnection('wifi');
  // A refusal by the site is an answer and is passed on to the caller, unlike a missing
  // connection.
  demoSite.failNext('nope', { functionName: ADD });
  await expect(add([0], 1000)).rejects.toMatchObject({ errorcode: 'nope' });
  demoSite.offline = true;
  // the discussion replaces the stored one with the same time
  expect(await add([0], 1000)).toBeNull();
  expect(await stored()).toMatchObject([{ groupid: -1, timecreated: 1000 }]);

  demoSite.offline = false;
  // Once sent, the stored copy must be gone, or the next sync would send it again. The group 0 is
  // not passed on to the site at all.
  expect(await add([0], 1000)).toHaveLength(1);
  expect([await stored(), sent(demoSite, ADD).at(-1)?.params['groupid']]).toEqual([[], undefined]);
});

test('sends what waits: once, and only what nobody is changing', async () => {
  const { demoSite } = await useSite();
  // Takes the first posts of two discussions in the forum, so that the replies belong to different
  // discussions and are synced separately.
  const [a, b] = forumsOf(demoSite).posts.filter(
    ({ parent, discussion }) =>
      !parent && forumsOf(demoSite).discussions.some(({ id, forum }) => id === discussion && forum === FORUM),
  );
  const synced: unknown[] = [];
  CoreEvents.on(ADDON_MOD_FORUM_AUTO_SYNCED, ({ discussionId }) => synced.push(discussionId));
  await store(a.id, a.discussion, 'First');
  // a second reply to the same post replaces the first one
  await store(a.id, a.discussion, 'Second');
  await store(b.id, b.discussion);

  const syncId = AddonModForumSync.getDiscussionSyncId(a.discussion);
  // Stands for somebody who is working on the discussion. The sync must refuse it meanwhile, and
  // the block is lifted again so that the sync of all forums can take it.
  CoreSync.blockOperation(ADDON_MOD_FORUM_COMPONENT, syncId);
  await expect(AddonModForumSync.syncDiscussionReplies(a.discussion)).rejects.toThrow('being worked on');
  CoreSync.unblockOperation(ADDON_MOD_FORUM_COMPONENT, syncId);

  demoSite.failNext('nope', { functionName: REPLY, message: 'Too late' });
  // The second argument makes the sync go ahead no matter how recent the last one was; the later
  // call without it sends nothing.
  await AddonModForumSync.syncAllForums(undefined, true);
  // Three replies were stored but one replaced another, so two are sent. The refused one is
  // dropped too, as a new try would not help, and lives on as a warning.
  expect([sent(demoSite, REPLY).length, synced.length, await AddonModForumOffline.getAllReplies()]).toEqual([2, 2, []]);

  // The warning is kept under the forum, though the replies were synced by discussion.
  expect(await AddonModForumSync.getSyncWarnings(AddonModForumSync.getForumSyncId(FORUM))).toEqual([
    expect.stringContaining('Too late'),
  ]);

  await store(a.id, a.discussion);
  await AddonModForumSync.syncAllForums();
  expect(await AddonModForumOffline.getAllReplies()).toHaveLength(1); // not sent, as the forum was synced a moment ago
});

test('what has arrived is not sent again, though nobody has heard of it', async () => {
  const { demoSite } = await useSite();
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  // The array is the site's own, so after the discussion was added its last entry is the first
  // post of that discussion.
  const first = posts.at(-1)!.id;
  // The site carries out the next reply and the line breaks before its answer gets back. The app
  // can only take it for unsent, so it stores the reply and returns false.
  demoSite.breaksAfter = REPLY;
  expect(
    await AddonModForum.replyPost(
      first,
      discussionId,
      FORUM,
      'F',
      COURSE,
      'If a<b',
      '<p>Yes &amp; no</p>',
      {},
      undefined,
      true,
    ),
  ).toBe(false);
  // The break leaves the site unreachable, so it has to be brought back before the next step.
  demoSite.offline = false;
  demoSite.breaksAfter = ADD;
  expect(
    await AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Text', undefined, {}, [0], Date.now()),
  ).toBeNull();
  demoSite.offline = false;
  // Has the same subject as the discussion that arrived, but another text. The sync may not
  // mistake it for that one and must send it.
  await AddonModForumOffline.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Another text');

  await AddonModForumSync.syncAllForums(undefined, true);
  // One reply and one discussion with Text were received before the sync. The sync adds only
  // Another text, and both stores end up empty.
  expect([sent(demoSite, REPLY).length, sent(demoSite, ADD).map(({ params }) => params['message'])]).toEqual([
    1,
    ['Text', 'Another text'],
  ]);
  expect([await AddonModForumOffline.getAllReplies(), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([
    [],
    [],
  ]);
});

test('a sync that breaks off keeps what was not sent, and shows what was', async () => {
  const { demoSite } = await useSite();
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const first = posts.at(-1)!;
  const second = await AddonModForum.replyPostOnline(first.id, 'B', 'b');
  // Puts a list of two posts on the device. If the sync did not renew it, the last check would
  // still find two.
  await AddonModForum.getDiscussionPosts(discussionId);
  // The replies answer different posts, because a second reply to the same post would replace the
  // first.
  await store(first.id, discussionId, 'Arrives');
  await store(second, discussionId, 'Too late');
  // Unlike an ordinary refusal, this one must not cost the reply: it stays stored, and the sync
  // rejects.
  demoSite.failNext('sitemaintenance', { functionName: REPLY });

  await expect(AddonModForumSync.syncDiscussionReplies(discussionId)).rejects.toThrow();
  expect(await AddonModForumOffline.getAllReplies()).toHaveLength(1);
  // The first post, the reply made online and the one that got through make three.
  expect((await AddonModForum.getDiscussionPosts(discussionId)).posts).toHaveLength(3);
});

test('posts are read anew when the list knows of more, once', async () => {
  const { demoSite } = await useSite();
  const {
    discussions: [{ discussion, numreplies }],
  } = await AddonModForum.getDiscussions(FORUM);
  // This first reading is one of the two requests that are counted at the end.
  const { posts } = await loadPosts(discussion, CM);
  addPost(
    demoSite,
    forumsOf(demoSite).discussions.find(({ id }) => id === discussion)!,
    {
      username: 'bilal',
      message: 'Hi',
    },
  );
  // the list tells of a newer post
  const listed = { numreplies: numreplies + 1, timemodified: Math.floor(Date.now() / 1000) + 60 };
  // The list's time lies a minute ahead, so it is newer than a reading made within the same
  // second. The first round has to ask the site; the second finds the new post on the device,
  // although the list still says the same.
  for (let time = 0; time < 2; time++)
    expect((await loadPosts(discussion, CM, listed)).posts).toHaveLength(posts.length + 1);
  expect(sent(demoSite, 'mod_forum_get_discussion_posts')).toHaveLength(2);
});

test('a post keeps its pictures when it is changed', async () => {
  const { demoSite } = await useSite();
  const [discussion] = forumsOf(demoSite).discussions.filter(({ forum }) => forum === FORUM);
  // The site stores the placeholder in place of an address, and turns it into a real one when the
  // post is read.
  const message = `<img src="${AREA_FILES_PLACEHOLDER}/x.svg">`;
  const written = addPost(demoSite, discussion, { username: 'aino', message });
  demoSite.files.add(`${messageArea(written)}x.svg`, '<svg/>');
  const { posts } = await AddonModForum.getDiscussionPosts(discussion.id);
  const shown = posts.find(({ id }) => id === written.id)!;
  expect(shown.message).toContain(demoSite.url);

  const form = new AddonModForumPostFormState();
  form.set({ isEditing: true, id: shown.id, subject: 'New', message: shown.message });
  // The component is made by hand and given just the fields that send needs here. The message goes
  // in with the real address of the picture.
  await Object.assign(new AddonModForumPostFormComponent(), { form, post: shown, forum: { id: FORUM } }).send();
  // This is the site's own object, so it shows the change directly. The message must have its
  // placeholder back, or the picture would be tied to an address.
  expect(written).toMatchObject({ subject: 'New', message });
});

test('a reply that waits is shown with its author', async () => {
  await useSite();
  await store(12, 3);
  const [reply] = await AddonModForumOffline.getDiscussionReplies(3);
  const { id, ...shown } = await AddonModForumHelper.convertOfflineReplyToOnline(reply);
  // The negative time serves as id, which keeps it apart from the positive ids of the site. It
  // differs with each run and is therefore checked separately.
  expect(id).toBe(-reply.timecreated);
  expect(shown).toMatchObject({
    subject: 'If a&lt;b',
    parentid: 12,
    timecreated: false,
    attachment: 0,
    capabilities: { reply: false },
    author: { fullname: 'Aino Virtanen' },
  });
});

test('the list begins with the form and what waits; pages count those of the site', async () => {
  await useSite();
  // Stored from old to new, while the list is expected to show the newer one first.
  for (const time of [1000, 2000])
    await AddonModForumOffline.addNewDiscussion(FORUM, 'F', COURSE, 'S', 'M', {}, 0, time);
  const source = new AddonModForumDiscussionsSource(COURSE, CM, 'mod_forum/');
  // The forum, its groups and the order have to be there before the first page is loaded.
  await source.loadForum();
  await source.loadGroupInfo(FORUM);
  source.selectedSortOrder = await AddonModForum.getSelectedSortOrder();
  await source.load();
  const items = source.getItems()!;
  const online = items.filter((item) => source.isOnlineDiscussion(item));
  // One entry for the form, two that wait and ten from the site make 13. The form has the path
  // with time 0.
  expect([items.length, ...items.slice(0, 4).map((item) => source.getItemPath(item))]).toEqual([
    13,
    'mod_forum/new/0',
    'mod_forum/new/2000',
    'mod_forum/new/1000',
    `mod_forum/${online[0].discussion}`,
  ]);
  // The second page brings ten more, 23 in all. Counting the three entries of the device as loaded
  // discussions would skip some of the site's.
  await source.load();
  expect(source.getItems()).toHaveLength(23);

  const [{ discussion }] = online;
  const replies = [{ discussionid: discussion }] as never[];
  const counted = online[0].numreplies;
  // Called twice on purpose: one waiting reply may raise the count by 1 only, however often the
  // same list is gone through.
  addWaitingReplies(online, replies);
  addWaitingReplies(online, replies);
  expect(online[0].numreplies).toBe(counted + 1);
});

/** Forums in the tabs of the main menu. */
async function useForumPages() {
  const demoSite = await useDemoSite({ schemas: [ADDON_MOD_FORUM_SCHEMA, CORE_RATING_SCHEMA] });
  const loadChildren = async () => (await import('./forum-lazy.module')).AddonModForumLazyModule;
  // One route with a parameter for the tab lets tab1 and tab2 hold the same forum at the same
  // time.
  usePages([{ path: 'main/:tab/mod_forum', loadChildren }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  return demoSite;
}

test('a forum that is open in two tabs of the main menu lists all its discussions in both', async () => {
  await useForumPages();
  const open = (tab: number) => CoreNavigator.navigate(`/main/tab${tab}/mod_forum/${COURSE}/${CM}`);
  // Counts the discussions in the whole document, so those in a tab that is not in front are
  // included.
  const expectItems = (count: number) =>
    vi.waitFor(() => expect(document.querySelectorAll('addon-mod-forum-index .discussion')).toHaveLength(count));
  await open(1);
  await expectItems(10);
  // The same arguments as those of the page lead to the source that the page uses. Loading it here
  // is like scrolling on in the first tab.
  await CoreRoutedItemsManagerSourcesTracker.getSource(AddonModForumDiscussionsSource, [COURSE, CM, ''])?.load();
  await expectItems(20);
  await open(2);
  // Each tab shows the 20 discussions that the shared source has by now, which makes 40.
  await expectItems(40);
});

test('who leaves a discussion without sending his reply does not find it in the next one', async () => {
  const demoSite = await useForumPages();
  const [{ id }] = forumsOf(demoSite).discussions.filter(({ forum }) => forum === FORUM);
  await CoreNavigator.navigate(`/main/tab1/mod_forum/${COURSE}/${CM}`);
  await CoreNavigator.navigate(`/main/tab1/mod_forum/${COURSE}/${CM}/${id}`);
  // Waits until the element has been rendered, since navigation may end before the posts are
  // there.
  const find = (selector: string) => vi.waitUntil(() => document.querySelector<HTMLElement>(selector));
  (await find('addon-mod-forum-post ion-button:has([name="fas-reply"])')).click();
  const form = await find('addon-mod-forum-post-form form');
  const told = vi.fn();
  // Has to listen before the navigation, as the form tells of its end while the page is being
  // left.
  CoreEvents.on(CoreEvents.FORM_ACTION, told);
  await CoreNavigator.navigate(`/main/tab2/mod_forum/${COURSE}/${CM}`);
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ action: 'cancel', form }));
});

test('a download takes two pages, and what is for everybody when the user has no group', async () => {
  const { demoSite } = await useSite();
  const forum = await AddonModForum.getForum(COURSE, CM);
  // A discussion has several posts, so the set counts discussions: two pages of ten.
  expect(
    new Set((await AddonModForumPrefetchHandler.getPostsForPrefetch(forum)).map(({ discussionid }) => discussionid))
      .size,
  ).toBe(20);
  demoSite.module(CM).module.groupmode = 1;
  // The result is a list with 0, not an empty one, which would leave nothing to download.
  expect(await AddonModForumPrefetchHandler.getGroupsIdsToPrefetch({ ...forum, cmid: CM })).toEqual([0]);
});

// The second address contains d=12 as the end of id=12, so the pattern has to look at what stands
// before the d.
test.each([
  ['https://demo.example/mod/forum/discuss.php?d=12#p34', true],
  ['https://demo.example/mod/forum/discuss.php?id=12', false],
])('%s is a link to a discussion: %s', (url, isOne) => {
  expect(AddonModForumDiscussionLinkHandler.pattern.test(url)).toBe(isOne);
});

test('a link to a discussion also leads to what the device did not have yet', async () => {
  const { demoSite, site } = await useSite();
  const [discussion] = forumsOf(demoSite).discussions.filter(({ forum }) => forum === FORUM);
  const countPosts = async () => (await AddonModForum.getDiscussionPosts(discussion.id)).posts.length;
  // This reading also stores the posts on the device, so the one added next is unknown to it.
  const before = await countPosts();
  addPost(demoSite, discussion, { username: 'bilal', message: 'New' });
  // Only the posts matter here, so no page is opened.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const [link] = AddonModForumDiscussionLinkHandler.getActions([], '', { d: String(discussion.id) });
  await link.action(site.getId());
  // Without a renewal by the link's action, the stored list would still give the old count.
  expect(await countPosts()).toBe(before + 1);
});
