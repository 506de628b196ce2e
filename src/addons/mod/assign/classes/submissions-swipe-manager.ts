/*
 * Ties swiping to the submissions source by reading the selected item's path from the route, which
 * has to match the submitid string that the source returns from getItemPath.
 */
import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { AddonModAssignSubmissionForList } from '../types';
import type { AddonModAssignSubmissionsSource } from './submissions-source';

/** Lets teachers go from one submission to the next. */
export class AddonModAssignSubmissionSwipeItemsManager extends CoreSwipeNavigationItemsManager<
  AddonModAssignSubmissionForList,
  AddonModAssignSubmissionsSource
> {
  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    // A route without this parameter selects no item.
    return (route.params['submitId'] as string | undefined) ?? null;
  }
}
