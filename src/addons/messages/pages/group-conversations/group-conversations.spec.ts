import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { ADDON_MESSAGES_SCHEMA } from '../../services/database';

test('a conversation is only marked in the list while it is open', async () => {
  onTestFinished(() => page.viewport(412, 839));
  await page.viewport(1024, 768);
  const demoSite = await useDemoSite({ schemas: [ADDON_MESSAGES_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([
    {
      path: 'main/messages',
      loadChildren: async () => (await import('../../messages-lazy.module')).AddonMessagesLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'teacher');
  const marked = (): number => app.querySelectorAll('[aria-current=page]').length;

  await CoreNavigator.navigate('/main/messages/group-conversations/discussion/6');
  await vi.waitFor(() => expect(marked()).toBe(1), 5000);
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(marked()).toBe(0));
});
