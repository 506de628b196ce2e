/*
 * Runs the navigator against the Angular router with a small set of pages, and checks where it
 * arrives, what the way back is and which parameters the pages see. Tests that open pages first
 * set up their routes with useApp() or usePages(), and providers have to be changed before that.
 * Navigations are awaited one by one, except where a test is about two that overlap. Some state is
 * shared by the tests: the variable that the form's guard reads, and the static fields in which
 * pages note their parameters. The last blocks call the counters and path functions directly.
 */
import { BrowserPlatformLocation, PlatformLocation } from '@angular/common';
import { Component, DestroyRef, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router } from '@angular/router';
import { describe, expect, it, vi } from 'vitest';
import { CoreMainMenuProvider } from '@/core/features/mainmenu/services/mainmenu';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { usePages } from '@/testing/pages';
import { matchesPattern, pathInTab, pathUpTo, withoutDepth } from './navigator/paths';

/**
 * The router creates this page, so the test has no instance to ask. The result is therefore
 * static, and each new instance overwrites it.
 */
@Component({ template: 'page' })
class PageComponent {
  /** The parameters that the page could read while it was created. */
  static opened: Record<string, unknown> = {};

  constructor() {
    // Only "courseId" can come from a path. The others travel with the navigation, so both sources
    // are read in one go.
    const names = ['course', 'courseId', 'flag', 'text', 'missing'];
    PageComponent.opened = Object.fromEntries(names.map((name) => [name, CoreNavigator.getRouteParam(name)]));
  }
}

@Component({ template: 'other' })
class OtherComponent {}

@Component({ template: '<ion-back-button></ion-back-button>', imports: [CoreSharedModule] })
class BackComponent {}

/** Notes the parameters that it is opened with. */
@Component({ template: '' })
class FollowingComponent {
  /**
   * Not emptied between tests, so another test that opens this page would find the earlier values
   * here.
   */
  static readonly groups: unknown[] = [];

  /**
   * Follows the route that Angular injects, while the test above it takes the route from
   * getCurrentRoute(). Both have to emit.
   */
  constructor() {
    CoreNavigator.watchParams(inject(ActivatedRoute)).subscribe(({ group }) => FollowingComponent.groups.push(group));
  }
}

/**
 * Read by the guard each time the form is about to be left. useApp() doesn't reset it, so a test
 * that sets it to false has to set it back.
 */
let mayLeave = true;
/**
 * The forum has its discussion as a child route, so both pages are open together. The pages of the
 * lesson and the wiki are separate routes, where only one is open. getPathAbove() depends on this
 * difference.
 */
const useApp = () =>
  usePages([
    {
      path: 'main',
      children: [
        {
          path: 'home',
          children: [
            { path: 'course/:courseId', component: PageComponent, data: { isCourseIndex: true } },
            { path: 'course/:courseId/summary', component: OtherComponent },
            { path: 'form', component: OtherComponent, canDeactivate: [() => mayLeave] },
            { path: 'list', component: OtherComponent },
            { path: 'item/:id', component: PageComponent },
            { path: 'preferences/storage', component: OtherComponent },
            { path: 'mod_lesson/:courseId/:cmId', component: PageComponent },
            { path: 'mod_wiki/:courseId/:cmId/page/:hash', component: OtherComponent },
            { path: 'mod_lesson/:courseId/:cmId/player', component: BackComponent },
            {
              path: 'mod_forum/:courseId/:cmId',
              component: OtherComponent,
              children: [{ path: ':discussionId', component: OtherComponent }],
            },
          ],
        },
        { path: 'messages', component: OtherComponent },
        { path: 'calendar/index', component: OtherComponent, data: { mainMenuTabRoot: 'calendar' } },
        { path: '', pathMatch: 'full', component: OtherComponent },
      ],
    },
    { path: 'login/sites', component: OtherComponent },
    { path: 'guarded', component: PageComponent, canActivate: [() => TestBed.inject(Router).parseUrl('/login/sites')] },
    { path: '', pathMatch: 'full', component: OtherComponent },
  ]);

