import type { Type } from '@angular/core';
import { type ActivatedRoute, type ActivatedRouteSnapshot, NavigationEnd } from '@angular/router';
import { filter, type Subscription, take } from 'rxjs';
import type { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreUtils } from '@/core/services/utils';
import { Router } from '@/core/singletons';
import { CoreRoutedItemsManager, pathWithChildren } from './routed-items-manager';
import type { CoreRoutedItemsManagerSource } from './routed-items-manager-source';

/** The items of a page that lists them, with the open one beside it on a tablet. */
export class CoreListItemsManager<
  Item = unknown,
  Source extends CoreRoutedItemsManagerSource<Item> = CoreRoutedItemsManagerSource<Item>,
> extends CoreRoutedItemsManager<Item, Source> {
  private splitView?: CoreSplitViewComponent;
  private splitViewSubscription?: Subscription;
  private returnSubscription?: Subscription;
  private activityLogged = false;
  private isDestroyed = false;

  /** @param pageComponent The class of the page that shows the list. */
  constructor(
    source: Source,
    private readonly pageComponent: Type<unknown>,
  ) {
    super(source);
  }

  get items(): Item[] {
    return this.getSource().getItems() ?? [];
  }

  get loaded(): boolean {
    return this.getSource().isLoaded();
  }

  /** Whether there is nothing more to load. */
  get completed(): boolean {
    return this.getSource().isCompleted();
  }

  get empty(): boolean {
    return !this.items.length;
  }

  /** To be called once the first items are there, and each time the user comes back to the list. */
  async start(splitView?: CoreSplitViewComponent): Promise<void> {
    // the user has closed the page while the list was loaded
    if (this.isDestroyed) return;
    if (splitView) this.watchSplitViewOutlet(splitView);

    if (!this.activityLogged) {
      this.activityLogged = true;
      // if the site can't be told, the list works all the same
      void CoreUtils.ignoreErrors(this.logActivity());
    }

    this.updateSelectedItem();
    if (!CoreScreen.isTablet || this.splitView?.isNested) return;
    const route = this.getCurrentPageRoute();
    if (!route) return this.startOnReturn();
    // After following a link, the open item may not be in the list yet, so the address tells whether there is one.
    const isChosen = !!this.getSelectedItemPath(route.snapshot);
    const item = isChosen ? null : this.getDefaultItem();
    if (item) await this.navigateToItem(item, { reset: this.resetsHistory(), keepsDialogs: true });
  }

  /** Selects the item that is open beside the list, whenever that changes. */
  watchSplitViewOutlet(splitView: CoreSplitViewComponent): void {
    this.splitView = splitView;
    this.splitViewSubscription?.unsubscribe();
    this.splitViewSubscription = splitView.outletRouteObservable.subscribe(() => this.updateSelectedItem());
  }

  /** Opens an item. */
  async select(item: Item | null): Promise<void> {
    if (!item) return this.navigateToIndex({ reset: this.resetsHistory() });
    await this.navigateToItem(item, { reset: this.resetsHistory() });
  }

  /** Loads the next page. */
  load(): Promise<void> {
    return this.getSource().load();
  }

  /** Loads the list again, from its first page. */
  reload(): Promise<void> {
    return this.getSource().reload();
  }

  reset(): void {
    this.getSource().reset();
  }

  /** The value of `aria-current` for an item. */
  getItemAriaCurrent(item: Item): 'page' | 'false' {
    return item === this.selectedItem ? 'page' : 'false';
  }

  override destroy(): void {
    super.destroy();
    this.isDestroyed = true;
    this.splitViewSubscription?.unsubscribe();
    this.returnSubscription?.unsubscribe();
  }

  /** The item that a tablet shows beside the list until the user chooses one. */
  protected getDefaultItem(): Item | null {
    return this.items[0] ?? null;
  }

  /** Tells the site that the list was viewed. */
  protected async logActivity(): Promise<void> {
    // lists whose views the site wants to know override this
  }

  protected override getCurrentPageRoute(): ActivatedRoute | null {
    const route = CoreNavigator.getCurrentRoute({ pageComponent: this.pageComponent });
    const path = this.splitView?.pagePath;
    // The same page may be open a second time on top of this one, with other parameters. That one's route is not meant.
    return route && path && path !== CoreNavigator.getRouteFullPath(route.snapshot) ? null : route;
  }

  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    return pathWithChildren(route.firstChild);
  }

  /** For when the user has gone to another page while the list was loaded: starts once the user comes back. */
  private startOnReturn(): void {
    this.returnSubscription?.unsubscribe();
    this.returnSubscription = Router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd && !!this.getCurrentPageRoute()),
        take(1),
      )
      .subscribe(() => void this.start());
  }

  /**
   * Whether opening an item replaces the history. Beside the list, only one item is open at a time, and "back" must not
   * lead to the one before.
   */
  private resetsHistory(): boolean {
    return CoreScreen.isTablet && !!this.splitView && !this.splitView.isNested;
  }
}
