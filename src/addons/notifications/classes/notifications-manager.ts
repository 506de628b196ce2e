import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import type { AddonNotificationsFormattedNotification } from '../types';
import type { AddonNotificationsNotificationsSource } from './notifications-source';

/** The list of notifications. */
export class AddonNotificationsManager extends CoreListItemsManager<
  AddonNotificationsFormattedNotification,
  AddonNotificationsNotificationsSource
> {
  /** What opens counts as read, so the user chooses. */
  protected override getDefaultItem(): null {
    return null;
  }
}