describe('parameters', () => {
  it('are followed by a page that is opened again, but for those of an item beside it', async () => {
    useApp();
    const list = '/main/home/mod_forum/2/5';
    await CoreNavigator.navigate(list, { params: { group: 1 } });
    const seen: unknown[] = [];
    CoreNavigator.watchParams(CoreNavigator.getCurrentRoute()).subscribe(({ group }) => seen.push(group));
    // Query parameters are shared by all open routes, so the list's route emits here too, without
    // a group. watchParams() drops that while the list has a child, or undefined would be noted.
    await CoreNavigator.navigate(`${list}/7`, { params: { post: 3 } });
    await CoreNavigator.navigate(`${list}/8`, { params: { post: 4 } });
    // The list has no child now, but its parameters equal the last ones that were let through, so
    // nothing is emitted.
    await CoreNavigator.navigate(list, { params: { group: 1 } });
    expect(seen).toEqual(['1']);
    await CoreNavigator.navigate(list, { params: { group: 2 } });
    expect(seen).toEqual(['1', '2']);
    // The address stays the same, so the router emits nothing. The second '2' comes from the
    // subject for repetitions.
    await CoreNavigator.navigate(list, { params: { group: 2 } });
    expect(seen).toEqual(['1', '2', '2']);
  });

  it('reach the page itself, also when the same link is followed again', async () => {
    usePages([{ path: 'list', component: FollowingComponent }]);
    for (const group of [1, 2, 2]) await CoreNavigator.navigate('/list', { params: { group } });
    expect(FollowingComponent.groups).toEqual(['1', '2', '2']);
  });

  it('arrive as they were given, from the path and from the navigation', async () => {
    useApp();
    const course = { id: 5 };
    expect(
      await CoreNavigator.navigate('/main/home/course/5', {
        params: { course, courseId: 9, flag: false, text: '1', missing: undefined },
      }),
    ).toBe(true);
    // The path wins over the navigation: courseId is '5' and not 9, and a string, as path
    // parameters are. The others keep their types, so false doesn't become 'false'.
    expect(PageComponent.opened).toEqual({ course, courseId: '5', flag: false, text: '1', missing: undefined });
    // The very same object, not an equal copy.
    expect(PageComponent.opened['course']).toBe(course);

    expect(CoreNavigator.getRouteNumberParam('courseId')).toBe(5);
    expect(CoreNavigator.getRouteBooleanParam('text')).toBe(true);
    expect(CoreNavigator.getRouteBooleanParam('missing')).toBeUndefined();
    // An object gives NaN as a number, which counts as no value. The error names the parameter.
    expect(() => CoreNavigator.getRequiredRouteNumberParam('course')).toThrow('course');
    const { queryParams } = CoreNavigator.getCurrentRoute().snapshot;
    // With "params" given, the routes aren't searched. The raw query value is turned back into the
    // object.
    expect(CoreNavigator.getRouteParam('course', { params: queryParams })).toBe(course);
  });
});

