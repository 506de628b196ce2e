import type { CoreItemsPage } from '@/core/classes/items-management/routed-items-manager-source';
import { AddonNotificationsReadFilter as Filter } from '../constants';
import type { AddonNotificationsFormattedNotification as Notification } from '../types';
import { AddonNotificationsNotificationsSource } from './notifications-source';

/** The notifications of sites older than 4.0: the unread ones, and then those that were read. */
export class AddonLegacyNotificationsNotificationsSource extends AddonNotificationsNotificationsSource {
  /** How many came as read ones. Those that were unread here are read on the site meanwhile, and come once more. */
  private readLoaded = 0;

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<Notification>> {
    if (!page) this.readLoaded = 0;
    const unread = await super.loadPageItems(page);
    if (unread.hasMoreItems) return unread;

    const missing = this.getLengthToLoad(page) - unread.items.length;
    if (!missing) return { items: unread.items, hasMoreItems: true };
    const read = await this.loadNew(Filter.READ, this.readLoaded, missing, !page);
    this.readLoaded += read.items.length;
    return { items: [...unread.items, ...read.items], hasMoreItems: read.hasMoreItems };
  }
}
