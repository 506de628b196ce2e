/*
 * Plays writing, deleting and undoing on the comments page against the demo site, to check which
 * comments the site has in the end. Each act opens a new page, matches the comments shown there
 * with the work that the play tracks, and saves through the page. The acts share the comment that
 * the form offers and a map of deleted comments, so one act can continue what another began.
 */
import { databasesOf } from '../../../../demo-site/databases/databases';
import { blogOf } from '../../../../demo-site/data/blog';
import { type CommentedItem, commentsOn } from '../../../../demo-site/functions/comments';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { CoreCommentsViewerPage } from './pages/viewer/viewer';
import { CORE_COMMENTS_SCHEMA } from './services/database';
import { CoreCommentsSyncCronHandler } from './services/handlers/sync-cron';

judge('the site has the comments that were written last', {
  username: 'aino',
  schemas: [CORE_COMMENTS_SCHEMA],
  syncs: [CoreCommentsSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const site = play.demoSite;
    const [entry] = databasesOf(site).entries.filter(({ dataid }) => dataid === 10_201);
    const [blog] = blogOf(site);
    const item = play.pickFrom<CommentedItem>([
      { contextlevel: 'module', instanceid: 9201, component: 'mod_data', itemid: entry.id, area: 'database_entry' },
      { contextlevel: 'user', instanceid: blog.userid, component: 'blog', itemid: blog.id, area: 'format_blog' },
    ]);
    const onSite = (): string[] => commentsOn(item, site).map(({ content }) => content);
    // Comments that the site has from the start are made known to the play, as open looks up the
    // shown ones with find.
    for (const content of onSite()) play.add(content);
    /** Whether the site has an earlier version of what waits. It goes when the latest one is sent. */
    const isOlder = (content: string): boolean =>
      onSite().includes(content) && !play.existing.some(({ accepted }) => accepted.includes(content));
    /** The comment that the form offers, as it waits on the device. */
    let offered: PlayedWork | undefined;
    // Keyed by comment id. An undo needs the work that was deleted, to save its text again under
    // the same work.
    const deleted = new Map<number, PlayedWork>();

    const open = async () => {
      const page = play.open(
        CoreCommentsViewerPage,
        {},
        {
          ...{ contextLevel: item.contextlevel, instanceId: item.instanceid, componentName: item.component },
          ...{ itemId: item.itemid, area: item.area },
        },
      );
      Object.assign(page, {
        form: {
          // A getter follows the page's text; a plain property would keep the text from before
          // ngOnInit.
          get message() {
            return page.newComment;
          },
        },
      });
      await page.ngOnInit();
      // Deleted comments and earlier versions are skipped, as neither is the current text of a
      // tracked work.
      for (const { deleted: isDeleted, content } of page.list.comments)
        if (!isDeleted && !isOlder(content)) play.find(content);
      offered = page.newComment ? play.find(page.newComment) : undefined;
      return page;
    };

    return {
      onSite,
      acts: {
        async write() {
          const page = await open();
          // people may write the next one at once
          for (let count = 1 + play.pick(3); count; count--) {
            // An offered comment is edited and stays the same work; without one, the text is a new
            // work.
            const work = offered ?? play.add();
            // When a comment is offered and the pick is 0, its text is saved unchanged. The fixed
            // "Thanks" makes it possible that two comments are equal.
            const text = offered && !play.pick(3) ? page.newComment : play.pickFrom([play.write(), 'Thanks']);
            await play.save(work, text, () => page.addComment(text));
            // If the comment still waits on the device, the next round edits it. Otherwise the
            // next round adds another one.
            offered = page.offlineComment && work;
            play.passTime(1);
          }
          play.close(page);
        },
        async delete() {
          const page = await open();
          const own = page.list.comments.filter((comment) => comment.delete && !comment.deleted);
          // The comment that waits on the device isn't taken from the list, so it is added to the
          // choice separately.
          const comment = play.pickFrom([...own, ...(page.offlineComment ? [page.offlineComment] : [])]);
          if (!comment) return false;
          const content = CoreTextUtils.decodeHTML(comment.content); // what waits is shown as HTML
          // one of two equal ones may be an earlier version of what waits
          if (content === 'Thanks' && page.hasOffline) return false;
          // An earlier version isn't the current text of a work, so its deletion is done on the
          // page without recording it in the play.
          if (isOlder(content)) return page.deleteComment(comment);
          const work = play.find(content);
          await play.save(work, undefined, () => page.deleteComment(comment));
          // A comment that only waits on the device has no id, so it isn't kept for an undo.
          if ('id' in comment) deleted.set(comment.id, work);
          play.close(page);
          return true;
        },
        async undo() {
          const page = await open();
          const comment = page.list.comments.find(({ deleted }) => deleted);
          if (!comment) return false;
          await play.save(deleted.get(comment.id)!, comment.content, () => page.undoDeleteComment(comment));
          play.close(page);
          return true;
        },
      },
    };
  },
});
