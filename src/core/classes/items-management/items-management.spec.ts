/*
 * Tests the sources that load items and the managers that select them, for lists, swipes and
 * endless slides. Small subclasses supply predictable data and record the loads, so that the tests
 * can compare both the items and the number of requests. The list and swipe tests set up real
 * routes with `usePages` and judge the result by the current path. Managers that were started are
 * mostly destroyed at the end, as they would otherwise go on following the navigation.
 */
import { Component } from '@angular/core';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import type { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreScreenService } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUtils } from '@/core/services/utils';
import { usePages } from '@/testing/pages';
import { CoreListItemsManager } from './list-items-manager';
import { CoreRoutedItemsManagerSource } from './routed-items-manager-source';
import { CoreRoutedItemsManagerSourcesTracker as Tracker } from './routed-items-manager-sources-tracker';
import { CoreSwipeNavigationItemsManager } from './swipe-navigation-items-manager';
import {
  type CoreSwipeSlidesDynamicItem,
  CoreSwipeSlidesDynamicItemsManagerSource,
} from './swipe-slides-dynamic-items-manager-source';

interface Item {
  path: string;
}

/** Three pages with two items each. */
class Source extends CoreRoutedItemsManagerSource<Item> {
  /**
   * Pages count from 0: page 1 gives '3' and '4', and page 2 gives '5' and '6' and ends the list.
   * Being a mock, it lets a test replace answers or look at the requested pages.
   */
  loadPage = vi.fn(async (page: number) => ({
    items: [1, 2].map((number) => ({ path: String(page * 2 + number) })),
    hasMoreItems: page < 2,
  }));

  constructor(
    readonly id: number,
    readonly search?: string,
  ) {
    super();
  }
  /**
   * Takes the same arguments as the constructor, since the tracker gets one list for both. [5,
   * 'ada'] gives '5-ada', which differs from the id for [5], so the two are kept apart.
   */
  static getSourceId(id: number, search?: string): string {
    return `${id}-${search ?? ''}`;
  }

  override getItemPath({ path }: Item): string {
    return path;
  }
  /**
   * Repeats the path as a parameter, so that a test can see on the opened page that the parameters
   * have arrived.
   */
  override getItemQueryParams({ path }: Item): Record<string, unknown> {
    return { path };
  }
  /**
   * Has to agree with the number of items that `loadPage` gives for a page.
   */
  protected override getPageLength(): number {
    return 2;
  }
  protected override loadPageItems(page: number) {
    return this.loadPage(page);
  }
}

const paths = (source: Source): string[] | undefined => source.getItems()?.map(({ path }) => path);

describe('sources', () => {
  it('load page by page, and once for whoever asks at the same time', async () => {
    const source = new Source(1);
    const onItemsUpdated = vi.fn();
    source.addListener({ onItemsUpdated });
    expect([source.getItems(), source.isLoaded()]).toEqual([null, false]);

    // Two loads at once must share one request. Were they counted separately, the items '3' and
    // '4' would be here already.
    await Promise.all([source.load(), source.load(), source.waitForLoaded()]);
    expect(paths(source)).toEqual(['1', '2']);
    await source.load();
    await source.load();
    expect(paths(source)).toEqual(['1', '2', '3', '4', '5', '6']);
    expect(source.isCompleted()).toBe(true);
    // One update for the shared first load and one for each of the two later pages.
    expect(onItemsUpdated).toHaveBeenCalledTimes(3);

    await source.reload();
    expect(paths(source)).toEqual(['1', '2']);
    expect(source.isCompleted()).toBe(false);
  });

  it('try the first page again after a failed reload, and drop an answer from before it', async () => {
    const source = new Source(1);
    await source.load();
    source.loadPage.mockRejectedValueOnce(new Error('offline'));
    await expect(source.reload()).rejects.toThrow('offline');

    // The special answer serves a single call; after it the mock returns to its normal pages. The
    // reload starts while the older load is still pending, so 'old' must not end up in the list.
    source.loadPage.mockImplementationOnce(async () => ({ items: [{ path: 'old' }], hasMoreItems: true }));
    const old = source.load();
    const fresh = source.reload();
    await Promise.all([old, fresh]);
    expect(source.loadPage.mock.lastCall).toEqual([0]);
    expect(paths(source)).toEqual(['1', '2']);
  });

  it('are shared as long as somebody uses them', () => {
    const source = Tracker.getOrCreateSource(Source, [5]);
    expect(Tracker.getOrCreateSource(Source, [5])).toBe(source);
    expect(Tracker.getOrCreateSource(Source, [5, 'ada'])).not.toBe(source);

    const first = new CoreSwipeNavigationItemsManager(source);
    const second = new CoreSwipeNavigationItemsManager(source);
    // One manager is left, so the source has to stay. Asking the tracker for a source doesn't
    // count as using it: after the second `destroy` it is forgotten, although it was requested
    // twice.
    first.destroy();
    expect(Tracker.getSource(Source, [5])).toBe(source);
    second.destroy();
    expect(Tracker.getSource(Source, [5])).toBeNull();
  });
});

