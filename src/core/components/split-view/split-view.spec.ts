/*
 * Navigates and changes the layout around a split view, then checks its class names and the route
 * in its outlet. `screen` replaces the screen service, and the conditional routes of the second
 * test read the same flags, so `playLayout` switches both the view and the routes. Those flags
 * outlive a test, which is why each test sets the layout before it navigates. `ListPage` hands its
 * instance to the tests through `page`.
 */
import { Component, ViewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreenService } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { pressBackButton } from '@/testing/back-button';
import { usePages } from '@/testing/pages';
import { CoreSplitViewComponent } from './split-view';

@Component({
  template: 'item <core-navbar-buttons slot="end"><ion-button>Done</ion-button></core-navbar-buttons>',
  imports: [CoreSharedModule],
})
class ItemPage {}

@Component({ template: 'elsewhere' })
class OtherPage {}

/**
 * The list page that was created last. Navigation may create a new one, so read `page.view` again
 * after it instead of keeping the view.
 */
let page: ListPage;

@Component({
  template: ` <ion-header
      ><ion-toolbar><ion-back-button></ion-back-button></ion-toolbar
    ></ion-header>
    <ion-content
      ><core-split-view><p>list</p></core-split-view></ion-content
    >`,
  imports: [CoreSharedModule],
})
class ListPage {
  @ViewChild(CoreSplitViewComponent) view!: CoreSplitViewComponent;
  constructor() {
    // eslint-disable-next-line @typescript-eslint/no-this-alias -- for the test to look at
    page = this;
  }
}

const screen = { isMobile: true, isTablet: false, layoutObservable: new Subject<void>() };
beforeEach(() => TestBed.overrideProvider(CoreScreenService, { useValue: screen }));

/**
 * The flags are set before the event, so that a listener already finds the new layout when it is
 * told of the change.
 */
function playLayout(isMobile: boolean): void {
  Object.assign(screen, { isMobile, isTablet: !isMobile });
  screen.layoutObservable.next();
}

it('shows the list, the item, or both', async () => {
  usePages([
    { path: 'list', component: ListPage, children: [{ path: ':id', component: ItemPage }] },
    { path: 'other', component: OtherPage },
    { path: '', pathMatch: 'full', component: OtherPage },
  ]);
  playLayout(true);
  await CoreNavigator.navigate('/list');
  const classes = (): string => page.view.nativeElement.className;
  const routes: (ActivatedRouteSnapshot | null)[] = [];
  expect(classes()).toBe('menu-only');
  expect(page.view.nativeElement.closest('ion-content')?.classList).toContain('disable-scroll-y');
  // Subscribes before an item is opened, so that `routes` also records the state without one.
  page.view.outletRouteObservable.subscribe((route) => routes.push(route));

  await CoreNavigator.navigate('/list/5');
  expect(classes()).toBe('content-only outlet-activated');
  playLayout(false);
  expect(classes()).toBe('menu-and-content outlet-activated');

  // when the whole page is left, it keeps the open item until the user comes back
  await CoreNavigator.navigate('/other');
  expect(classes()).toBe('menu-and-content outlet-activated');
  await CoreNavigator.back();
  expect(page.view.outletRoute?.params).toEqual({ id: '5' });

  await CoreNavigator.navigate('/list');
  await vi.waitFor(() => expect(classes()).toBe('menu-and-content'));
  // A null route appears as `undefined` here. Leaving for `/other` adds no `undefined` between the
  // two entries for item 5, so listeners aren't told that the item is gone while the user is
  // merely elsewhere.
  expect(routes.map((route) => route?.params['id'] as string | undefined)).toEqual([undefined, '5', '5', undefined]);
});

it('leads back to the list when the device was turned while an item was open beside it', async () => {
  // The same addresses lead to different routes: on a mobile device `list/:id` is a page of its
  // own, on a tablet it is a child in the outlet of the list. The conditions are functions, so a
  // turn of the device can switch between them after the routes were set up.
  const app = usePages([
    ...conditionalRoutes(
      [
        { path: 'list', component: ListPage },
        { path: 'list/:id', component: ItemPage },
      ],
      () => screen.isMobile,
    ),
    ...conditionalRoutes(
      [{ path: 'list', component: ListPage, children: [{ path: ':id', component: ItemPage }] }],
      () => screen.isTablet,
    ),
    { path: '', pathMatch: 'full', component: OtherPage },
  ]);
  // Opens the item beside the list, then changes to the mobile layout without navigating. The list
  // page remains with item 5 in its outlet, although the mobile routes have no such child. List
  // and item get different parameters, so that a later check can tell whose are in use.
  const open = async (): Promise<void> => {
    playLayout(false);
    await CoreNavigator.navigate('/list', { params: { user: 3 } });
    await CoreNavigator.navigate('/list/5', { params: { post: 7 } });
    playLayout(true);
    expect(page.view.nativeElement.className).toBe('content-only outlet-activated');
    // The class name doesn't tell whether the page is displayed yet, and the next step needs a
    // page that is.
    await vi.waitUntil(() => page.view.nativeElement.checkVisibility());
  };
  // Tries again until all three agree, because each way back finishes some time after the action
  // that starts it.
  const expectList = (): Promise<void> =>
    vi.waitFor(() => {
      expect(page.view.nativeElement.className).toBe('menu-only');
      expect(CoreNavigator.getCurrentPath()).toBe('/list');
      expect(page.view.outletRoute).toBeNull();
    });

  // Counts the item's `Done` button, which is shown in the header of the list page: 1 while the
  // item is open, 0 once it is closed. The `ion-back-button` is a different element and doesn't
  // count.
  const buttons = (): number => (app.nativeElement as HTMLElement).querySelectorAll('ion-header ion-button').length;
  await open();
  await vi.waitFor(() => expect(buttons()).toBe(1));
  await CoreNavigator.navigate('/list'); // a tap on the tab does the same
  await expectList();
  expect(buttons()).toBe(0);

  await open();
  (app.nativeElement as HTMLElement).querySelector<HTMLElement>('ion-back-button')!.click();
  await expectList();
  // The list has its own parameter back, as the string `3` because it was read from the address,
  // and `post` of the item is gone.
  expect(CoreNavigator.getCurrentRoute().snapshot.queryParams).toEqual({ user: '3' });

  await open();
  expect(pressBackButton(50)).toBe(true);
  await expectList();
  // in the list, the back button is left to the page around
  expect(pressBackButton(50)).toBe(false);
});

/**
 * The outer view is told its mode, the inner one isn't. The `ion-content` between them has
 * `disable-scroll-y` from the start, for the last check of the test.
 */
@Component({
  template:
    '<core-split-view mode="content-only"><ion-content class="disable-scroll-y"><core-split-view></core-split-view></ion-content></core-split-view>',
  imports: [CoreSharedModule],
})
class NestedPage {}

it('shows only the list inside another one, and what it is told to', async () => {
  playLayout(false);
  const app = usePages([{ path: '', component: NestedPage }]);
  await CoreNavigator.navigate('/');
  const [outer, inner] = (app.nativeElement as HTMLElement).querySelectorAll('core-split-view');
  // In this layout, a view without an open item would be `menu-and-content`, as in the first test.
  // `mode` overrules that for the outer view, and being nested does so for the inner one.
  expect([outer.className, inner.className]).toEqual(['content-only', 'menu-only nested']);
  app.destroy();
  // The class came from the template and not from the split view, so it has to outlast the view.
  expect(inner.closest('ion-content')?.className).toContain('disable-scroll-y');
});
