import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { AddonModGlossaryEntriesSource, AddonModGlossaryEntryItem } from './entries-source';

/** Goes from one entry to the next of the list that the user came from. */
export class AddonModGlossaryEntryEntriesSwipeManager extends CoreSwipeNavigationItemsManager<
  AddonModGlossaryEntryItem,
  AddonModGlossaryEntriesSource
> {
  /** Leaves the entry for the list beside it. */
  async goToList(): Promise<void> {
    await this.navigateToIndex({ reset: true });
  }

  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    return `${this.getSource().GLOSSARY_PATH_PREFIX}entry/${route.params['entrySlug']}`;
  }
}
