/*
 * Runs the tabs with real navigation: a host page holds the outlet, and its child route makes one
 * page for each tab name. The tab pages and the host write to the shared `events` list, whose
 * order shows when a page is made, selected, entered and left. Further routes lead away from the
 * host, one of them slowly, for the tests in which the user leaves before the first tab is there.
 * The variables at the top are shared by the routes and the tests, and `host` is set once the host
 * page is made.
 */
import { Component, ViewChild } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { usePages } from '@/testing/pages';
import { CoreTabsOutletComponent } from './tabs-outlet';
import type { CoreTabsOutletTabInfo } from './types';

/** The events of the tabs' pages, in their order. */
let events: string[], host: HostPage, mayLeave: boolean;

@Component({ template: '' })
class TabPage {
  /**
   * Read once when the page is made, so each event carries the name of the tab that this page was
   * made for.
   */
  private readonly name = CoreNavigator.getRouteParam('name');
  constructor() {
    events.push(`made ${this.name}`);
  }
  ionViewDidEnter(): void {
    events.push(`entered ${this.name}`);
  }
  ionViewDidLeave(): void {
    events.push(`left ${this.name}`);
  }
}

@Component({
  template: '<core-tabs-outlet [tabs]="tabs" [hideUntil]="true" (ionChange)="changed($event)"></core-tabs-outlet>',
  imports: [CoreSharedModule],
})
class HostPage {
  @ViewChild(CoreTabsOutletComponent) outlet!: CoreTabsOutletComponent;
  /**
   * The last tab is disabled, so a, b and c are the ones that can be selected.
   */
  tabs: CoreTabsOutletTabInfo[] = ['a', 'b', 'c', 'off'].map((name) => ({
    title: name,
    page: `/host/${name}`,
    enabled: name !== 'off',
  }));
  constructor() {
    // eslint-disable-next-line @typescript-eslint/no-this-alias -- for the test to look at
    host = this;
  }
  changed({ title }: CoreTabsOutletTabInfo): void {
    events.push(`selected ${title}`);
  }
  /**
   * Ionic calls these hooks on the page that its outlet shows, not on components inside it, so the
   * host has to pass them on.
   */
  ionViewDidEnter(): void {
    this.outlet.ionViewDidEnter();
  }
  ionViewDidLeave(): void {
    this.outlet.ionViewDidLeave();
  }
}

@Component({ template: '' })
class OtherPage {}

// The guard of the tab pages reads `mayLeave` when it is asked, so a test can forbid leaving
// halfway through.
beforeEach(() => {
  events = [];
  mayLeave = true;
  usePages([
    {
      path: 'host',
      component: HostPage,
      children: [{ path: ':name', component: TabPage, canDeactivate: [() => mayLeave] }],
    },
    { path: '', pathMatch: 'full', component: OtherPage },
    { path: 'slow', component: OtherPage, canActivate: [() => host.outlet.ready().then(() => true)] },
  ]);
});

/**
 * The path must lead to the host, as `host` is read right after the navigation. An `entered` event
 * from earlier would end the wait too soon, so this fits the start of a test.
 */
async function open(path: string): Promise<void> {
  await CoreNavigator.navigate(path);
  await host.outlet.ready();
  await vi.waitFor(() => expect(events.some((event) => event.startsWith('entered'))).toBe(true));
}

it('selects the tab that the address names, without making another one', async () => {
  await open('/host/c');
  // No `made a` comes first: the first tab must not be opened on the way to c.
  expect(events).toEqual(['made c', 'selected c', 'entered c']);
  expect(host.outlet.getSelected()?.id).toMatch(/^core-tab-outlet-\d+$/);
});

