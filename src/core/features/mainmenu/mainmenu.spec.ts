/*
 * Drives the menu through real routes, clicks and a demo site, and checks the addresses and the
 * buttons of the bar. `beforeEach` prepares modules, databases and handlers; a test then logs in
 * and calls `enter`, which opens the menu. `tap` and `goBack` act as the user does and wait until
 * the page has changed. Tests that switch features off update the site info afterwards, which is
 * how the menu learns of it.
 */
import { ApplicationInitStatus, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouterModule } from '@angular/router';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { buildRoutes, ROOT_ROUTES } from '@/core/classes/routes';
import { CoreCourseProvider } from '@/core/features/course/services/course';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { IonicModule } from '@/core/ionic';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Router, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import {
  CoreMainMenuHomeRoutingModule,
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from './mainmenu-routing.module';
import { CoreMainMenuModule } from './mainmenu.module';
import { CoreMainMenuHomeDelegate } from './services/home-delegate';
import { CoreMainMenuProvider } from './services/mainmenu';
import { CoreMainMenuDelegate } from './services/mainmenu-delegate';
import type { CoreMainMenuHandlerData } from './types';

@Component({ template: 'page' })
class PageComponent {}

/**
 * The nested outlet lets `list/item` open as a child of the list, which the test of an item beside
 * a list needs.
 */
@Component({ template: '<ion-router-outlet></ion-router-outlet>', imports: [IonicModule] })
class ListComponent {}

let demoSite: DemoSite;
/** The data of the menu entries, by the names of their pages. */
let shown: Record<string, CoreMainMenuHandlerData>;

/** Starts the app with four additional menu entries, three of which have a tab. */
beforeEach(async () => {
  // Each name is at once the handler's name, its title, its path and its `mainMenuTabRoot`. The
  // last two have to agree, or the menu wouldn't recognise the first page of the tab when the user
  // goes back.
  const names = ['courses', 'messages', 'calendar', 'tags'];
  TestBed.configureTestingModule({
    imports: [
      RouterModule,
      CoreMainMenuModule,
      CoreMainMenuHomeRoutingModule.forChild(['dashboard', 'site'].map((path) => ({ path, component: PageComponent }))),
      CoreMainMenuTabRoutingModule.forChild([{ path: 'inner', component: PageComponent }]),
      CoreMainMenuRoutingModule.forChild(
        names.map((path) => ({
          path,
          children: [
            { path: '', component: PageComponent, data: { mainMenuTabRoot: path } },
            { path: 'inner', component: PageComponent },
            { path: 'list', component: ListComponent, children: [{ path: 'item', component: PageComponent }] },
          ],
        })),
      ),
    ],
    providers: [
      // the steps of the start use singletons, which have to exist first
      { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
      ROOT_ROUTES.add([
        {
          path: 'login',
          children: [
            { path: '**', component: PageComponent },
            { path: '', component: PageComponent },
          ],
        },
      ]),
      buildRoutes(() => ROOT_ROUTES.resolve().children),
    ],
  });
  demoSite = await useDemoSite();
  usePages([]);
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);

  // The handlers return these very objects, so a test can set a badge after they have been
  // registered. They are made anew for each test.
  shown = Object.fromEntries(names.map((page) => [page, { title: page, icon: 'fas-star', page, showBadge: true }]));
  // The priorities fall from 900 for `courses` to 897 for `tags`, so `tags` is the first to lose
  // its place when the bar is full.
  names.forEach((name, index) =>
    CoreMainMenuDelegate.registerHandler({
      name,
      priority: 900 - index,
      isEnabled: () => Promise.resolve(true),
      getDisplayData: () => shown[name],
    }),
  );
});

/**
 * Opens a page with a fresh history and waits for a selected tab. The menu opens its first tab
 * only after the handlers have loaded, so without the wait a test could find no tab to act on.
 */
async function enter(path = '/main', params?: Record<string, unknown>): Promise<void> {
  await CoreNavigator.navigate(path, { params, reset: true });
  await vi.waitFor(() => expect(document.querySelector('.tab-button.selected')).not.toBeNull());
}

/**
 * Looked up at each call, because the buttons change with the handlers.
 */
const tabs = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.tab-button')];
/**
 * A button's text can include its badge, so only the part before the first space counts: "messages
 * 2" gives "messages".
 */
const tabNames = (): (string | undefined)[] => tabs().map(({ textContent }) => textContent?.trim().split(/\s/)[0]);

async function tap(name: string): Promise<void> {
  // The name must be in the bar. Otherwise the index is -1, there is no element, and the click
  // throws.
  tabs()[tabNames().indexOf(name)].click();
  // The click only starts the navigation. While no tab is selected, the name is undefined and the
  // check is repeated.
  await vi.waitFor(() => expect(tabNames()[tabs().findIndex((tab) => tab.matches('.selected'))]).toBe(name));
}

/** Presses the device's back button. Answers whether the menu doesn't handle it, so that the app does. */
async function goBack(): Promise<boolean> {
  // Read before the event, as the wait below ends when this path is no longer the current one.
  const path = CoreNavigator.getCurrentPath();
  let isLeft = false;
  // Stands in for Ionic's queue of back button handlers. Only the handler with the menu's
  // priority, -10, is run, and at once; those of outlets or dialogs, which would come before it,
  // are dropped.
  const register = (priority: number, handler: (next: () => void) => void): void => {
    if (priority === -10)
      handler(() => {
        isLeft = true;
      });
  };
  // Listeners run during the dispatch, so `isLeft` is settled on the next line. There is a
  // navigation to wait for only if the menu has handled the button.
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  if (!isLeft) await vi.waitFor(() => expect(CoreNavigator.isCurrent(path)).toBe(false));
  return isLeft;
}

describe('the bar', () => {
  it('has a tab for each handler that fits, and one for the others', async () => {
    await logIn(demoSite, 'student');
    await enter();
    expect(tabNames()).toEqual(['Home', 'courses', 'messages', 'calendar', 'More']);
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home');

    // Runs in Angular's zone so that the view is up to date on return, as the badges are read
    // right after it without a wait.
    const count = (handler: string, value: number): void =>
      Zone.run(() => {
        // Set before the event, because the menu looks at the badges again when the event arrives.
        shown[handler].badge = value;
        CoreEvents.trigger(
          CoreMainMenuProvider.MAIN_MENU_HANDLER_BADGE_UPDATED,
          { handler, value },
          CoreSites.getCurrentSiteId(),
        );
      });
    // Undefined means that the tab has no badge element at all, unlike an empty text.
    const badges = (): (string | undefined)[] => tabs().map((tab) => tab.querySelector('.core-tab-badge')?.textContent);
    count('messages', 2);
    expect(badges()).toEqual([undefined, undefined, '2', undefined, undefined]);
    count('tags', 1);
    // the empty text stands for a dot without a number
    expect(badges()).toEqual([undefined, undefined, '2', undefined, '']);
  });

  it('goes back through the tabs as they were selected, and then leaves the app', async () => {
    await logIn(demoSite, 'student');
    await enter();
    for (const name of ['courses', 'messages']) await tap(name);
    // The items are evaluated in order, so the path is read only after going back has finished.
    expect([await goBack(), CoreNavigator.getCurrentPath()]).toEqual([false, '/main/courses']);
    expect([await goBack(), CoreNavigator.getCurrentPath()]).toEqual([false, '/main/home']);
    expect(await goBack()).toBe(true);

    // Home is both the tab it starts from and the last stop: the way back is courses, then Home
    // again, and only then out of the app.
    for (const name of ['courses', 'Home']) await tap(name);
    expect([await goBack(), CoreNavigator.getCurrentPath()]).toEqual([false, '/main/courses']);
    expect([await goBack(), CoreNavigator.getCurrentPath()]).toEqual([false, '/main/home']);
    expect(await goBack()).toBe(true);
  });

  it('goes back to the root of the tab from a page that was opened by its address', async () => {
    await logIn(demoSite, 'student');
    // Entered directly, the tab has no earlier page in its outlet, so the menu itself has to open
    // the first one.
    await enter('/main/courses/inner');
    expect([await goBack(), CoreNavigator.getCurrentPath()]).toEqual([false, '/main/courses']);
  });

  it('gives its room to pages that are opened in a tab, whose history it keeps', async () => {
    await logIn(demoSite, 'student');
    await enter();
    // Both classes have to be there, one on an element around the other.
    const isHidden = (): boolean => !!document.querySelector('.tabshidden .bar-hidden');
    expect(isHidden()).toBe(false);
    await CoreNavigator.navigateToSitePath('inner');
    await vi.waitFor(() => expect(isHidden()).toBe(true));
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/inner');

    await CoreNavigator.navigate('/main/courses');
    await vi.waitFor(() => expect(isHidden()).toBe(false));
    // Leads to the page that was left open in Home and not to its first page, as the menu
    // remembers the last address of each tab.
    tabs()[0].click();
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home/inner'));
  });

  it('comes back to the item that was open beside a list', async () => {
    await logIn(demoSite, 'student');
    await enter('/main/courses/list');
    await CoreNavigator.navigate('/main/courses/list/item', { params: { group: 2 } });
    await tap('messages');
    await tap('courses');
    // The whole address is compared, so the query has to come back with the item.
    await expect.poll(() => Router.url).toBe('/main/courses/list/item?group=2');
  });

  it('opens the first tab when the site has switched off the one that is open', async () => {
    const site = await logIn(demoSite, 'student');
    await enter('/main/courses');
    // The entry consists of the delegate's name, an underscore and the handler's name.
    demoSite.disabledFeatures = ['CoreMainMenuDelegate_courses'];
    await CoreSites.updateSiteInfo(site.getId());
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home'));
    // Without courses there is room for `tags`, which was on the More page before.
    expect(tabNames()).toEqual(['Home', 'messages', 'calendar', 'tags', 'More']);
  });
});

it('has tabs in its home page, too', async () => {
  const site = await logIn(demoSite, 'student');
  // The lower priority is registered first, so the expected order, Site before Dashboard, can only
  // come from sorting by priority.
  for (const [title, priority] of [
    ['Dashboard', 1],
    ['Site', 2],
  ] as const) {
    CoreMainMenuHomeDelegate.registerHandler({
      name: title,
      priority,
      isEnabled: () => Promise.resolve(true),
      // In lower case, the titles match the paths `dashboard` and `site` from the setup.
      getDisplayData: () => ({ title, icon: 'fas-star', page: title.toLowerCase() }),
    });
  }
  await CoreSites.updateSiteInfo(site.getId());
  // The menu hands the link to its first tab, Home, which opens it when one of its own tabs is
  // selected.
  await enter('/main', { redirectPath: 'inner' });
  await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home/inner'));
  expect(Array.from(document.querySelectorAll('.core-tabs-button'), ({ textContent }) => textContent?.trim())).toEqual([
    'Site',
    'Dashboard',
  ]);
});

describe('the way in', () => {
  it('goes on, once, to where the user was going', async () => {
    await logIn(demoSite, 'student');
    // Replaced so that just the call is checked and no course has to open.
    const openCourse = vi.spyOn(TestBed.inject(CoreCourseProvider), 'openCourse').mockResolvedValue();
    const course = { id: 7 };
    // With Home and all four entries switched off, no tab is left. The menu then falls back on the
    // More page, which has to handle the link instead.
    demoSite.disabledFeatures = [
      'CoreMainMenuDelegate_CoreHome',
      ...Object.keys(shown).map((name) => `CoreMainMenuDelegate_${name}`),
    ];
    await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
    const open = async (params: Record<string, unknown>): Promise<void> => {
      await enter('/main', params);
      await vi.waitFor(() => expect(CoreNavigator.getCurrentMainMenuTab()).toBe('more'));
    };

    // The course in the options is handed on as it is, despite the slash at the end of the path.
    await open({ redirectPath: 'course/7/', redirectOptions: { params: { course } } });
    await vi.waitFor(() => expect(openCourse).toHaveBeenCalledExactlyOnceWith(course, { params: { course } }));
    // Without a course in the options, the id comes from the path: `course/8` gives `{ id: 8 }`.
    // The path also takes precedence over `urlToOpen`.
    await open({ redirectPath: 'course/8', urlToOpen: 'never opened' });
    await vi.waitFor(() => expect(openCourse).toHaveBeenLastCalledWith({ id: 8 }, expect.anything()));
    // A path that isn't a course opens as a page of the tab. The count stays at 2, so no earlier
    // link has been opened again.
    await open({ redirectPath: 'inner' });
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/more/inner'));
    expect(openCourse).toHaveBeenCalledTimes(2);
  });

  it('goes on to where a link leads that comes while the first tab is on its way', async () => {
    await logIn(demoSite, 'student');
    // With the handlers loaded, the menu can start to open its first tab right after the first
    // navigation.
    await CoreMainMenuDelegate.getHandlersWhenLoaded();
    // `enter` would wait for a selected tab here, but the second navigation has to arrive before
    // that.
    await CoreNavigator.navigate('/main', { reset: true });
    await CoreNavigator.navigate('/main', { params: { redirectPath: 'inner' }, reset: true });
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home/inner'));
  });

  it('is closed without a session', async () => {
    await CoreNavigator.navigate('/main');
    expect(Router.url).toBe('/login');

    const siteId = (await logIn(demoSite, 'student')).getId();
    const redirectOptions = { params: { course: { id: 7 } } };
    // The site stays known without a session, so the menu now leads to the reconnect page and not
    // to the plain login page.
    await CoreSites.setSiteLoggedOut(siteId);
    // the app itself does the same when a session has ended
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => void CoreLoginHelper.sessionExpired(data));
    // A stored redirect belongs to one site. It reaches the reconnect page for the site itself,
    // while for `other` the path and the options are both undefined.
    for (const [owner, redirectPath] of [
      [siteId, 'course/7'],
      ['other', undefined],
    ] as const) {
      CoreApp.storeRedirect(owner, { redirectPath: 'course/7', redirectOptions });
      await CoreNavigator.navigate('/main');
      await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/login/reconnect'));
      const names = ['siteId', 'redirectPath', 'redirectOptions'];
      expect(names.map((name) => CoreNavigator.getRouteParam(name))).toEqual([
        siteId,
        redirectPath,
        redirectPath && redirectOptions,
      ]);
      // Used up in both cases, even when it belonged to another site, so it can't turn up at a
      // later login.
      expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();
      // Leaves the reconnect page, so that the next round has to arrive there anew.
      await CoreNavigator.navigate('/login');
    }
  });
});
