import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { NO_REPLY_USER_ID } from '@/core/features/user/constants';
import { CoreSites, type CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import {
  ADDON_NOTIFICATIONS_LIST_LIMIT,
  ADDON_NOTIFICATIONS_READ_CHANGED_EVENT,
  ADDON_NOTIFICATIONS_READ_CRON_EVENT,
  AddonNotificationsReadFilter as Filter,
} from '../constants';
import type {
  AddonNotificationsFormattedNotification,
  AddonNotificationsPreferences,
  AddonNotificationsRecord,
} from '../types';
import { formatNotification } from './notifications/format';

export type * from '../types';

const CACHE_PREFIX = 'qzaNotifications:';
const COUNT_FUNCTION = 'core_message_get_unread_notification_count';
const FILTER_NAMES = { [Filter.UNREAD]: 'unread', [Filter.READ]: 'read', [Filter.BOTH]: 'read and unread' };

export interface AddonNotificationsGetOptions {
  offset?: number;
  limit?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

/** What sites have to tell their users. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsProvider {
  static readonly LIST_LIMIT = ADDON_NOTIFICATIONS_LIST_LIMIT;
  static readonly READ_CHANGED_EVENT = ADDON_NOTIFICATIONS_READ_CHANGED_EVENT;
  static readonly READ_CRON_EVENT = ADDON_NOTIFICATIONS_READ_CRON_EVENT;

  private readonly logger = CoreLogger.getInstance('AddonNotificationsProvider');

  async getNotificationsWithStatus(
    read: Filter,
    options: AddonNotificationsGetOptions = {},
  ): Promise<AddonNotificationsFormattedNotification[]> {
    const { offset = 0, limit = ADDON_NOTIFICATIONS_LIST_LIMIT, readingStrategy } = options;
    const site = await CoreSites.getSite(options.siteId);
    this.logger.debug(`Get ${FILTER_NAMES[read]} notifications from ${offset}. Limit: ${limit}`);

    const { messages } = await site.read<{ messages: AddonNotificationsRecord[] }>(
      'core_message_get_messages',
      {
        useridto: site.getUserId(),
        useridfrom: 0,
        type: 'notifications',
        read,
        newestfirst: true,
        limitfrom: offset,
        limitnum: limit,
      },
      { cacheKey: this.getNotificationsCacheKey(), ...CoreSites.getReadingStrategyPreSets(readingStrategy) },
    );
    return this.formatNotificationsData(messages, site.getId());
  }

  /** The next ones after those that are there: the unread ones, and then in older sites also the others. */
  async getNotifications(
    loaded: AddonNotificationsFormattedNotification[],
    options: Omit<AddonNotificationsGetOptions, 'offset'> = {},
  ): Promise<{ notifications: AddonNotificationsFormattedNotification[]; canLoadMore: boolean }> {
    const { limit = ADDON_NOTIFICATIONS_LIST_LIMIT } = options;
    const site = await CoreSites.getSite(options.siteId);
    // one more tells whether there are more
    const wanted = limit + 1;
    const onlyUnread = site.isVersionGreaterEqualThan('4.0');
    const offset = onlyUnread ? loaded.length : loaded.filter(({ read }) => !read).length;
    const notifications = await this.getNotificationsWithStatus(Filter.UNREAD, { ...options, offset, limit: wanted });

    if (!onlyUnread && notifications.length < wanted) {
      try {
        const rest = { offset: loaded.length - offset, limit: wanted - notifications.length };
        notifications.push(...(await this.getNotificationsWithStatus(Filter.READ, { ...options, ...rest })));
      } catch (error) {
        if (!notifications.length) throw error;
      }
    }
    return { notifications: notifications.slice(0, limit), canLoadMore: notifications.length > limit };
  }

  /** Never rejects: nothing is unread as far as anybody knows then. */
  async getUnreadNotificationsCount(userId?: number, siteId?: string): Promise<{ count: number; hasMore: boolean }> {
    try {
      const site = await CoreSites.getSite(siteId);
      const useridto = userId || site.getUserId();
      if (!site.wsAvailable(COUNT_FUNCTION)) return await this.countListed(site.getId());

      const count = await site.read<number>(
        COUNT_FUNCTION,
        { useridto },
        {
          cacheKey: this.getUnreadNotificationsCountCacheKey(useridto),
          getFromCache: false,
          emergencyCache: false,
          typeExpected: 'number',
        },
      );
      return { count, hasMore: false };
    } catch {
      return { count: 0, hasMore: false };
    }
  }

  async markNotificationRead(notificationId: number, siteId?: string): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    return site.write('core_message_mark_notification_read', {
      notificationid: notificationId,
      timeread: CoreSiteClock.timestamp(site),
    });
  }

  async markAllNotificationsAsRead(siteId?: string): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    return site.write(
      'core_message_mark_all_notifications_as_read',
      { useridto: site.getUserId() },
      { typeExpected: 'boolean' },
    );
  }

  async getNotificationPreferences({
    readingStrategy,
    siteId,
  }: AddonNotificationsGetOptions = {}): Promise<AddonNotificationsPreferences> {
    const site = await CoreSites.getSite(siteId);
    const { preferences } = await site.read<{ preferences: AddonNotificationsPreferences }>(
      'core_message_get_user_notification_preferences',
      {},
      {
        cacheKey: this.getNotificationPreferencesCacheKey(),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    return preferences;
  }

  async invalidateNotificationsList(siteId?: string): Promise<void> {
    await invalidate(this.getNotificationsCacheKey(), siteId);
  }

  async invalidateNotificationPreferences(siteId?: string): Promise<void> {
    await invalidate(this.getNotificationPreferencesCacheKey(), siteId);
  }

  /** A pushed notification in the form that lists have. */
  async convertPushToMessage(payload: CorePushNotificationPayload): Promise<AddonNotificationsFormattedNotification> {
    const info = CoreSites.getRequiredCurrentSite().getInfo();
    const { senderImage, message = '' } = payload;
    const customdata = payload.customdata && {
      ...(senderImage && { notificationiconurl: senderImage }),
      ...payload.customdata,
    };

    const [notification] = await this.formatNotificationsData(
      [
        {
          id: Number(payload.id) || 0,
          useridfrom: payload.userfromid ? Number(payload.userfromid) : NO_REPLY_USER_ID,
          userfromfullname: payload.userfromfullname ?? Translate.instant('core.noreplyname'),
          useridto: Number(payload.usertoid) || info?.userid || 0,
          usertofullname: info?.fullname ?? '',
          subject: payload.title ?? '',
          text: message,
          fullmessage: message,
          fullmessageformat: 1,
          fullmessagehtml: message,
          smallmessage: message,
          notification: Number(payload.notif ?? 1),
          contexturl: payload.contexturl ?? null,
          contexturlname: null,
          timecreated: Number(payload.date) || 0,
          timeread: 0,
          component: payload.kestrocomponent,
          customdata: customdata && JSON.stringify(customdata),
        },
      ],
      payload.site,
    );
    return notification;
  }

  formatNotificationsData(
    notifications: AddonNotificationsRecord[],
    siteId?: string,
  ): Promise<AddonNotificationsFormattedNotification[]> {
    return Promise.all(notifications.map((notification) => formatNotification(notification, siteId)));
  }

  getNotificationsCacheKey(): string {
    return `${CACHE_PREFIX}list`;
  }

  getUnreadNotificationsCountCacheKey(userId: number): string {
    return `${CACHE_PREFIX}count:${userId}`;
  }

  getNotificationPreferencesCacheKey(): string {
    return `${CACHE_PREFIX}notificationPreferences`;
  }

  /** For sites that don't count by themselves: as far as one page goes. */
  private async countListed(siteId: string): Promise<{ count: number; hasMore: boolean }> {
    const limit = ADDON_NOTIFICATIONS_LIST_LIMIT;
    const { length } = await this.getNotificationsWithStatus(Filter.UNREAD, { limit: limit + 1, siteId });
    return { count: Math.min(length, limit), hasMore: length > limit };
  }
}

export const AddonNotifications = makeSingletonProxy(AddonNotificationsProvider);
