import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { ADDON_NOTIFICATIONS_LIST_LIMIT as PAGE_LENGTH, AddonNotificationsReadFilter as Filter } from '../constants';
import { AddonNotifications } from '../services/notifications';
import type { AddonNotificationsFormattedNotification as Notification } from '../types';

interface LoadedNotifications {
  notifications: Notification[];
  hasMoreNotifications: boolean;
}

/**
 * The unread notifications. What the user reads leaves the site's list, and what comes is put in front of it: so the
 * next page does not begin where the last one ended.
 */
export class AddonNotificationsNotificationsSource extends CoreRoutedItemsManagerSource<Notification> {
  /** How many there are on the site, by filter, as far as it is known. */
  protected totals: Partial<Record<Filter, number>> = {};

  override getItemPath({ id }: Notification): string {
    return String(id);
  }

  override reset(): void {
    this.totals = {};
    super.reset();
  }

  /**
   * Lists the stored notifications, unless the site has answered by then. If none are stored, nothing is shown yet, as
   * the site may have some.
   */
  async loadStored(): Promise<void> {
    const options = { offset: 0, limit: PAGE_LENGTH, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
    const notifications = await AddonNotifications.getNotificationsWithStatus(Filter.UNREAD, options);
    if (notifications.length && !this.isLoaded()) this.setItems(notifications);
  }

  async loadNotifications(filter: Filter, offset: number, limit = PAGE_LENGTH): Promise<LoadedNotifications> {
    if ((this.totals[filter] ?? Infinity) <= offset) return { notifications: [], hasMoreNotifications: false };

    const notifications = await AddonNotifications.getNotificationsWithStatus(filter, { offset, limit });
    if (notifications.length < limit) this.totals[filter] = offset + notifications.length;
    return { notifications, hasMoreNotifications: (this.totals[filter] ?? Infinity) > offset + limit };
  }

  protected override getPageLength(): number {
    return PAGE_LENGTH;
  }

  protected override setItems(items: Notification[], hasMoreItems?: boolean): void {
    super.setItems(
      [...items].sort((a, b) => b.timecreated - a.timecreated),
      hasMoreItems,
    );
  }

  protected override loadPageItems(page: number): Promise<CoreItemsPage<Notification>> {
    // the site may have others by now
    if (!page) this.totals = {};
    return this.loadNew(
      Filter.UNREAD,
      page ? (this.items ?? []).filter(({ read }) => !read).length : 0,
      this.getLengthToLoad(page),
      !page,
    );
  }

  /**
   * When the list is loaded again, it stays as long as it was: a new notification must not take away what the user is
   * reading further down.
   */
  protected getLengthToLoad(page: number): number {
    return page ? PAGE_LENGTH : Math.max(PAGE_LENGTH, this.items?.length ?? 0);
  }

  /** Loads a page, or the next ones when all of it is there already. */
  protected async loadNew(
    filter: Filter,
    offset: number,
    limit: number,
    startAgain: boolean,
  ): Promise<Required<CoreItemsPage<Notification>>> {
    const known = new Set(startAgain ? [] : this.items?.map(({ id }) => id));
    for (let from = offset; ; from += limit) {
      const { notifications, hasMoreNotifications: hasMoreItems } = await this.loadNotifications(filter, from, limit);
      const items = notifications.filter(({ id }) => !known.has(id));
      if (items.length || !hasMoreItems) return { items, hasMoreItems };
    }
  }
}
