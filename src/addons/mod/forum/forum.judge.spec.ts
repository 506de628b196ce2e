/*
 * Plays a person who writes, changes and deletes forum posts through the pages and components,
 * with random picks, against a demo site. The function describe boils a post down to one line of
 * text, and by that line a played work, a shown post and a post on the site are recognised as the
 * same. The begin function sets up the state that the acts share and returns them with a view of
 * what the site has. An act opens a page, finds or adds its work and passes the request to
 * play.save, whose result decides whether a form is tried again.
 */
import { addDiscussion, attachmentArea, forumsOf, type SitePost } from '../../../../demo-site/forums/discussions';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { AddonModForumPostComponent } from './components/post/post';
import { AddonModForumPostFormComponent } from './components/post-form/post-form';
import { AddonModForumDiscussionPage } from './pages/discussion/discussion';
import { AddonModForumNewDiscussionPage } from './pages/new-discussion/new-discussion';
import { ADDON_MOD_FORUM_SCHEMA } from './services/database';
import { AddonModForumOffline } from './services/forum-offline';
import { AddonModForumSyncCronHandler } from './services/handlers/sync-cron';
import type { AddonModForumPostItem } from './types';

const COURSE = 90;
const PLACE = { courseId: COURSE, cmId: 9041, forumId: 10_041 };

/** What somebody has written, in one line. Posts that begin a discussion answer nothing. */
const describe = (
  parent: number | null | undefined,
  { subject, message }: { subject: string; message: string | null },
  files: CoreFileEntry[] | string[] = [],
): string =>
  [
    `${parent ?? 0} ${subject}: ${CoreTextUtils.cleanTags(message)}`,
    ...files.map((file) => (typeof file === 'string' ? file : CoreFile.getFileName(file))).sort(),
  ].join(' + ');