describe('navigation', () => {
  it('goes to relative paths and tells whether the page is open', async () => {
    useApp();
    await CoreNavigator.navigate('/main/home/item/1');
    // "item" and "1" are two segments of a single route, and each needs its own step up.
    expect(await CoreNavigator.navigate('../../list')).toBe(true);
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/list');
    expect(await CoreNavigator.navigate('/main/home/list')).toBe(true);

    await CoreNavigator.navigate('../form');
    // Depends only on the route having a guard, not on what the guard would answer.
    expect(CoreNavigator.currentRouteCanBlockLeave()).toBe(true);
    mayLeave = false;
    expect(await CoreNavigator.navigate('../list')).toBe(false);
    mayLeave = true;
    expect(CoreNavigator.isCurrent('/main/home/form')).toBe(true);
  });

  it('goes back to the page below', async () => {
    useApp();
    await CoreNavigator.navigate('/main/home/list');
    await CoreNavigator.navigate('../item/1');
    // The path above item/1 would be /main/home, so arriving at the list shows that the page below
    // was used.
    await CoreNavigator.back();
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/list');
  });

  it("closes a form for good, so that the browser's way back doesn't open it again", async () => {
    // the tests' own one has no history
    TestBed.configureTestingModule({ providers: [{ provide: PlatformLocation, useClass: BrowserPlatformLocation }] });
    useApp();
    // Steps in the browser's history reach the router only through this listener.
    TestBed.inject(Router).setUpLocationChangeListener();
    for (const path of ['item/1', 'list', 'form']) await CoreNavigator.navigate(`/main/home/${path}`);
    // The browser has the entries item/1, list and form. The last one is replaced, which leaves
    // item/1, list and list.
    await CoreNavigator.back();
    expect([CoreNavigator.getCurrentPath(), location.pathname]).toEqual(['/main/home/list', '/main/home/list']);
    // the first step leads to the same page
    history.go(-2);
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home/item/1'));
  });

  it('goes back from a page without content, but not from the one that the user has gone on to', async () => {
    useApp();
    for (const path of ['list', 'item/1']) await CoreNavigator.navigate(`/main/home/${path}`);
    const route = CoreNavigator.getCurrentRoute();
    // Not awaited, so that backFrom() is called while the form is still being opened.
    const going = CoreNavigator.navigate('/main/home/form');
    await CoreNavigator.backFrom(route, TestBed.inject(DestroyRef));
    await going;
    // Gives a wrong step back the time to happen, as it would come only after the navigation has
    // ended.
    await CoreUtils.wait(100);
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/form');
    // One call closes two pages: the form, and then item/1, which backFrom() was waiting for.
    // Nobody awaits the second step, hence the waiting below.
    await CoreNavigator.back();
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/main/home/list'));
  });

  it('leads from a page that was opened by its address to the activity, and on to the course', async () => {
    const app = useApp();
    // The reset leaves no page below, as when the app is opened with this address. So back() has
    // to go by the path, first to the activity and then to course 5.
    await CoreNavigator.navigate('/main/home/mod_lesson/5/70/player', { reset: true });
    await vi.waitFor(() =>
      expect((app.nativeElement as HTMLElement).querySelector('ion-back-button')?.defaultHref).toBe(
        '/main/home/mod_lesson/5/70',
      ),
    );
    for (const path of ['mod_lesson/5/70', 'course/5']) {
      await CoreNavigator.back();
      expect(CoreNavigator.getCurrentPath()).toBe(`/main/home/${path}`);
    }
  });

  // The discussion 9 has the activity's list open around it, so the answer skips the activity and
  // is the course. The wiki page a1 has no such list, so the activity itself is the answer. The
  // lesson is in course 1, the site home here, which has its own page.
  it.each([
    // on a tablet, this page is beside the list of the activity
    ['mod_forum/5/70/9', 'home/course/5'],
    ['mod_lesson/1/70', 'home/site'],
    ['mod_wiki/5/70/page/root', 'home/course/5'],
    ['mod_wiki/5/70/page/a1', 'home/mod_wiki/5/70'],
    ['course/5', 'home'],
    ['item/1', 'home'],
    ['preferences/storage', 'home/preferences'],
  ])('knows where %s belongs', async (path, above) => {
    useApp();
    await CoreNavigator.navigate(`/main/home/${path}`, { reset: true });
    expect(CoreNavigator.getPathAbove()).toBe(`/main/${above}`);
  });

  it('knows that nothing is above the first page of a tab', async () => {
    useApp();
    // The route's data names the tab "calendar", which is also the tab in the path, so the page
    // counts as its first.
    await CoreNavigator.navigate('/main/calendar/index', { reset: true });
    expect(CoreNavigator.getPathAbove()).toBeUndefined();
  });

  it('keeps the way back when it goes up to a page that was not open', async () => {
    useApp();
    // The last step goes up, from course/5/summary to course/5. It is only animated as a way back,
    // and the summary stays open below.
    for (const page of ['list', 'course/5/summary', 'course/5']) await CoreNavigator.navigate(`/main/home/${page}`);
    await CoreNavigator.back();
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/course/5/summary');

    // Open are the list and the summary. The course is put on top, going to the summary closes it
    // again, and the last step puts it there once more. So the way back is summary, then list.
    for (const page of ['course/5', 'course/5/summary', 'course/5']) await CoreNavigator.navigate(`/main/home/${page}`);
    await CoreNavigator.back();
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/course/5/summary');
    await CoreNavigator.back();
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/list');
  });

  it.each([
    ['when two come at once', ['/login/sites', '/login/sites']],
    ['when a guard leads elsewhere', ['/guarded']],
  ])('leaves nothing to go back to after a new start, also %s', async (_, paths) => {
    useApp();
    await CoreNavigator.navigate('/main/home/list');
    // Both navigations start before one has ended, so the second cancels the first. The guarded
    // page is cancelled by its redirect. In both cases the new start must not be forgotten.
    await Promise.all(paths.map((path) => CoreNavigator.navigate(path, { reset: true })));
    // Outside of the main menu there is no tab to fall back on, so this does nothing unless the
    // list was still open below.
    await CoreNavigator.back();
    expect(CoreNavigator.getCurrentPath()).toBe('/login/sites');
  });

  it('finds the current page by its class and data', async () => {
    useApp();
    await CoreNavigator.navigate('/main/home/course/5');
    expect(CoreNavigator.getCurrentRoute({ pageComponent: PageComponent })?.snapshot.params).toEqual({ courseId: '5' });
    expect(CoreNavigator.getCurrentRoute({ routeData: { isCourseIndex: true } })).not.toBeNull();
    expect(CoreNavigator.getCurrentRoute({ pageComponent: OtherComponent })).toBeNull();
    expect(CoreNavigator.getRouteFullPath(CoreNavigator.getCurrentRoute().snapshot)).toBe('/main/home/course/5');
  });
});

