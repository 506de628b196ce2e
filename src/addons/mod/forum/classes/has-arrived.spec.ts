/*
 * Puts the forum's ways of writing under test against a demo site that can carry out a request and
 * then lose its answer. The tests first bring about such a loss, or a similar doubt about what has
 * arrived, and then send again, sync, change or delete. They mostly judge the outcome by the posts
 * that the site itself holds and by what still waits in the offline tables. The order matters: the
 * retry must come after the loss and with the line restored, unless a test is about having no
 * line.
 */
import { ElementRef, Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { addDiscussion, attachmentArea, forumsOf } from '../../../../../demo-site/forums/discussions';
import { GREETING } from '../../../../../demo-site/text-filter';
import { getSent } from '@/core/classes/arrived';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { MAINTENANCE_CODE } from '@/protocol';
import { playConnection, restartApp, useLoggedInSite } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { AddonModForumPostComponent } from '../components/post/post';
import { AddonModForumPostFormComponent } from '../components/post-form/post-form';
import { AddonModForumNewDiscussionPage } from '../pages/new-discussion/new-discussion';
import { ADDON_MOD_FORUM_ALL_GROUPS, ADDON_MOD_FORUM_ALL_PARTICIPANTS } from '../constants';
import { ADDON_MOD_FORUM_SCHEMA } from '../services/database';
import { AddonModForum } from '../services/forum';
import { AddonModForumHelper } from '../services/forum-helper';
import { AddonModForumOffline } from '../services/forum-offline';
import { AddonModForumSync } from '../services/forum-sync';
import type { AddonModForumPostItem } from '../types';
import { AddonModForumPostFormState } from './post-form-data';

const COURSE = 90;
const FORUM = 10_041;
/** Of a course in which the student is in two groups. */
const GROUPS_FORUM = 1212;
const ADD = 'mod_forum_add_discussion';
/**
 * The name begins with the whole of ADD, so a request for one can be told from the other by the
 * end of its URL, but not by searching for ADD within it.
 */
const REPLY = 'mod_forum_add_discussion_post';

/**
 * Logs the user in with the tables of forums and ratings, and gives the tests one shared site with
 * its helpers. Error messages are counted instead of shown, and the count goes on through a whole
 * test: after one failure, a successful retry must leave it at 1.
 */
async function useForum(user = 'aino') {
  const { demoSite, site } = await useLoggedInSite(user, { schemas: [ADDON_MOD_FORUM_SCHEMA, CORE_RATING_SCHEMA] });
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
  const errors = vi.spyOn(domUtils, 'showErrorModalDefault').mockResolvedValue(null);
  // Each call writes the same path, so files made for a retry have the same name as those sent
  // before. Names are what versions are compared by; another name would make it a changed post.
  const makeFile = async (): Promise<FileEntry> => {
    await CoreFile.writeFile('tmp/map.txt', 'M');
    return CoreFile.getFile('tmp/map.txt');
  };
  /** The line breaks after the function was called, and is there again when the user has seen so. */
  const loseAnswer = async (name: string, send: () => Promise<unknown>): Promise<void> => {
    demoSite.breaksAfter = name;
    // Depending on what is called, the loss may end in a rejection or be handled within. Both are
    // fine here, as the tests check the consequences themselves.
    await send().catch(() => undefined);
    demoSite.offline = false;
  };
  // Looks for a part of the message in the site's own data, so it also works while the device has
  // no line. A longer text counts for its beginning, too: with "My reply" changed to "My reply,
  // and more", counts of 1 and 1 mean one changed post, while 2 and 1 mean that the change became
  // a second post.
  const countOf = (text: string) => forumsOf(demoSite).posts.filter(({ message }) => message.includes(text)).length;
  return { demoSite, site, errors, makeFile, loseAnswer, countOf };
}

/**
 * Creates the page without rendering it. The route is an empty object, so the ids have to be
 * assigned by hand; a test may assign others afterwards, before it calls add.
 */
function openNewDiscussion(): AddonModForumNewDiscussionPage {
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'back').mockResolvedValue();
  // The class injects its dependencies while it is constructed, which needs an injection context.
  // The child injector adds the route and leaves everything else to TestBed.
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: ActivatedRoute, useValue: {} }],
  });
  const page = runInInjectionContext(injector, () => new AddonModForumNewDiscussionPage());
  Object.assign(page, { courseId: COURSE, forumId: FORUM });
  return page;
}

