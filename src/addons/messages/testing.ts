/*
 * Sets a test up with a demo site, the message pages under their route and a logged-in user, and
 * hands back the site and the element that holds the pages.
 */
import type { DemoSite } from '../../../demo-site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { ADDON_MESSAGES_SCHEMA } from './services/database';

/** Gives the test the pages for messages, with somebody logged in. */
export async function useMessagePages(username: string): Promise<{ demoSite: DemoSite; app: HTMLElement }> {
  const demoSite = await useDemoSite({ schemas: [ADDON_MESSAGES_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([
    {
      path: 'main/messages',
      loadChildren: async () => (await import('./messages-lazy.module')).AddonMessagesLazyModule,
    },
  ]).nativeElement as HTMLElement;
  // Comes after the demo site has got its schemas and before somebody logs in.
  await initializeDatabases();
  await logIn(demoSite, username);
  return { demoSite, app };
}