@Component({ template: '<ion-router-outlet></ion-router-outlet>', imports: [CoreSharedModule] })
class ListPage {}

@Component({ template: 'item' })
class ItemPage {}

/**
 * Replaces the logging by a mock, to count how often an activity is reported.
 */
class Manager extends CoreListItemsManager<Item, Source> {
  logged = vi.fn(async () => undefined);
  protected override logActivity(): Promise<void> {
    return this.logged();
  }
}

describe('lists', () => {
  // The route with two segments is there for the item '3/5', which makes the relative way to the
  // next item longer.
  it('open an item in the place of the open one, and select what the address says', async () => {
    usePages([
      {
        path: 'list',
        component: ListPage,
        children: [
          { path: ':id', component: ItemPage },
          { path: ':id/:more', component: ItemPage },
        ],
      },
      { path: '', pathMatch: 'full', component: ItemPage },
    ]);
    await CoreNavigator.navigate('/list');
    const source = new Source(1);
    const manager = new Manager(source, ListPage);
    source.loadPage.mockImplementation(async () => ({
      items: ['12', '15', '3/5'].map((path) => ({ path })),
      hasMoreItems: false,
    }));
    await manager.load();
    await manager.start();
    expect([manager.loaded, manager.completed, manager.empty, manager.getSelectedItem()]).toEqual([
      true,
      true,
      false,
      null,
    ]);
    const [twelve, fifteen, long] = manager.items;

    // The spy still lets the real navigation happen. It is set after the page was opened, so it
    // records just what the manager does.
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigate');
    await manager.select(long);
    await manager.select(fifteen);
    await manager.select(fifteen);
    await manager.select(twelve);
    // Four selections give three navigations, as choosing the open item again does nothing.
    // Leaving '3/5' takes two steps up, leaving '15' takes one.
    expect(navigate.mock.calls.map(([path]) => path)).toEqual(['3/5', '../../15', '../12']);
    expect(CoreNavigator.getCurrentPath()).toBe('/list/12');
    expect(CoreNavigator.getRouteParam('path')).toBe('12');

    // A second start reads the selection from the address, /list/12, and must not log the activity
    // again.
    await manager.start();
    expect(manager.getItemAriaCurrent(twelve)).toBe('page');
    expect(manager.logged).toHaveBeenCalledOnce();

    // The open item is missing from the new answer, so the selection is lost although the address
    // still names it. Selecting null then goes back to the bare list.
    source.loadPage.mockImplementation(async () => ({ items: [{ path: '15' }], hasMoreItems: false }));
    await manager.reload();
    expect(manager.getSelectedItem()).toBeNull();
    await manager.select(null);
    expect(CoreNavigator.getCurrentPath()).toBe('/list');
    manager.destroy();
  });

  it('choose the first item when the user comes back, and none for the page that he has opened meanwhile', async () => {
    usePages([{ path: 'list/:user', component: ListPage, children: [{ path: ':id', component: ItemPage }] }]);
    // On a tablet the list and an item are side by side, so the manager opens the first item by
    // itself.
    vi.spyOn(TestBed.inject(CoreScreenService), 'isTablet', 'get').mockReturnValue(true);
    await CoreNavigator.navigate('/list/1');
    const source = new Source(1);
    const manager = new Manager(source, ListPage);
    await manager.load();
    await CoreNavigator.navigate('/list/2');
    await manager.start({ pagePath: '/list/1', outletRouteObservable: of(null) } as CoreSplitViewComponent);
    expect(CoreNavigator.getCurrentPath()).toBe('/list/2');
    await CoreNavigator.back();
    // The item is opened some time after going back, so the path is polled. It ends in the first
    // item, '1', below /list/1.
    await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).toBe('/list/1/1'));
    manager.destroy();
  });

  it('choose the first item behind a menu that the user has opened meanwhile', async () => {
    usePages([{ path: 'list', component: ListPage, children: [{ path: ':id', component: ItemPage }] }]);
    vi.spyOn(TestBed.inject(CoreScreenService), 'isTablet', 'get').mockReturnValue(true);
    await CoreNavigator.navigate('/list');
    const manager = new Manager(new Source(1), ListPage);
    await manager.load();
    const closed = vi.fn();
    // Not awaited, because the promise settles when the menu closes, and this test needs it open.
    void CoreDomUtils.openSideModal({ component: ItemPage }).then(closed);
    await manager.start();
    expect(CoreNavigator.getCurrentPath()).toBe('/list/1');
    // Leaves time for a delayed closing, which the navigation behind the menu must not cause.
    await CoreUtils.wait(1000);
    expect(closed).not.toHaveBeenCalled();
    manager.destroy();
  });

  it('choose nothing on a later page when theirs was closed while they were loaded', async () => {
    usePages([{ path: 'list', component: ListPage, children: [{ path: ':id', component: ItemPage }] }]);
    vi.spyOn(TestBed.inject(CoreScreenService), 'isTablet', 'get').mockReturnValue(true);
    const source = new Source(1);
    const manager = new Manager(source, ListPage);
    await manager.load();
    manager.destroy();
    // Starting after `destroy` imitates a load that ends when its page has gone. A manager that
    // still listened would turn the later /list into /list/1.
    await manager.start();
    await CoreNavigator.navigate('/list');
    await CoreUtils.wait(50);
    expect(CoreNavigator.getCurrentPath()).toBe('/list');
  });
});

