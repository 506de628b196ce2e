/*
 * Opens profiles of the demo site as a student and checks the page's text, its handlers and what
 * it logs. Each test goes through the helper that navigates and then polls for a text, because the
 * profile arrives after the navigation. Failures are set on the demo site before navigating, so
 * that the first load or the logging of the view meets them.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreAnalyticsService } from '@/core/services/analytics';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreUserDelegate, CoreUserDelegateService } from '../../services/user-delegate';
import { USER_SITE_SCHEMA } from '../../services/user/schema';

const ADA = 3;
const TOMAS = 4;
const SAMUEL = 6;
const BRIDGES = 2;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  app = usePages([
    { path: 'user', loadChildren: async () => (await import('../../user-lazy.module')).CoreUserLazyModule },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'student');
});

async function show(userId: number, text: string, courseId?: number): Promise<void> {
  await CoreNavigator.navigate('/user', { params: { userId, courseId } });
  await vi.waitFor(() => expect(app.textContent).toContain(text));
}

test('shows who somebody is, and what one can do', async () => {
  // One handler per type, each with a title made from its type, so that the text of the page tells
  // where each of them landed.
  const action = vi.fn();
  const { TYPE_ACTION, TYPE_COMMUNICATION, TYPE_NEW_PAGE } = CoreUserDelegateService;
  [TYPE_NEW_PAGE, TYPE_ACTION, TYPE_COMMUNICATION].forEach((type) =>
    CoreUserDelegate.registerHandler({
      name: type,
      type,
      isEnabled: async () => true,
      getDisplayData: () => ({ title: `do-${type}`, showBadge: true, badge: 7, action }),
    }),
  );
  CoreEvents.trigger(CoreEvents.LOGIN, {}, CoreSites.getCurrentSiteId());

  await show(TOMAS, 'Teacher', BRIDGES);
  // The expression checks the order on the page: communication, details, new pages with their
  // badge, then actions. The "s" flag lets the dots match across line breaks.
  await vi.waitFor(() => expect(app.textContent).toMatch(/do-communication.*Details.*do-newpage.*7.*do-action/s));
  Array.from(app.querySelectorAll('ion-button'))
    .find(({ textContent }) => textContent.includes('do-action'))!
    .click();
  expect(action).toHaveBeenCalledWith(expect.any(Event), expect.objectContaining({ id: TOMAS }), 'course', BRIDGES);

  // a link opens another profile while the page is open
  await show(SAMUEL, 'Samuel Okafor', CoreSites.getCurrentSiteHomeId());
  // The page treats the site home as no course, so the roles shown for the first profile must be
  // gone.
  expect(app.textContent).not.toContain('Roles');
});

test.each([
  ['wsaccessusersuspended', ['This account has been suspended.', 'Last access']],
  ['userdeleted', ['This account has been deleted.']],
  ['notenrolledprofile', ['This user is not enrolled in the course.']],
])('tells what is the matter with an account: %s', async (code, texts) => {
  // The profile itself still loads. It is the call that records the view which fails, and its
  // error code tells the state of the account.
  demoSite.failNext(code, { functionName: 'core_user_view_user_profile' });
  await show(SAMUEL, texts[0]);
  // Counts the visible texts: a suspended account keeps its details, which makes two, while a
  // deleted or not enrolled one shows its message alone.
  expect(['Last access', 'This account', 'This user'].filter((text) => app.textContent.includes(text))).toHaveLength(
    texts.length,
  );
});

test('says that there is nobody to show', async () => {
  await show(999, 'There are no details about this user that you can see.');
});

test('can be tried again after a lost line', async () => {
  demoSite.offline = true;
  // A lost connection is not an answer from the site, so the page offers to load again, unlike for
  // the unknown user above.
  await show(SAMUEL, 'The content could not be loaded.');
  demoSite.offline = false;
  app.querySelector<HTMLElement>('core-load-error ion-button')!.click();
  await vi.waitFor(() => expect(app.textContent).toContain('Samuel Okafor'));
});

test.each([
  [ADA, BRIDGES, ''],
  [SAMUEL, BRIDGES, '?id=6&course=2'],
  [SAMUEL, undefined, '?id=6'],
])('notes a view once (%i in %s)', async (userId, courseId, query) => {
  // The spy must be in place before the page opens, since the view is logged during the first
  // load.
  const logEvent = vi.spyOn(TestBed.inject(CoreAnalyticsService), 'logEvent').mockResolvedValue();
  await show(userId, 'Last access', courseId);
  // Not all events have a URL. The rows above expect no query for one's own profile, and the
  // course only where there is one.
  const views = () =>
    logEvent.mock.calls.filter(([event]) => 'url' in event && event.url === `/user/profile.php${query}`);
  await vi.waitFor(() => expect(views()).toHaveLength(1));
});
