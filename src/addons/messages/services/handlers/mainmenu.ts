import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CorePushNotificationsMenuBadge } from '@/core/features/pushnotifications/classes/menu-badge';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
  ADDON_MESSAGES_FEATURE_NAME,
  ADDON_MESSAGES_PAGE_NAME,
  ADDON_MESSAGES_SYNC_INTERVAL,
  ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
} from '../../constants';
import { hasGroupMessaging, isMessagingEnabled } from '../availability';

/** Name under which the number counts for the badge of the app's icon. */
const COUNTER_NAME = 'AddonMessagesMainMenuHandlerService';
const CONTACT_REQUESTS = 'messagecontactrequests';

/** The messages as a tab of the main menu, with the number of unread conversations and of contact requests. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesMainMenuHandlerService implements CoreMainMenuHandler, CoreCronHandler {
  static readonly PAGE_NAME = ADDON_MESSAGES_PAGE_NAME;

  name = 'AddonMessages';
  priority = 700;

  private readonly data: CoreMainMenuHandlerData = {
    icon: 'fas-comments',
    title: 'addon.messages.messages',
    page: ADDON_MESSAGES_PAGE_NAME,
    class: 'addon-messages-handler',
    showBadge: true,
    badge: '',
    badgeA11yText: 'addon.messages.unreadconversations',
    loading: true,
  };
  private unreadCount = 0;
  private contactRequestsCount = 0;
  private orMore = false;
  /** What the badge says; nothing before the first time. */
  private totalCount?: number;
  private readonly badge = new CorePushNotificationsMenuBadge(COUNTER_NAME, this.data, (siteId) =>
    this.refreshBadge(siteId),
  );

  constructor() {
    // the tab shows the numbers of the current site, but these events also come from other sites
    CoreEvents.on(
      ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
      ({ favourites, individual, group, self, orMore, siteId }) => {
        if (!CoreSites.isCurrentSite(siteId)) return;
        this.unreadCount = favourites + individual + group + self;
        this.orMore = !!orMore;
        this.updateBadge(siteId);
      },
    );
    CoreEvents.on(ADDON_MESSAGES_CONTACT_REQUESTS_COUNT, ({ count, siteId }) => {
      if (!CoreSites.isCurrentSite(siteId)) return;
      this.contactRequestsCount = count;
      this.updateBadge(siteId);
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      this.unreadCount = this.contactRequestsCount = 0;
      this.orMore = false;
      this.totalCount = undefined;
    });
    this.badge.followPushes(({ notif, name }) => CoreUtils.isFalseOrZero(notif) || name === CONTACT_REQUESTS);
  }

  isEnabled(): Promise<boolean> {
    return isMessagingEnabled();
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return this.badge.getDisplayData();
  }

  /** Asks the site for the numbers. Never rejects. */
  async refreshBadge(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) return;

    const { AddonMessages } = await import('../messages');
    // these calls only tell whether it worked: the numbers arrive with events
    const [hasUnreadCount, hasRequestsCount] = await Promise.all([
      CoreUtils.promiseWorks(AddonMessages.refreshUnreadConversationCounts(siteId)),
      !hasGroupMessaging() || CoreUtils.promiseWorks(AddonMessages.refreshContactRequestsCount(siteId)),
    ]);
    if (!CoreSites.isCurrentSite(siteId)) return; // the user has gone to another site meanwhile

    if (!hasUnreadCount) Object.assign(this, { unreadCount: 0, orMore: false });
    if (!hasRequestsCount) this.contactRequestsCount = 0;
    this.updateBadge(siteId);
    this.data.loading = false;
  }

  updateBadge(siteId: string): void {
    const value = this.unreadCount + this.contactRequestsCount;
    if (value === this.totalCount) return;

    this.totalCount = value;
    this.badge.set(value, this.orMore, siteId);
  }

  async execute(siteId?: string): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site || (siteId && !CoreSites.isCurrentSite(siteId))) return;
    if (site.isFeatureDisabled(ADDON_MESSAGES_FEATURE_NAME) || !site.canUseAdvancedFeature('messaging')) return;
    await this.refreshBadge();
  }

  getInterval(): number {
    return ADDON_MESSAGES_SYNC_INTERVAL;
  }

  isSync(): boolean {
    return false;
  }

  canManualSync(): boolean {
    return true;
  }
}

export const AddonMessagesMainMenuHandler = makeSingletonProxy(AddonMessagesMainMenuHandlerService);
