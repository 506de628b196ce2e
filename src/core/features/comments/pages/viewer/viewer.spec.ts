import { expect, test, vi } from 'vitest';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCommentsLazyModule } from '../../comments-lazy.module';
import { CoreCommentsOffline } from '../../services/comments-offline';
import { CoreCommentsSync } from '../../services/comments-sync';
import { CORE_COMMENTS_SCHEMA } from '../../services/database';
import { CoreCommentsViewerPage } from './viewer';

const ITEM = ['module', 235, 'mod_data', 3, 'database_entry'] as const;

test('the form offers what waits until it is sent, and keeps what is typed meanwhile', async () => {
  const demoSite = await useDemoSite({ schemas: [CORE_COMMENTS_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([{ path: 'comments', loadChildren: () => CoreCommentsLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate(`/comments/${ITEM.slice(0, 4).join('/')}`, { params: { area: ITEM[4] } });
  const area = await vi.waitUntil(() => (app.nativeElement as HTMLElement).querySelector('textarea'));
  const page = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreCommentsViewerPage).componentInstance as CoreCommentsViewerPage;

  playConnection('none');
  await page.addComment('One<br>two');
  await expect.poll(() => area.value).toBe('One\ntwo');
  playConnection('wifi');
  await page.refreshComments(true);
  await expect.poll(() => area.value).toBe('');

  area.value = 'Half a thought';
  area.dispatchEvent(new Event('input'));
  await CoreCommentsOffline.saveComment('Another', ...ITEM);
  await CoreCommentsSync.syncAllComments();
  await vi.waitUntil(() => page.commentsLoaded && page.list.comments.length === 2);
  await app.whenStable();
  expect([area.isConnected, area.value]).toEqual([true, 'Half a thought']);
});
