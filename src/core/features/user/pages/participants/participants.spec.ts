/*
 * Drives the participants page through its lazy route against the demo site and checks what
 * appears in the DOM. Before each test the demo site, the page container, the databases and a
 * teacher's login are set up in that order. The page tests then navigate to a course, type into
 * the search box or click, and poll until the list shows the expected names. The last test opens
 * no page and asks the source tracker directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreRoutedItemsManagerSourcesTracker as Tracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { SEARCH_HISTORY_SITE_SCHEMA } from '@/core/features/search/services/search-history-db';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreUserParticipantsSource } from '../../classes/participants-source';
import { USER_SITE_SCHEMA } from '../../services/user/schema';

const LECTURE = 95;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA, SEARCH_HISTORY_SITE_SCHEMA] });
  app = usePages([
    {
      path: ':courseId',
      loadChildren: async () => (await import('../../user-course-lazy.module')).CoreUserCourseLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'teacher');
});

/**
 * Reads the DOM anew at each call, so that it can be polled while the list is still loading.
 */
const names = (): string[] =>
  Array.from(app.querySelectorAll('page-core-user-participants ion-list .item-heading'), ({ textContent }) =>
    textContent.trim(),
  );

async function search(text: string): Promise<void> {
  const field = await vi.waitUntil(() => app.querySelector<HTMLInputElement>('core-search-box input'));
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  // A missing button gives undefined here, not null, so this also waits until the button exists.
  await vi.waitFor(() =>
    expect(app.querySelector('core-search-box ion-button')?.getAttribute('aria-disabled')).toBeNull(),
  );
  app.querySelector('core-search-box form')!.dispatchEvent(new Event('submit', { cancelable: true }));
}

test('lists a large class a little at a time, and finds people in it', async () => {
  await CoreNavigator.navigate(`/${LECTURE}`);
  await vi.waitFor(() => expect(names().slice(0, 3)).toEqual(['Tomás Ribeiro', 'Bea Sørensen', 'Abena Abara']));
  // The demo class is larger than one page of the list, so a short list shows that the rest was
  // left for later.
  expect(names().length).toBeLessThan(50);

  await search('zoltán z');
  // Sets are compared because the order of the results does not matter here.
  await vi.waitFor(() => expect(new Set(names())).toEqual(new Set(['Zoltán Zhou', 'Zoltán Zieliński'])));
  expect(app.querySelector('.matchtext, mark')?.textContent.toLowerCase()).toBe('zoltán z');
  await search('nobody at all');
  await vi.waitFor(() => expect(app.textContent).toContain('No results'));

  app.querySelector<HTMLElement>('.core-search-clear')!.click();
  await vi.waitFor(() => expect(names()).toContain('Tomás Ribeiro'));
});

test('tries again when the list could not be had', async () => {
  // Just one call fails, so the click on the button below can get the list.
  demoSite.failNext('nopermissions', { functionName: 'core_enrol_get_enrolled_users', message: 'Not you.' });
  await CoreNavigator.navigate(`/${LECTURE}`);
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('Not you.'));
  const button = await vi.waitUntil(() => app.querySelector<HTMLElement>('core-infinite-loading ion-button'));
  expect(button.textContent.trim()).toBe('Try again');
  button.click();
  await vi.waitFor(() => expect(names()).toContain('Tomás Ribeiro'));
});

test('a search has a list of its own', () => {
  const [all, found] = [
    Tracker.getOrCreateSource(CoreUserParticipantsSource, [2]),
    Tracker.getOrCreateSource(CoreUserParticipantsSource, [2, 'mei']),
  ];
  // Without a search the id has a placeholder in its last part, which keeps it apart from the ids
  // of searches.
  expect([CoreUserParticipantsSource.getSourceId(2), all === found, found.getItemQueryParams()]).toEqual([
    'participants-2-__empty__',
    false,
    { search: 'mei' },
  ]);
});
