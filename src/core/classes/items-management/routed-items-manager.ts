import type { ActivatedRoute, ActivatedRouteSnapshot } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreNavigationOptions } from '@/core/services/navigator/types';
import { CoreItemsManager } from './items-manager';
import type { CoreRoutedItemsManagerSource } from './routed-items-manager-source';
import { CoreRoutedItemsManagerSourcesTracker } from './routed-items-manager-sources-tracker';

/**
 * Keeps the selected item and the address in step: the item whose path is open is selected, and selecting an item opens
 * its path.
 */
export abstract class CoreRoutedItemsManager<
  Item = unknown,
  Source extends CoreRoutedItemsManagerSource<Item> = CoreRoutedItemsManagerSource<Item>,
> extends CoreItemsManager<Item, Source> {
  override setSource(source: Source | null): void {
    const previous = this.getSource();
    if (source) CoreRoutedItemsManagerSourcesTracker.addReference(source, this);
    if (previous && previous !== source) CoreRoutedItemsManagerSourcesTracker.removeReference(previous, this);
    super.setSource(source);
  }

  override getItemId(item: Item): string {
    return this.getSource().getItemPath(item);
  }

  /** Selects the item that is open. */
  updateSelectedItem(route: ActivatedRouteSnapshot | null = this.getCurrentPageRoute()?.snapshot ?? null): void {
    const path = this.getSelectedItemPath(route);
    this.setSelectedItem((path !== null && this.itemsMap?.[path]) || null);
  }

  protected getSelectedItemPath(route?: ActivatedRouteSnapshot | null): string | null {
    return route ? this.getSelectedItemPathFromRoute(route) : null;
  }

  /**
   * Opens the page of an item in place of the one that is open.
   *
   * @returns Whether the item is open now; false when the user has chosen to stay on the current page.
   */
  protected async navigateToItem(item: Item, options: CoreNavigationOptions = {}): Promise<boolean> {
    const route = this.getCurrentPageRoute();
    if (!route) return false;

    const selectedPath = this.getSelectedItemPath(route.snapshot);
    const path = this.getSource().getItemPath(item);
    if (selectedPath === path) return true;
    const params = { ...options.params, ...this.getSource().getItemQueryParams(item) };
    return CoreNavigator.navigate(pathOutOf(selectedPath) + path, { ...options, params });
  }

  /** Goes back to the list itself. */
  protected async navigateToIndex(options: CoreNavigationOptions = {}): Promise<void> {
    const selectedPath = this.getSelectedItemPath(this.getCurrentPageRoute()?.snapshot);
    if (selectedPath) await CoreNavigator.navigate(pathOutOf(selectedPath), options);
  }

  protected override onSourceItemsUpdated(items: Item[]): void {
    super.onSourceItemsUpdated(items);
    if (this.selectedItem && !items.includes(this.selectedItem)) this.updateSelectedItem();
  }

  /** The route of the page that shows the items. */
  protected abstract getCurrentPageRoute(): ActivatedRoute | null;

  /** The path of the item that a route shows. */
  protected abstract getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null;
}

/** The path of a route and of what is open inside it; null when there is none. */
export function pathWithChildren(route: ActivatedRouteSnapshot | null): string | null {
  const segments: string[] = [];
  for (let current = route; current; current = current.firstChild)
    segments.push(...current.url.map(({ path }) => path));
  return segments.join('/').trim() || null;
}

function pathOutOf(path: string | null): string {
  return path ? path.replace(/[^/]+/g, '..') + '/' : '';
}
