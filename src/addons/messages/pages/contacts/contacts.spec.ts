import { expect, test, vi } from 'vitest';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import type { BackButtonEvent } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { ADDON_MESSAGES_SCHEMA } from '../../services/database';

/** As the device's button does. Answers whether the page itself had to go. */
function goBack(): boolean {
  let leavesPage = false;
  const handlers: Parameters<BackButtonEvent['detail']['register']>[] = [
    [
      0,
      () => {
        leavesPage = true;
      },
    ],
  ];
  document.dispatchEvent(
    new CustomEvent('ionBackButton', {
      detail: { register: (...handler: (typeof handlers)[0]) => void handlers.push(handler) },
    }),
  );
  const runNext = (): void =>
    void handlers
      .sort(([a], [b]) => a - b)
      .pop()?.[1](runNext);
  runNext();
  return leavesPage;
}

test('back leads to the first tab before it leads away', async () => {
  const demoSite = await useDemoSite({ schemas: [ADDON_MESSAGES_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([
    {
      path: 'main/messages',
      loadChildren: async () => (await import('../../messages-lazy.module')).AddonMessagesLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'student');

  await CoreNavigator.navigate('/main/messages/contacts');
  const tabs = await vi.waitUntil(() => {
    const found = app.querySelectorAll<HTMLElement>('[role=tab]');
    return found.length === 2 && found;
  });
  const selected = (): number => [...tabs].findIndex((tab) => tab.ariaSelected === 'true');
  await vi.waitFor(() => expect(selected()).toBe(0));
  tabs[1].click();
  await vi.waitFor(() => expect(selected()).toBe(1));
  await vi.waitFor(() => expect(goBack()).toBe(false)); // once the page has come to rest
  await vi.waitFor(() => expect(selected()).toBe(0));
  expect(goBack()).toBe(true);
});