/** Opens the first post of a discussion that the site has. */
async function openPost(discussionId: number): Promise<AddonModForumPostComponent> {
  // Nothing is rendered, so no element exists that could be injected; a detached div takes its
  // place.
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: ElementRef, useValue: new ElementRef(document.createElement('div')) }],
  });
  const component = runInInjectionContext(injector, () => new AddonModForumPostComponent());
  // Reads the post through the app rather than from the site's data, so the component gets it in
  // the form in which a user would see it.
  const {
    posts: [post],
  } = await AddonModForum.getDiscussionPosts(discussionId);
  const forum = { id: FORUM, cmid: 9041 };
  return Object.assign(component, {
    post,
    discussionId,
    courseId: COURSE,
    forum,
    form: new AddonModForumPostFormState(),
  });
}

// Covers both forms: the reply is sent again unchanged, the discussion with a longer text. The
// first must be recognized as it is, the second must lead to an update of the post that is already
// there.
test('with files, too, a form that is sent again after its answer got lost adds nothing twice', async () => {
  const { demoSite, errors, makeFile, loseAnswer, countOf } = await useForum();
  // This is the site's live list, so after addDiscussion its last entry is the first post of the
  // new discussion, which the reply then answers.
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const replyForm = new AddonModForumPostFormComponent();
  const form = new AddonModForumPostFormState();
  Object.assign(replyForm, {
    form,
    discussionId,
    courseId: COURSE,
    forum: { id: FORUM },
    post: {} as AddonModForumPostItem,
  });
  form.set({ replyingTo: posts.at(-1)!.id, subject: 'Re: A', message: 'My reply', files: [await makeFile()] });
  await loseAnswer(REPLY, () => replyForm.send());
  // The user was told once about the failure, and his text is still in the form for another try.
  expect([errors.mock.calls.length, form.data.message]).toEqual([1, 'My reply']);
  await replyForm.send();
  // No second error, an emptied form and a single post: the retry counted as a success although
  // the site had got the reply before.
  expect([errors.mock.calls.length, form.data.message, countOf('My reply')]).toEqual([1, null, 1]);

  const page = openNewDiscussion();
  Object.assign(page.newDiscussion, { subject: 'New', message: 'My discussion', files: [await makeFile()] });
  await loseAnswer(ADD, () => page.add());
  expect(errors).toHaveBeenCalledTimes(2);
  page.newDiscussion.message = 'My discussion, and more';
  await page.add();
  // The error count of 2 stems from the two lost answers alone. Both texts are found once, so the
  // discussion was changed in place; a second post would make the first count 2.
  expect([errors.mock.calls.length, countOf('My discussion'), countOf('and more')]).toEqual([2, 1, 1]);
});

test('who deletes what has arrived without an answer deletes it on the site, too, also without a line', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const { id: postId } = forumsOf(demoSite).posts.find(({ discussion }) => discussion === discussionId)!;
  // Names the post that is answered, its discussion and its forum; discardReply later needs the
  // same three ids to find the waiting reply.
  const reply = [postId, discussionId, FORUM, 'F', COURSE, 'Re: A', 'My reply', {}, undefined, true] as const;
  await loseAnswer(REPLY, () => AddonModForum.replyPost(...reply));
  await loseAnswer(ADD, () => AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'B', 'My discussion'));
  // A waiting discussion has no id of the site yet. The time at which it was written tells it from
  // others in the same forum.
  const [{ timecreated }] = await AddonModForumOffline.getAllNewDiscussions();
  // Without a line, the deletion can't reach the site at once. It has to be remembered, which is
  // why both posts are still counted after the two calls.
  playConnection('none');
  await AddonModForumSync.discardReply(FORUM, discussionId, postId);
  await AddonModForumSync.discardNewDiscussion(FORUM, timecreated);
  expect([countOf('My reply'), countOf('My discussion')]).toEqual([1, 1]);

  playConnection('wifi');
  // Now the deletion is made up for. A written item without a message stands for a deleted one in
  // bringUpToDate, which then deletes the post that was found instead of updating it.
  await AddonModForumSync.syncAllForums(undefined, true);
  expect([countOf('My reply'), countOf('My discussion')]).toEqual([0, 0]);
  // The entries have to go as well, or a later sync would deal with them again.
  expect([
    ...(await AddonModForumOffline.getAllReplies()),
    ...(await AddonModForumOffline.getAllNewDiscussions()),
  ]).toEqual([]);
});

