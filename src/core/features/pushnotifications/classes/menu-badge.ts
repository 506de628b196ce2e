import { MAIN_MENU_HANDLER_BADGE_UPDATED } from '@/core/features/mainmenu/constants';
import type { CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CorePushNotificationsDelegate } from '../services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '../types';

/** The number that a tab of the main menu shows for the current site, and that counts for the badge of the app's icon. */
export class CorePushNotificationsMenuBadge {
  private counting?: Promise<void>;

  /**
   * @param name Name of the counter.
   * @param data What the tab shows.
   * @param count Asks the site for the number, and calls `set`. Never rejects.
   */
  constructor(
    private readonly name: string, private readonly data: CoreMainMenuHandlerData, private readonly count: (siteId?: string) => Promise<void>,
  ) {}

  /**
   * To be called once.
   *
   * @param isCounted Whether the number is another one after such a push.
   */
  followPushes(isCounted: (payload: CorePushNotificationPayload) => boolean): void {
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      this.counting = undefined; // that was for the account that was left
      Object.assign(this.data, { badge: '', loading: true });
    });
    CorePushNotificationsDelegate.on('receive').subscribe((payload) => {
      if (isCounted(payload) && CoreSites.isCurrentSite(payload.site)) void this.count(payload.site);
    });
    CorePushNotificationsDelegate.registerCounterHandler(this.name);
  }

  /** Counts first, if nobody has since the log-in. */
  getDisplayData(): CoreMainMenuHandlerData {
    if (this.data.loading && !this.counting) {
      const counting = this.counting = afterFirstContent().then(() => this.count()).finally(() => {
        if (this.counting === counting) this.counting = undefined;
      });
    }
    return this.data;
  }

  /** The tab is that of the current site; of others only the number is kept. */
  set(value: number, hasMore: boolean, siteId: string): void {
    if (CoreSites.isCurrentSite(siteId)) this.data.badge = value ? `${value}${hasMore ? '+' : ''}` : '';
    CoreEvents.trigger(MAIN_MENU_HANDLER_BADGE_UPDATED, { handler: this.name, value }, siteId);
  }
}
