/*
 * Runs the viewer page against a demo site and checks what becomes of comments and deletions that
 * wait on the device. `open` logs in and shows the page, then a test switches the connection with
 * `playConnection`, so that work is first stored and later sent. The outcome is read from the text
 * area, the page's list and the requests that the demo site has received.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCommentsLazyModule } from '../../comments-lazy.module';
import { CoreCommentsOffline } from '../../services/comments-offline';
import { CoreCommentsSync } from '../../services/comments-sync';
import { CORE_COMMENTS_SCHEMA } from '../../services/database';
import { CoreCommentsViewerPage } from './viewer';

/**
 * In the order of the parameters of the offline service, so that it can be spread into its calls.
 */
const ITEM = ['module', 235, 'mod_data', 3, 'database_entry'] as const;

async function open(): Promise<{
  area: HTMLTextAreaElement;
  page: CoreCommentsViewerPage;
  app: ReturnType<typeof usePages>;
  demoSite: DemoSite;
}> {
  const demoSite = await useDemoSite({ schemas: [CORE_COMMENTS_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([{ path: 'comments', loadChildren: () => CoreCommentsLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate(`/comments/${ITEM.slice(0, 4).join('/')}`, { params: { area: ITEM[4] } });
  const area = await vi.waitUntil(() => (app.nativeElement as HTMLElement).querySelector('textarea'));
  const page = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreCommentsViewerPage)
    .componentInstance as CoreCommentsViewerPage;
  return { area, page, app, demoSite };
}

test('the form offers what waits until it is sent, and keeps what is typed meanwhile', async () => {
  const { area, page, app } = await open();
  playConnection('none');
  // The page gets the text as HTML but offers it as it was typed: `&lt;` becomes `<`, and `<br>` a
  // line break.
  await page.addComment('1 &lt; 2<br>two');
  await expect.poll(() => area.value).toBe('1 < 2\ntwo');
  playConnection('wifi');
  await page.refreshComments(true);
  await expect.poll(() => area.value).toBe('');

  area.value = 'Half a thought';
  area.dispatchEvent(new Event('input'));
  // Stored without the page, whose `offlineComment` stays unset, so loading again leaves the form
  // alone.
  await CoreCommentsOffline.saveComment('Another', ...ITEM);
  await CoreCommentsSync.syncAllComments();
  await vi.waitUntil(() => page.commentsLoaded && page.list.comments.length === 2);
  await app.whenStable();
  expect([area.isConnected, area.value]).toEqual([true, 'Half a thought']);
});

test('what the form offers is sent once, also when a sync is just doing it', async () => {
  const { page, demoSite } = await open();
  playConnection('none');
  await page.addComment('On the train');
  playConnection('wifi');
  // If the sync comes first, `addComment` recognises the waiting text, waits for the sync and
  // finds the stored comment gone, so it sends nothing itself.
  await Promise.all([CoreCommentsSync.syncAllComments(), page.addComment('On the train')]);
  expect(demoSite.received.filter(({ name }) => name === 'core_comment_add_comments')).toHaveLength(1);
});

test('a deletion that the site refuses can be taken back', async () => {
  const { page, demoSite } = await open();
  await page.addComment('Mine');
  const [comment] = page.list.comments;
  playConnection('none');
  await CoreCommentsOffline.deleteComment(comment.id, ...ITEM);
  playConnection('wifi');
  // The comment still exists on the site, so the search after the refusal finds 1 of 1 and the
  // sync gives up. `sentat` is cleared again, which keeps the comment in the list, marked as
  // deleted.
  demoSite.failNext('nope', { functionName: 'core_comment_delete_comments' });
  await page.refreshComments(false);
  expect(page.list.comments).toMatchObject([{ id: comment.id, deleted: true }]);
});

test('nobody is told that a comment is deleted that was sent while he was asked', async () => {
  const { page } = await open();
  playConnection('none');
  await page.addComment('Blue');
  playConnection('wifi');
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  // A sync takes the place of the question, so the comment has left the device by the time the
  // answer comes.
  vi.spyOn(dialogs, 'showDeleteConfirm').mockImplementation(() => CoreCommentsSync.syncAllComments());
  const tell = vi.spyOn(dialogs, 'showToast');
  await page.deleteComment(page.offlineComment!);
  expect([page.list.comments, tell.mock.calls]).toMatchObject([[{ content: 'Blue' }], []]);
});
