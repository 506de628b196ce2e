/*
 * Names the open notification by the id in its route, in the same form as the item paths of the
 * source.
 */
import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { AddonNotificationsFormattedNotification } from '../types';
import type { AddonNotificationsNotificationsSource } from './notifications-source';

/** Leads from one notification to the next. */
export class AddonNotificationSwipeItemsManager extends CoreSwipeNavigationItemsManager<
  AddonNotificationsFormattedNotification,
  AddonNotificationsNotificationsSource
> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    // Both are strings: notification 7 is '7' here and in getItemPath. A route without an id gives
    // null.
    return (params['id'] as string | undefined) ?? null;
  }
}