it('one tap is one navigation, and a refused one leaves the tab', async () => {
  await open('/host');
  // The spy comes after the opening, so it counts just the navigations of the taps.
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl');
  const [, second, third, ,] = host.outlet.tabs;
  const tap = (tab: CoreTabsOutletTabInfo): void =>
    document.querySelector<HTMLElement>(`[aria-controls="${tab.id}"]`)!.click();
  events = [];
  tap(second);
  await vi.waitFor(() => expect(events).toContain('entered b'));
  expect(navigate).toHaveBeenCalledOnce();
  expect(events.filter((event) => event === 'selected b')).toHaveLength(1);

  mayLeave = false;
  tap(third);
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledTimes(2));
  // This is the result of the second tap's navigation. Waiting for it makes sure that the refusal
  // is settled before the test looks for what must not have happened.
  await navigate.mock.results[1].value;
  await vi.waitFor(() =>
    expect([host.outlet.getSelected()?.title, events.includes('selected c')]).toEqual(['b', false]),
  );
});

it('a tap counts that comes before the first page, also when other tabs are found meanwhile', async () => {
  await CoreNavigator.navigate('/host');
  const { outlet } = host;
  expect(outlet.getSelected()).toBeUndefined();
  outlet.selectTab(outlet.tabs[1].id);
  // Acts as a change of the tabs while the selection is still under way.
  outlet.ngOnChanges();
  await vi.waitFor(() => expect(outlet.getSelected()).toBeDefined());
  // Leaves time for a late selection of the first tab, which would replace b.
  await CoreUtils.wait(100);
  expect(outlet.getSelected()?.title).toBe('b');
});

it('follows links, and tells its pages when the user comes back', async () => {
  await open('/host/a');
  await CoreNavigator.navigate('/host/b');
  await vi.waitFor(() => expect(host.outlet.getSelected()?.title).toBe('b'));
  expect(events.filter((event) => event === 'entered a')).toHaveLength(1);

  events = [];
  await CoreNavigator.navigate('/');
  await vi.waitFor(() => expect(events).toContain('left b'));
  await CoreNavigator.back();
  await vi.waitFor(() => expect(events).toContain('entered b'));
  // The page hears of the return through the host and its own outlet, but must be told just once.
  expect(events.filter((event) => event === 'entered b')).toHaveLength(1);
});

/** Opens the page, and leaves it before its first tab is there. Answers whether that was possible. */
async function leaveBeforeFirstTab(): Promise<unknown> {
  // Listens before the navigation starts, so that the end of the one to the host isn't missed. It
  // stops listening at once, or the next navigation would start yet another.
  const gone = new Promise((resolve) => {
    const subscription = TestBed.inject(Router).events.subscribe((event) => {
      if (!(event instanceof NavigationEnd)) return;
      subscription.unsubscribe();
      // The guard of this route waits until the tabs are ready, so they get ready while the user
      // is still on the way.
      resolve(CoreNavigator.navigate('/slow'));
    });
  });
  await CoreNavigator.navigate('/host');
  return gone;
}

it('lets somebody go who is on the way elsewhere, and selects the first tab when he comes back', async () => {
  // The first entry is awaited before the path and the events are read. `true` means that the
  // selection of a first tab didn't cancel the navigation, and the empty list that no tab page was
  // made.
  expect([await leaveBeforeFirstTab(), CoreNavigator.getCurrentPath(), events]).toEqual([true, '/slow', []]);
  await CoreNavigator.back();
  await vi.waitFor(() => expect(events).toContain('entered a'));
  expect(CoreNavigator.getCurrentPath()).toBe('/host/a');
});

it('leaves open what somebody opens on the page before the first tab is there', async () => {
  await leaveBeforeFirstTab();
  await CoreNavigator.back();
  const closed = vi.fn();
  // Not awaited, as the promise is there to show whether the dialog closes.
  void CoreDomUtils.openSideModal({ component: OtherPage }).then(closed);
  // Proves that the dialog was opened before any tab page was made.
  expect(events).toEqual([]);
  await vi.waitFor(() => expect(events).toContain('entered a'));
  await vi.waitFor(() => expect(document.querySelector('ion-modal.show-modal')).not.toBeNull());
  // Gives the navigation to the first tab time to close the dialog, which would call `closed`.
  await CoreUtils.wait(1000);
  expect(closed).not.toHaveBeenCalled();
});
