import type { ActivatedRoute, ActivatedRouteSnapshot } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRoutedItemsManager, pathWithChildren } from './routed-items-manager';
import type { CoreRoutedItemsManagerSource } from './routed-items-manager-source';

/**
 * Finds the neighbours of the item that a page shows, so that the user can go from one to the next without the list.
 */
export class CoreSwipeNavigationItemsManager<
  Item = unknown,
  Source extends CoreRoutedItemsManagerSource<Item> = CoreRoutedItemsManagerSource<Item>,
> extends CoreRoutedItemsManager<Item, Source> {
  /** To be called when the page opens. */
  async start(): Promise<void> {
    this.updateSelectedItem();
  }

  /** Whether the loaded part of the list has items to swipe to. */
  hasOtherItems(): boolean {
    return (this.getSource().getItems() ?? []).filter((item) => !this.skipItemInSwipe(item)).length > 1;
  }

  /** @returns Whether the next item is open now. */
  navigateToNextItem(): Promise<boolean> {
    return this.navigateToNeighbour(1, 'forward');
  }

  /** @returns Whether the previous item is open now. */
  navigateToPreviousItem(): Promise<boolean> {
    return this.navigateToNeighbour(-1, 'back');
  }

  async hasNextItem(): Promise<boolean> {
    return !!(await this.getItemBy(1));
  }

  async hasPreviousItem(): Promise<boolean> {
    return !!(await this.getItemBy(-1));
  }

  /** Whether swipes leave out this entry of the list. */
  protected skipItemInSwipe(item: Item): boolean;
  protected skipItemInSwipe(): boolean {
    return false;
  }

  /** The item before or after the selected one. Loads more items when it is not loaded yet. */
  protected async getItemBy(delta: 1 | -1): Promise<Item | null> {
    const source = this.getSource();
    for (;;) {
      const items = source.getItems() ?? [];
      let position = this.selectedItem ? items.indexOf(this.selectedItem) : -1;
      if (position < 0) return null;

      do position += delta;
      while (items[position] && this.skipItemInSwipe(items[position]));
      if (items[position]) return items[position];
      if (position < 0 || source.isCompleted()) return null;
      await source.load();
    }
  }

  protected override getCurrentPageRoute(): ActivatedRoute | null {
    return CoreNavigator.getCurrentRoute();
  }

  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    return pathWithChildren(route);
  }

  private async navigateToNeighbour(delta: 1 | -1, animationDirection: 'forward' | 'back'): Promise<boolean> {
    const item = await this.getItemBy(delta);
    return !!item && this.navigateToItem(item, { animationDirection, replace: true });
  }
}