describe('paths of a site', () => {
  it('open in the current tab, or in the tab that they name', async () => {
    useApp();
    // With this answer only "messages" can be opened as a tab of its own.
    vi.spyOn(TestBed.inject(CoreMainMenuProvider), 'isMainMenuTab').mockImplementation(
      async (name) => name === 'messages',
    );
    await CoreNavigator.navigate('/main/home/list');
    // The current tab is preferred by default, so this opens /main/home/item/1. The next path is
    // relative to that page and replaces the 1.
    await CoreNavigator.navigateToSitePath('/item/1', { nextNavigation: { path: '../2' } });
    expect(CoreNavigator.getCurrentPath()).toBe('/main/home/item/2');

    await CoreNavigator.navigateToSitePath('messages', { preferCurrentTab: false });
    expect(CoreNavigator.getCurrentPath()).toBe('/main/messages');
    expect(CoreNavigator.getCurrentMainMenuTab()).toBe('messages');
  });

  it('are left to the main menu while it is closed', async () => {
    useApp();
    // No page of the main menu is open, so there is no tab. The path and its options are handed to
    // the menu as parameters.
    await CoreNavigator.navigateToSitePath('item/1', { params: { a: 1 } });
    expect(CoreNavigator.getCurrentPath()).toBe('/main');
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('item/1');
    expect(CoreNavigator.getRouteParam('redirectOptions')).toMatchObject({ params: { a: 1 } });
  });

  it('open in another site once it is the current one, and the pages of the old one may be left', async () => {
    const sites = {
      current: 'one',
      isLoggedIn: () => true,
      isCurrentSite: (id: string) => id === sites.current,
      // Answering false below means that the app isn't reloaded, so the navigator itself goes on
      // and loads the site.
      getCurrentSite: () => undefined,
      logoutForRedirect: vi.fn(async () => false),
      loadSite: vi.fn(async (id: string) => !!(sites.current = id)),
    };
    // Has to come before useApp(), as a provider can't be replaced once the injector exists.
    TestBed.overrideProvider(CoreSitesProvider, { useValue: sites });
    useApp();
    await CoreNavigator.navigate('/main/home/form');
    mayLeave = false;
    // The form refuses, so changing the site ends before anybody is logged out.
    expect(await CoreNavigator.navigateToSitePath('item/1', { siteId: 'two' })).toBe(false);
    mayLeave = true;
    expect(sites.logoutForRedirect).not.toHaveBeenCalled();

    expect(await CoreNavigator.navigateToSitePath('item/1', { siteId: 'two' })).toBe(true);
    expect(sites.loadSite).toHaveBeenCalledWith('two', expect.objectContaining({ redirectPath: 'item/1' }));
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('item/1');
  });
});

// Both paths count as the same page, since "deep" is removed before counting: 1, then 2, and 1
// after closing one.
it('counts how often a page is open on top of itself', () => {
  CoreNavigator.increaseRouteDepth('/main/home/course/5');
  CoreNavigator.increaseRouteDepth('/main/home/course/deep/5');
  expect(CoreNavigator.getRouteDepth('/main/home/course/deep/deep/5')).toBe(2);
  CoreNavigator.decreaseRouteDepth('/main/home/course/5');
  expect(CoreNavigator.getRouteDepth('/main/home/course/5')).toBe(1);
  expect(CoreNavigator.getRouteDepth('/main/home/course/6')).toBe(0);
});

describe('paths', () => {
  // "**" may also stand for no segment at all, as in the second row. Names are compared as whole
  // segments, so "mymessages" isn't "messages".
  it.each([
    ['/main/messages/index/discussion/5', '**/messages/**/discussion/**', true],
    ['/main/messages/discussion/5', '**/messages/**/discussion/**', true],
    ['/main/home/tag/index/index-area', '**/tag/index/index-area', true],
    ['/main/home/tag/index', '**/tag/index/index-area', false],
    ['/main/mymessages/a/discussion/5', '**/messages/**/discussion/**', false],
  ])('%s matches %s: %s', (path, pattern, matches) => expect(matchesPattern(path, pattern)).toBe(matches));

  // Three segments follow "contacts" in the first row, which gives three steps up. "contacts-35"
  // is another segment, so there is no way up to the parent.
  it.each([
    ['/messages/contacts', '/main/messages/contacts/discussion/user/5', '../../../'],
    ['/messages/contacts', '/main/messages/contacts', ''],
    ['/messages/contacts', '/main/messages/contacts-35/discussion', ''],
  ])('up to %s from %s: %s', (parent, path, up) => expect(pathUpTo(parent, path)).toBe(up));

  it('nests no tab in itself', () => {
    // The tab is put in front only when the path doesn't begin with it already.
    expect(pathInTab('home', 'messages/index')).toBe('/main/home/messages/index');
    expect(pathInTab('messages', 'messages/index')).toBe('/main/messages/index');
    expect(withoutDepth('/main/home/course/deep/deep/5')).toBe('/main/home/course/5');
  });
});