class Swipes extends CoreSwipeNavigationItemsManager<Item, Source> {
  protected override skipItemInSwipe({ path }: Item): boolean {
    return path === '2';
  }
  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string {
    return route.params['id'] as string;
  }
}

// Item '2' is skipped and the first page ends there, so the next item, '3', is found after loading
// another page. That makes four items in all.
it('swipes go to the next item, over some, and load more at the end', async () => {
  usePages([
    { path: 'item/:id', component: ItemPage },
    { path: '', pathMatch: 'full', component: ItemPage },
  ]);
  await CoreNavigator.navigate('/item/1');
  const source = new Source(1);
  const manager = new Swipes(source);
  await source.load();
  await manager.start();

  expect(await manager.hasPreviousItem()).toBe(false);
  expect(await manager.navigateToNextItem()).toBe(true);
  expect(CoreNavigator.getCurrentPath()).toBe('/item/3');
  expect(paths(source)).toHaveLength(4);
});

/**
 * `events` is missing in a day that was merely preloaded.
 */
interface Day extends CoreSwipeSlidesDynamicItem {
  day: number;
  events?: string;
}

class Days extends CoreSwipeSlidesDynamicItemsManagerSource<Day> {
  loads: number[] = [];

  override getItemId({ day }: Partial<Day>): number {
    return day!;
  }
  protected override getPreviousItem({ day }: Partial<Day>): Partial<Day> {
    return { day: day! - 1 };
  }
  protected override getNextItem({ day }: Partial<Day>): Partial<Day> {
    return { day: day! + 1 };
  }
  /**
   * Preloading returns early and isn't recorded, so `loads` lists the full loads in their order.
   */
  protected override async loadItemData({ day }: Partial<Day>, preload: boolean): Promise<Day> {
    if (preload) return { day: day! };
    this.loads.push(day!);
    return { day: day!, events: `events ${this.loads.length}` };
  }
}

it('slides without end grow around the selected item, and load again what is marked', async () => {
  const source = new Days({ day: 5 });
  // Shows the items as one line, with the loaded ones in brackets.
  const state = () =>
    source
      .getItems()
      ?.map(({ day, loaded }) => (loaded ? `[${day}]` : day))
      .join(' ');
  await source.load();
  expect(state()).toBe('4 [5] 6');
  expect(source.getInitialItemIndex()).toBe(1);

  // Day 6 is asked for twice at once and day 5 was loaded before, so together these calls add a
  // single entry to `loads`.
  await Promise.all([source.loadItem({ day: 6 }), source.loadItem({ day: 6 })]);
  await source.loadItem({ day: 5 });
  await source.loadItem({ day: 1 });
  // Day 1 brings its neighbours 0 and 2, but 3 stays a gap until day 2 is loaded and brings it.
  expect(state()).toBe('0 [1] 2 4 [5] [6] 7');
  await source.loadItem({ day: 2 });
  expect(state()).toBe('0 [1] [2] 3 4 [5] [6] 7');
  expect(source.loads).toEqual([5, 6, 1, 2]);

  // A mark is used up by the next load: day 6 is loaded once more by the first call and not by the
  // second. Marking as unloaded keeps the items and takes away just their loaded state.
  source.markAllItemsDirty();
  await source.load({ day: 6 });
  await source.load({ day: 6 });
  source.markAllItemsUnloaded();
  expect(state()).toBe('0 1 2 3 4 5 6 7');
  await source.loadItem({ day: 5 });
  expect(source.loads).toEqual([5, 6, 1, 2, 6, 5]);
});

it('slides without end stay in order, wherever the user jumps', async () => {
  const source = new Days({ day: 5 });
  // One after another, so each jump finds the items of the earlier ones. Each adds a day and its
  // two neighbours, such as 19, 20 and 21, and these have to be put in their place, not at the
  // end.
  for (const day of [5, 20, 12, 1]) await source.loadItem({ day });
  expect(source.getItems()?.map(({ day }) => day)).toEqual([0, 1, 2, 4, 5, 6, 11, 12, 13, 19, 20, 21]);
});

it.each(['markAllItemsDirty', 'markAllItemsUnloaded'] as const)(
  'a slide loads again after %s, also when it is loading',
  async (mark) => {
    const source = new Days({ day: 5 });
    const loading = source.load();
    // The mark comes while the first load is pending. The second load must therefore start anew
    // instead of joining it, which gives day 5 twice.
    source[mark]();
    await Promise.all([loading, source.load()]);
    expect(source.loads).toEqual([5, 5]);
  },
);