judge('the site has the posts that were written last', {
  username: 'aino',
  schemas: [ADDON_MOD_FORUM_SCHEMA, CORE_RATING_SCHEMA],
  syncs: [AddonModForumSyncCronHandler],
  seeds: [1, 2],
  requests: 15,
  // What the acts share lives in this closure, so a new call starts with empty sets and a common
  // discussion of its own.
  async begin(play) {
    const site = play.demoSite;
    const { id: common } = addDiscussion(site, PLACE.forumId, 'Common', { username: 'bilal', message: 'For all' });
    // Taken after the common discussion was added, so that its first post counts as somebody
    // else's. Taken before, that post would pass for one of the person's own.
    const earlier = new Set(forumsOf(site).posts.map(({ id }) => id));
    const ownOnSite = (): SitePost[] => forumsOf(site).posts.filter(({ id }) => !earlier.has(id));
    const filesOf = (post: SitePost): string[] =>
      site.files.list(attachmentArea(post)).map(({ path }) => path.split('/').at(-1)!);

    const fillIn = async (form: { subject: string; message: string | null; files: CoreFileEntry[] }) => {
      const isCommon = !play.pick(3); // people write the same again
      // An empty subject is filled in whatever the picks are. One that is there stays when the
      // pick is 0, so a change may leave the subject as it was.
      if (!form.subject || play.pick(2)) form.subject = isCommon ? 'Question' : play.write();
      form.message = `<p>${isCommon ? 'Who has it?' : play.write()}</p>`;
      // Changes the array in place, as the form keeps hold of it. Removing 0 entries puts the new
      // file before the others, removing 1 puts it in place of the first; in an empty array both
      // just add it.
      if (!play.pick(4)) form.files.splice(0, play.pick(2), await CoreFile.writeFile(`tmp/${play.write()}.txt`, 'x'));
      else if (!play.pick(5)) form.files.splice(0);
    };
    /** Fills in a form and saves it, perhaps several times, until the site has it or the person gives up. */
    const save = async (
      work: PlayedWork,
      form: Parameters<typeof fillIn>[0],
      parent: () => number,
      act: () => Promise<unknown>,
    ): Promise<void> => {
      // The set is declared further down, which works because this runs only from the acts, when
      // begin has finished. A work that is not saved in three tries stays in the set.
      unsure.add(work);
      for (let isSaved = false, tries = 0; !isSaved && tries < 3; tries++) {
        // The first try fills in the form; a later one may send the same text again. The line that
        // describes the work has to be made after this, from what is really sent.
        if (!tries || play.pick(2)) await fillIn(form);
        isSaved = await play.save(work, describe(parent(), form, form.files), act);
        if (isSaved) unsure.delete(work);
        play.passTime(play.pickFrom([1, 7]));
        if (!play.pick(3)) play.line = 'good';
      }
    };

    // No template calls the hooks here, so they are called by hand in the order of Angular, and
    // the one of Ionic comes last.
    const openDiscussion = async (discussionId: number) => {
      const page = play.open(AddonModForumDiscussionPage, {}, { ...PLACE, discussionId });
      page.ngOnInit();
      await page.ngAfterViewInit();
      await page.ionViewDidEnter();
      return page;
    };
    // The post and its form get the same form object of the page: what editPost or showReplyForm
    // puts there is what write reads and sends.
    const inputsFor = (post: AddonModForumPostItem, page: AddonModForumDiscussionPage) => ({
      ...{ post, courseId: COURSE, discussionId: page.discussionId, component: page.component },
      ...{ componentId: PLACE.cmId, form: page.form, forum: page.forum, accessInfo: page.accessInfo },
    });
    // A shown subject is HTML while forms and the site have plain text, so it is decoded first: Q
    // &amp; A becomes Q & A and gives the same line.
    const describePost = ({ parentid, subject, message, attachments }: AddonModForumPostItem): string =>
      describe(parentid, { subject: CoreTextUtils.decodeHTML(subject), message }, attachments);
    const deletedIds = new Set<number>();
    /** What the person was told could not be saved, so that its last version may be shown. */
    const unsure = new Set<PlayedWork>();
    const describeOnSite = (post: SitePost): string => describe(post.parent, post, filesOf(post));
    /**
     * What a post is of which the person has written the latest version. The site may have an earlier one of what waits,
     * or have deleted it without an answer, so that the person was told that it could not.
     */
    const workOf = (post: AddonModForumPostItem): PlayedWork | undefined => {
      // A post that the site has is matched by the site's version, not by the shown one. A waiting
      // post has a negative id and is found by its text. A positive id that is gone from the site
      // gives undefined, and the acts then leave the post alone.
      const there = ownOnSite().find(({ id }) => id === post.id);
      if (deletedIds.has(post.id)) play.fail(`shows the deleted ${describePost(post)}`);
      if (!there) return post.id < 0 ? play.find(describePost(post)) : undefined;
      const work = play.existing.find(({ accepted }) => accepted.includes(describeOnSite(there)));
      // the names of new files are only known when the site could be asked
      if (work && !unsure.has(work))
        play.expect(work, describePost({ ...post, attachments: filesOf(there).map((filename) => ({ filename })) }));
      return work;
    };
    /** Opens a discussion, and does something with one of its posts that are fit for it. */
    const withPost = async (
      isFit: (post: AddonModForumPostItem) => unknown,
      act: (
        post: AddonModForumPostItem,
        component: AddonModForumPostComponent,
        page: AddonModForumDiscussionPage,
      ) => Promise<unknown>,
    ): Promise<boolean> => {
      // The common discussion keeps the list from being empty before anything was written. A
      // discussion is listed once for each own post in it, so two replies in the common one make
      // it three entries.
      const page = await openDiscussion(play.pickFrom([common, ...ownOnSite().map(({ discussion }) => discussion)]));
      const posts = [...(page.startingPost ? [page.startingPost] : []), ...page.rows.map(({ post }) => post)];
      const fit = posts.filter((post) => isFit(post));
      if (!fit.length) return false;
      const post = play.pickFrom(fit);
      const component = play.open(AddonModForumPostComponent, inputsFor(post, page));
      component.ngOnChanges();
      // Whoever emits the event does not wait for its listener, so the promise of the page is kept
      // and awaited before the pages are closed.
      let showing: Promise<void> | undefined;
      component.onPostChange.subscribe(() => (showing = page.postListChanged()));
      await act(post, component, page);
      await showing;
      play.closeAll();
      return true;
    };
    const isOwn = ({ id }: AddonModForumPostItem): boolean => id < 0 || !earlier.has(id);
    const write = async (
      work: PlayedWork,
      post: AddonModForumPostItem,
      component: AddonModForumPostComponent,
      page: AddonModForumDiscussionPage,
    ): Promise<void> => {
      const form = play.open(AddonModForumPostFormComponent, inputsFor(post, page));
      // Passes the news on to the post component, whose listener in withPost makes the page read
      // its posts again.
      form.onPostChange.subscribe(() => component.onPostChange.emit());
      form.ngOnInit();
      const { data } = page.form;
      // The parent is worked out anew at each try. Data with an id belongs to an existing post and
      // keeps the parent of that post; otherwise the post being replied to is the parent.
      await save(
        work,
        data,
        () => (data.id ? (post.parentid ?? 0) : data.replyingTo),
        () => form.send(),
      );
    };

    return {
      onSite: () => ownOnSite().map(describeOnSite),
      acts: {
        async discuss() {
          for (let count = 1 + play.pick(3); count; count--) {
            // A time of 0 opens an empty form; a waiting discussion is opened by the time at which
            // it was created.
            const page = play.open(AddonModForumNewDiscussionPage, {}, { ...PLACE, timeCreated: 0 });
            await page.ngOnInit();
            if (!page.showForm) return false;
            await save(
              play.add(),
              page.newDiscussion,
              () => 0,
              () => page.add(),
            );
            play.close(page);
          }
          return true;
        },
        async 'change or discard a waiting discussion'() {
          const stored = await AddonModForumOffline.getNewDiscussions(PLACE.forumId);
          const waiting = stored.find(({ message }) => message); // the others are deleted
          if (!waiting) return false;
          const page = play.open(AddonModForumNewDiscussionPage, {}, { ...PLACE, timeCreated: waiting.timecreated });
          await page.ngOnInit();
          if (!page.showForm) return false;
          // Looked up before save fills in the form, because the old text is what the work is
          // found by.
          const work = play.find(describe(0, page.newDiscussion, page.newDiscussion.files));
          // what has arrived and was answered can't be deleted any more: its author is told so
          const isAnswered = ownOnSite().some(
            ({ id, message }) => waiting.sent?.includes(message) && ownOnSite().some(({ parent }) => parent === id),
          );
          // Discarding is tried only when the pick is 0 and nobody has answered; otherwise the
          // discussion is changed.
          if (play.pick(3) || isAnswered)
            await save(
              work,
              page.newDiscussion,
              () => 0,
              () => page.add(),
            );
          else await play.save(work, undefined, () => page.discard());
          play.close(page);
          return true;
        },
        reply: () =>
          withPost(
            ({ id, capabilities }) => id > 0 && capabilities.reply,
            async (post, component, page) => {
              // the site may have deleted it without an answer
              if (isOwn(post) && workOf(post)?.accepted.length !== 1) return;
              // Each round adds a work of its own. It must end once a reply waits in this
              // discussion, as the next round would then change that reply while a new work was
              // counted.
              do {
                await component.showReplyForm(new Event('click'));
                await write(play.add(), post, component, page);
                // one that waits is changed in place of writing another one
              } while (play.pick(2) && !(await AddonModForumOffline.hasDiscussionReplies(page.discussionId)));
            },
          ),
        // A waiting post can be changed without a connection; one that the site has needs the
        // right to edit and a connection.
        change: () =>
          withPost(
            (post) => isOwn(post) && (post.id < 0 || (post.capabilities.edit && CoreNetwork.isOnline())),
            async (post, component, page) => {
              const work = workOf(post);
              if (!work) return;
              await component.editPost();
              const { data } = page.form;
              if (!data.isEditing) return;
              // The form must begin with the latest version of the work. This is checked before
              // write, which overwrites the data.
              play.expect(work, describe(post.parentid, data, data.files), 'the form');
              await write(work, post, component, page);
            },
          ),
        // A post with an answer is left out. The line of an answer begins with the id of its
        // parent and a space, so 12 finds the answers to post 12 but not those to 123.
        delete: () =>
          withPost(
            (post) =>
              isOwn(post) &&
              (post.id < 0 || (post.capabilities.delete && CoreNetwork.isOnline())) &&
              !play.existing.some(({ accepted }) => accepted.some((text) => text?.startsWith(`${post.id} `))),
            async (post, component) => {
              const work = workOf(post);
              if (!work) return;
              // Undefined in place of a line says that nothing of the work is to be left.
              const isDeleted = await play.save(work, undefined, () =>
                post.id < 0 ? component.discardOfflineReply() : component.deletePost(),
              );
              // Noted only when the deletion went through, since workOf fails the play if a noted
              // id is shown again.
              if (isDeleted) deletedIds.add(post.id);
            },
          ),
      },
    };
  },
});
