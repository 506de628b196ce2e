/*
 * Asks the site how many conversations, unread conversations and received contact requests the
 * user has. Counts by type come out in one shape without gaps, whether the site has group
 * messaging and answers per type or has a single unread number. Reading the unread conversations
 * or the contact requests also triggers an event with the result, and the refreshing methods
 * invalidate the stored answer before they go through those same reads.
 */
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
  ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
  AddonMessagesConversationType,
} from '../../constants';
import type { AddonMessagesConversationCounts } from '../../types';
import { hasGroupMessaging } from '../availability';
import { AddonMessagesLegacyDiscussions } from './legacy-discussions';
import { ONLY_CACHE } from './presets';

/** Numbers by type of conversation, as sites answer them. */
interface CountsAnswer {
  favourites: number;
  /**
   * By the values of AddonMessagesConversationType. A type may be absent, which counts as 0.
   */
  types: Record<number, number | undefined>;
}

/** How many conversations and requests there are. */
export class AddonMessagesCounts extends AddonMessagesLegacyDiscussions {
  async getUnreadConversationCounts(siteId?: string): Promise<AddonMessagesConversationCounts> {
    const site = await CoreSites.getSite(siteId);
    const userId = site.getUserId();
    const counts = hasGroupMessaging(site)
      ? toCounts(
          await site.read(
            'core_message_get_unread_conversation_counts',
            {},
            { cacheKey: this.getCacheKeyForUnreadConversationCounts() },
          ),
        )
      : {
          favourites: 0,
          group: 0,
          self: 0,
          individual: await site.read<number>(
            'core_message_get_unread_conversations_count',
            { useridto: userId },
            { cacheKey: this.getCacheKeyForMessageCount(userId), typeExpected: 'number' },
          ),
        };
    // Listeners get a copy, so one that changes its data doesn't change what the caller receives.
    CoreEvents.trigger(ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS, { ...counts }, site.getId());
    return counts;
  }

  async refreshUnreadConversationCounts(siteId?: string): Promise<AddonMessagesConversationCounts> {
    await this.invalidateUnreadConversationCounts(siteId);
    return this.getUnreadConversationCounts(siteId);
  }

  /**
   * Has to choose by the same condition as the read above: with the key of the other branch, the
   * stored answer would stay valid and a refresh could return old numbers.
   */
  async invalidateUnreadConversationCounts(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(
      hasGroupMessaging(site)
        ? this.getCacheKeyForUnreadConversationCounts()
        : this.getCacheKeyForMessageCount(site.getUserId()),
    );
  }

  /**
   * With onlyCache the site isn't asked, and a stored answer of any age will do. Unlike the unread
   * counts, these trigger no event.
   */
  async getConversationCounts(siteId?: string, onlyCache?: boolean): Promise<AddonMessagesConversationCounts> {
    const site = await CoreSites.getSite(siteId);
    const preSets = { cacheKey: this.getCacheKeyForConversationCounts(), ...(onlyCache && ONLY_CACHE) };
    return toCounts(await site.read('core_message_get_conversation_counts', {}, preSets));
  }

  /** The number of requests of others to become contacts of the user. */
  async getContactRequestsCount(siteId?: string): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const params = { userid: site.getUserId() };
    const count = await site.read<number>('core_message_get_received_contact_requests_count', params, {
      cacheKey: this.getCacheKeyForContactRequestsCount(),
      typeExpected: 'number',
    });
    CoreEvents.trigger(ADDON_MESSAGES_CONTACT_REQUESTS_COUNT, { count }, site.getId());
    return count;
  }

  async refreshContactRequestsCount(siteId?: string): Promise<number> {
    await this.invalidateContactRequestsCountCache(siteId);
    return this.getContactRequestsCount(siteId);
  }
}

/**
 * Favourites 2 with only INDIVIDUAL: 3 among the types become favourites 2, individual 3, group 0
 * and self 0.
 */
function toCounts({ favourites, types }: CountsAnswer): AddonMessagesConversationCounts {
  return {
    favourites,
    individual: types[AddonMessagesConversationType.INDIVIDUAL] ?? 0,
    group: types[AddonMessagesConversationType.GROUP] ?? 0,
    self: types[AddonMessagesConversationType.SELF] ?? 0,
  };
}