test('who tries again without a line keeps the reply on the device', async () => {
  const { demoSite, errors, makeFile, loseAnswer } = await useForum();
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const replyForm = new AddonModForumPostFormComponent();
  const form = new AddonModForumPostFormState();
  Object.assign(replyForm, {
    form,
    discussionId,
    courseId: COURSE,
    forum: { id: FORUM },
    post: {} as AddonModForumPostItem,
  });
  form.set({
    replyingTo: forumsOf(demoSite).posts.at(-1)!.id,
    subject: 'Re: A',
    message: 'My reply',
    files: [await makeFile()],
  });
  await loseAnswer(REPLY, () => replyForm.send());
  // The second try can't ask the site whether the first one arrived, so neither sending nor
  // dropping the reply would be right.
  demoSite.offline = true;
  await replyForm.send();
  // Still only the error of the first try: keeping the reply on the device is no failure, and a
  // later sync can settle it.
  expect([errors.mock.calls.length, (await AddonModForumOffline.getAllReplies()).length]).toEqual([1, 1]);
});

test('what was on its way to several groups when the line broke is there once in each', async () => {
  const { loseAnswer, countOf } = await useForum('student');
  // One entry on the device stands for a discussion in every group of the user, so it may arrive
  // in part.
  await AddonModForumOffline.addNewDiscussion(
    GROUPS_FORUM,
    'F',
    2,
    'New',
    'To all groups',
    {},
    ADDON_MOD_FORUM_ALL_GROUPS,
  );
  await loseAnswer(ADD, () => AddonModForumSync.syncForumDiscussions(GROUPS_FORUM));
  // Taken before the second sync. Without this number, the test would also pass if the first sync
  // had sent nothing at all.
  const arrived = countOf('To all groups');
  expect(await AddonModForumOffline.getAllNewDiscussions()).toHaveLength(1);
  await AddonModForumSync.syncForumDiscussions(GROUPS_FORUM);
  // The student is in two groups, so 2 is one discussion for each. A group that was served before
  // the line broke must not get another one, and the entry may go only when both have theirs.
  expect([arrived > 0, countOf('To all groups'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([
    true,
    2,
    [],
  ]);
});

test('what has arrived in one of several groups goes to the others, too, when it is sent again from its form', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum('student');
  const post = [GROUPS_FORUM, 'F', 2, 'New', 'To all groups'] as const;
  await AddonModForumOffline.addNewDiscussion(...post, {}, ADDON_MOD_FORUM_ALL_GROUPS, 5000);
  // One request to add is refused, while another one is carried out and loses its answer. That
  // leaves the discussion in exactly one of the two groups.
  demoSite.failNext(MAINTENANCE_CODE, { functionName: ADD });
  await loseAnswer(ADD, () => AddonModForumSync.syncForumDiscussions(GROUPS_FORUM));
  expect(countOf('To all groups')).toBe(1);

  const page = openNewDiscussion();
  // What was sent before has to be handed to the page. Without it, findArrivedDiscussions returns
  // an empty list at once, since something that was never sent can't have arrived.
  const sent = getSent(await AddonModForumOffline.getNewDiscussion(GROUPS_FORUM, 5000));
  Object.assign(page, { courseId: 2, forumId: GROUPS_FORUM, groupIds: [5, 7], timeCreated: 5000, sent });
  Object.assign(page.newDiscussion, { subject: 'New', message: 'To all groups', postToAllGroups: true });
  await page.add();
  // Would post whatever still waits, so the total of 2 also shows that the form left nothing
  // behind that is sent once more.
  await AddonModForumSync.syncForumDiscussions(GROUPS_FORUM);
  expect([countOf('To all groups'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([2, []]);
});

test('what waits with files is sent once', async () => {
  const { makeFile, loseAnswer, countOf } = await useForum();
  const time = Date.now();
  // The files are stored under the forum and the time, so the entry below has to use the same time
  // to belong to them.
  const attachmentsid = await AddonModForumHelper.storeNewDiscussionFiles(FORUM, time, [await makeFile()]);
  await AddonModForumOffline.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'With a map', { attachmentsid }, 0, time);
  await loseAnswer(ADD, () => AddonModForumSync.syncForumDiscussions(FORUM));
  expect(await AddonModForumOffline.getAllNewDiscussions()).toHaveLength(1);
  await AddonModForumSync.syncForumDiscussions(FORUM);
  expect([countOf('With a map'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([1, []]);
});

// Goes through several versions of a reply, then through a discussion whose subject, text and
// files all change at once.
test('what is changed on the device after its answer got lost is changed on the site', async () => {
  const { demoSite, makeFile, loseAnswer, countOf } = await useForum();
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const reply = [posts.at(-1)!.id, discussionId, FORUM, 'F', COURSE] as const;
  await loseAnswer(REPLY, () => AddonModForum.replyPost(...reply, 'Re: A', '<p>My reply</p>', {}, undefined, true));
  await AddonModForumOffline.replyPost(...reply, 'Re: A', '<p>My reply, and more</p>');
  // The update arrives, too, without the device knowing. The site may now have the first or the
  // second text, so the next sync has to compare with each version that was sent.
  await loseAnswer('mod_forum_update_discussion_post', () => AddonModForumSync.syncDiscussionReplies(discussionId));
  await AddonModForumOffline.replyPost(...reply, 'Re: A', '<p>My reply, or less</p>');
  await AddonModForumSync.syncDiscussionReplies(discussionId);
  // The third text has replaced the others in the same post: "My reply" is in all three versions,
  // yet it is found once.
  expect([countOf('My reply'), countOf('or less'), await AddonModForumOffline.getAllReplies()]).toEqual([1, 1, []]);

  const discussion = [FORUM, 'F', COURSE, 'New'] as const;
  await loseAnswer(ADD, () =>
    AddonModForumHelper.addNewDiscussion(...discussion, '<p>My discussion</p>', undefined, {}, [0], 5000),
  );
  const attachmentsid = await AddonModForumHelper.storeNewDiscussionFiles(FORUM, 5000, [await makeFile()]);
  // The same forum and time make this a change of the waiting discussion. The site still has it as
  // "New", and it is found because the subjects of earlier versions are compared as well as
  // "Newer".
  await AddonModForumOffline.addNewDiscussion(
    FORUM,
    'F',
    COURSE,
    'Newer',
    '<p>My discussion with a map</p>',
    { attachmentsid },
    0,
    5000,
  );
  await AddonModForumSync.syncForumDiscussions(FORUM);
  const post = posts.at(-1)!;
  const {
    posts: [shown],
  } = await AddonModForum.getDiscussionPosts(post.discussion);
  // The file count shows that the update brought the attachment along, which the first version
  // didn't have.
  expect([countOf('My discussion'), shown.subject, demoSite.files.list(attachmentArea(post)).length]).toEqual([
    1,
    'Newer',
    1,
  ]);
});

// A message that is only a picture has no words to recognize it by, so its versions can't be told
// apart. The steps go from such messages to one with a word next to the picture.
test('a picture that was sent is not sent again, and another one is', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const reply = [posts.at(-1)!.id, discussionId, FORUM, 'F', COURSE] as const;
  await AddonModForum.replyPostOnline(reply[0], 'Re: A', '<img src="a.png">');
  // Moves the clock on by a minute, so a.png is older than what is sent next. Only posts from the
  // time of sending on are considered as arrived.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await loseAnswer(REPLY, () => AddonModForum.replyPost(...reply, 'Re: A', '<img src="b.png">', {}, undefined, true));
  // b.png was not changed after it was sent, so the matching post is taken for it and nothing is
  // posted. The entry is then done with, and c.png starts as a new reply.
  await AddonModForumSync.syncDiscussionReplies(discussionId);
  await AddonModForumOffline.replyPost(...reply, 'Re: A', '<img src="c.png">');
  await AddonModForumSync.syncDiscussionReplies(discussionId);
  await loseAnswer(REPLY, () =>
    AddonModForum.replyPost(...reply, 'Re: A', '<p>Look <img src="d.png"></p>', {}, undefined, true),
  );
  await AddonModForumOffline.replyPost(...reply, 'Re: A', '<p>Look <img src="e.png"></p>');
  await AddonModForumSync.syncDiscussionReplies(discussionId);
  // d.png and e.png share the word "Look", so the post is found by it. As the version differs and
  // the post can be edited, it is updated: d.png is gone and e.png is there once.
  expect(['a.png', 'b.png', 'c.png', 'd.png', 'e.png'].map(countOf)).toEqual([1, 1, 1, 0, 1]);
});

test('where apps can’t change posts, what is changed on the device is another post, and who deletes it there hears that it stays', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  const { posts } = forumsOf(demoSite);
  const site = CoreSites.getRequiredCurrentSite();
  // Bound before the spy is set, because the replacement calls it; the spied method would call
  // itself without end.
  const isAvailable = site.wsAvailable.bind(site);
  // With updates unavailable, readPosts marks each post as not editable, whatever the site says
  // about it.
  vi.spyOn(site, 'wsAvailable').mockImplementation(
    (name) => !['mod_forum_update_discussion_post', 'mod_forum_delete_post'].includes(name) && isAvailable(name),
  );
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const reply = [posts.at(-1)!.id, discussionId, FORUM, 'F', COURSE] as const;
  await loseAnswer(REPLY, () => AddonModForum.replyPost(...reply, 'Re: A', '<p>My reply</p>', {}, undefined, true));
  await AddonModForumOffline.replyPost(...reply, 'Re: A', '<p>My reply, and more</p>');
  await AddonModForumSync.syncDiscussionReplies(discussionId);
  // The first text is found on the site but can't be changed, so findArrived returns nothing and
  // the new text is posted on its own. "My reply" is in both posts, hence 2.
  expect([countOf('My reply'), countOf('and more'), await AddonModForumOffline.getAllReplies()]).toEqual([2, 1, []]);

  await loseAnswer(REPLY, () => AddonModForum.replyPost(...reply, 'Re: A', '<p>No reply</p>', {}, undefined, true));
  const alert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions').mockResolvedValue(null as never);
  await AddonModForumSync.discardReply(FORUM, discussionId, reply[0]);
  // The post can't be deleted by the app, so it stays. The entry is dropped nevertheless, as
  // keeping it would only repeat the attempt.
  expect([countOf('No reply'), await AddonModForumOffline.getAllReplies()]).toEqual([1, []]);
  // The message may appear after discardReply has resolved, so it is waited for.
  await vi.waitFor(() => expect(alert.mock.lastCall?.[0]?.message).toContain('could not be saved'));
});

test('what waits without need is not posted again from its form', async () => {
  const { loseAnswer, countOf, demoSite } = await useForum();
  const { posts } = forumsOf(demoSite);
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const parentid = posts.at(-1)!.id;
  await loseAnswer(REPLY, () =>
    AddonModForum.replyPost(
      parentid,
      discussionId,
      FORUM,
      'F',
      COURSE,
      'Re: A',
      '<p>My reply</p>',
      {},
      undefined,
      true,
    ),
  );
  const [{ timecreated }] = await AddonModForumOffline.getAllReplies();
  const replyForm = new AddonModForumPostFormComponent();
  const form = new AddonModForumPostFormState();
  // A waiting reply is identified by its negated time of writing instead of an id of the site. The
  // form therefore edits something on the device, although the post has long been on the site.
  const post = { id: -timecreated, parentid } as AddonModForumPostItem;
  // the forum could not be read
  Object.assign(replyForm, { form, discussionId, courseId: COURSE, forum: {}, post });
  form.set({ replyingTo: parentid, isEditing: true, subject: 'Re: A', message: '<p>My reply, changed</p>' });
  await replyForm.send();
  expect([countOf('My reply'), countOf('changed'), await AddonModForumOffline.getAllReplies()]).toEqual([1, 1, []]);

  await loseAnswer(ADD, () =>
    AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', '<p>My discussion</p>', undefined, {}, [0], 5000),
  );
  const [waiting] = await AddonModForumOffline.getAllNewDiscussions();
  const page = openNewDiscussion();
  // Ties the page to the waiting discussion. The text is left as it was sent, so there is nothing
  // to update and the entry just has to go.
  Object.assign(page, { timeCreated: 5000, sent: getSent(waiting) });
  Object.assign(page.newDiscussion, { subject: 'New', message: '<p>My discussion</p>' });
  await page.add();
  expect([countOf('My discussion'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([1, []]);
});

// In the first case the discussion waits in the offline table under its time; in the second, only
// the open form still has it. Either way the app ends in the middle of the update.
test.each(['waits', 'stays in its form'])(
  'who changes what has arrived without an answer and %s finds his change when the app ends meanwhile',
  async (place) => {
    const { demoSite, site, makeFile, loseAnswer, countOf } = await useForum();
    const isWaiting = place === 'waits';
    const page = openNewDiscussion();
    const write = async (message: string) =>
      Object.assign(page.newDiscussion, { subject: 'New', message, files: [await makeFile()] });
    if (isWaiting) {
      const text = '<p>My discussion</p>';
      await loseAnswer(ADD, () =>
        AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', text, undefined, {}, [0], 5000),
      );
      const sent = getSent(await AddonModForumOffline.getNewDiscussion(FORUM, 5000));
      Object.assign(page, { timeCreated: 5000, sent });
    } else {
      await write('My discussion');
      await loseAnswer(ADD, () => page.add());
    }
    await write('My discussion, and more');
    const call = { name: 'mod_forum_update_discussion_post', hasArrived: isWaiting };
    // The page is gone after the restart, so the sync below can only work with what was stored
    // before the update was sent.
    const { startAgain } = await endWhileSending({ demoSite, site }, call, () => page.add());
    await startAgain();
    await AddonModForumSync.syncForumDiscussions(FORUM);
    const files = demoSite.files.list(attachmentArea(forumsOf(demoSite).posts.at(-1)!));
    // One post with the longer text and one file: the change has survived, and neither the text
    // nor the attachment was added twice.
    expect([countOf('My discussion'), countOf('and more'), files.length]).toEqual([1, 1, 1]);
  },
);

test('what has arrived without an answer is not posted again when the same happens to its change or deletion', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm').mockResolvedValue(undefined);
  // Leaves the device in doubt about a discussion and then opens it from the site, so the user
  // works on the arrived post while its entry still waits.
  const discuss = async (): Promise<AddonModForumPostComponent> => {
    await loseAnswer(ADD, () => AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'My discussion'));
    return openPost(forumsOf(demoSite).posts.at(-1)!.discussion);
  };
  const changed = await discuss();
  await changed.editPost();
  changed.form.data.message = 'My discussion, and more';
  // Copies the fields, so both components share one form state and the message set above is what
  // gets sent.
  const form = Object.assign(new AddonModForumPostFormComponent(), changed);
  await loseAnswer('mod_forum_update_discussion_post', () => form.send());
  await AddonModForumSync.syncForumDiscussions(FORUM);
  expect([countOf('My discussion'), countOf('and more')]).toEqual([1, 1]);

  const deleted = await discuss();
  await loseAnswer('mod_forum_delete_post', () => deleted.deletePost());
  await AddonModForumSync.syncForumDiscussions(FORUM);
  // The second discussion began with the same text, which made two for a moment. The one left is
  // the changed first one; if the deleted one had been posted again, the first count would be 2.
  expect([countOf('My discussion'), countOf('and more')]).toEqual([1, 1]);
});

test('a post in several languages keeps them when it is changed, and is there once when its answer got lost', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  await loseAnswer(ADD, () => AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', GREETING));
  await AddonModForumSync.syncForumDiscussions(FORUM);
  const post = await openPost(forumsOf(demoSite).posts.at(-1)!.discussion);
  await post.editPost();
  // The site's text has to be compared as it was written, with all languages. The form gets that
  // text as well, while the post is shown in one language; editing the shown "Hello" would lose
  // the others.
  expect([countOf(GREETING), post.form.data.message, post.post.message]).toEqual([1, GREETING, 'Hello']);
});

test('what got lost is not taken for something with the same words that the site has got', async () => {
  const { demoSite, countOf } = await useForum();
  const { id: discussionId } = addDiscussion(demoSite, FORUM, 'A', { username: 'bilal', message: 'a' });
  const postId = forumsOf(demoSite).posts.at(-1)!.id;
  const reply = () =>
    AddonModForum.replyPost(postId, discussionId, FORUM, 'F', COURSE, 'Re: A', 'Yes', {}, undefined, true);
  const discuss = () => AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Hello');
  // These get their answers, so the device knows that the two posts belong to them and not to
  // equal ones written later.
  await Promise.all([reply(), discuss()]);
  demoSite.offline = true;
  await Promise.all([reply(), discuss()]);
  demoSite.offline = false;
  await discuss();
  // The last discussion was written with a line, yet isn't on the site: like the equal one before
  // it, it waits.
  expect([countOf('Yes'), countOf('Hello')]).toEqual([1, 1]);

  // What tells equal posts apart must outlast the app, not just be kept in memory.
  await restartApp();
  await AddonModForumSync.syncAllForums(undefined, true);
  // One reply waited and two discussions did, so 1 + 1 and 1 + 2 are expected. Less would mean
  // that a waiting one was taken for one that had arrived.
  expect([countOf('Yes'), countOf('Hello')]).toEqual([2, 3]);
});

test('of equal discussions that wait, each is there once, whether one of them has arrived or all', async () => {
  const { demoSite, loseAnswer, countOf } = await useForum();
  const discuss = () => AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Hello');
  await loseAnswer(ADD, discuss);
  demoSite.offline = true;
  await discuss();
  demoSite.offline = false;
  await AddonModForumSync.syncForumDiscussions(FORUM);
  // One had arrived and one had never left the device: the first is recognized, the second is
  // posted.
  expect([countOf('Hello'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([2, []]);

  for (const time of [1, 2])
    await AddonModForumOffline.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Hello', {}, 0, time);
  const answer = demoSite.fetch.bind(demoSite);
  vi.spyOn(demoSite, 'fetch').mockImplementation(async (request) => {
    const response = await answer(request);
    if (!request.url.endsWith(ADD)) return response;
    // The clock is already replaced at the second request, so the minutes add up and the two equal
    // discussions get different times of sending.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
    throw new TypeError('Failed to fetch');
  });
  await expect(AddonModForumSync.syncForumDiscussions(FORUM)).rejects.toThrow();
  // From here on answers come through again; otherwise the next sync would fail in the same way.
  vi.mocked(demoSite.fetch).mockImplementation(answer);
  expect(countOf('Hello')).toBe(4);
  await AddonModForumSync.syncForumDiscussions(FORUM);
  // Both were on the site already, so the count stays at 4. Each entry has to find a post of its
  // own, not both the same one.
  expect([countOf('Hello'), await AddonModForumOffline.getAllNewDiscussions()]).toEqual([4, []]);
});

test('who writes the same again while a sync looks for the first discussion has both', async () => {
  const { demoSite, countOf } = await useForum();
  const discuss = () =>
    AddonModForumHelper.addNewDiscussion(FORUM, 'F', COURSE, 'New', 'Hello', [], {}, [
      ADDON_MOD_FORUM_ALL_PARTICIPANTS,
    ]);
  const sync = () => AddonModForumSync.syncForumDiscussions(FORUM);
  demoSite.offline = true;
  await discuss();
  demoSite.offline = false;
  const answer = demoSite.fetch.bind(demoSite);
  vi.spyOn(demoSite, 'fetch').mockImplementation(async (request) => {
    const response = await answer(request);
    // The site has carried out the request, but its sender has no answer yet. A sync at this
    // moment sees a post with the same words as the waiting one and must not take it for that.
    if (request.url.endsWith(ADD)) await sync();
    return response;
  });
  await discuss();
  vi.mocked(demoSite.fetch).mockImplementation(answer);
  await sync();
  // A count of 1 would mean that the first discussion was dropped in favour of the second.
  expect(countOf('Hello')).toBe(2);
});
