import { MAIN_MENU_HANDLER_BADGE_UPDATED } from '@/core/features/mainmenu/constants';
import type { CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CorePushNotificationsDelegate } from '../services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '../types';

/** The badge of a tab in the main menu. Its number is also counted for the badge on the app's icon. */
export class CorePushNotificationsMenuBadge {
  private counting?: Promise<void>;

  /**
   * @param name Name of the counter.
   * @param data The data of the tab.
   * @param count Asks the site for the number, and passes it to `set`. Never rejects.
   */
  constructor(
    private readonly name: string,
    private readonly data: CoreMainMenuHandlerData,
    private readonly count: (siteId?: string) => Promise<void>,
  ) {}

  /**
   * Counts again when a push notification may have changed the number. To be called once.
   *
   * @param isCounted Whether a notification changes the number.
   */
  followPushes(isCounted: (payload: CorePushNotificationPayload) => boolean): void {
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      // the running count is for the account that was left
      this.counting = undefined;
      Object.assign(this.data, { badge: '', loading: true });
    });
    CorePushNotificationsDelegate.on('receive').subscribe((payload) => {
      if (isCounted(payload) && CoreSites.isCurrentSite(payload.site)) void this.count(payload.site);
    });
    CorePushNotificationsDelegate.registerCounterHandler(this.name);
  }

  /** The data of the tab. If the number wasn't read since the login, this starts to do so. */
  getDisplayData(): CoreMainMenuHandlerData {
    if (this.data.loading && !this.counting) {
      const counting = (this.counting = afterFirstContent()
        .then(() => this.count())
        .finally(() => {
          if (this.counting === counting) this.counting = undefined;
        }));
    }
    return this.data;
  }

  /** Stores a number. The tab only shows that of the current site. */
  set(value: number, hasMore: boolean, siteId: string): void {
    if (CoreSites.isCurrentSite(siteId)) this.data.badge = value ? `${value}${hasMore ? '+' : ''}` : '';
    CoreEvents.trigger(MAIN_MENU_HANDLER_BADGE_UPDATED, { handler: this.name, value }, siteId);
  }
}
