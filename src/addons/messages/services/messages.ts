import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import * as constants from '../constants';
import type { AddonMessagesFoundMessage, AddonMessagesFoundUser, AddonMessagesPreferences } from '../types';
import { hasGroupMessaging, hasGroupMessagingInSite, hasOnSite, isMessagingEnabled } from './availability';
import { AddonMessagesContactsService, storeUsers } from './messages/contacts';
import { FROM_SITE_ONCE, oneMore, pageOf } from './messages/presets';

export type * from '../types';

const { AddonMessagesConversationType: Type, AddonMessagesPrivacy: Privacy } = constants;

/**
 * What people of a site write to one another. The operations are in `messages/`, by what they do, each file on top of
 * the one before: cache, conversations, sending, changes, discussions of older sites, counts, contacts.
 */
@Injectable({ providedIn: 'root' })
export class AddonMessagesProvider extends AddonMessagesContactsService {
  static readonly MESSAGE_CONVERSATION_TYPE_INDIVIDUAL = Type.INDIVIDUAL;
  static readonly MESSAGE_CONVERSATION_TYPE_GROUP = Type.GROUP;
  static readonly MESSAGE_CONVERSATION_TYPE_SELF = Type.SELF;
  static readonly MESSAGE_PRIVACY_COURSEMEMBER = Privacy.COURSE_MEMBERS;
  static readonly MESSAGE_PRIVACY_ONLYCONTACTS = Privacy.ONLY_CONTACTS;
  static readonly MESSAGE_PRIVACY_SITE = Privacy.EVERYBODY;
  static readonly LIMIT_MESSAGES = constants.ADDON_MESSAGES_LIMIT;
  static readonly LIMIT_CONTACTS = constants.ADDON_MESSAGES_LIMIT_CONTACTS;
  static readonly LIMIT_SEARCH = constants.ADDON_MESSAGES_LIMIT_SEARCH;
  static readonly LIMIT_INITIAL_USER_SEARCH = constants.ADDON_MESSAGES_LIMIT_INITIAL_USER_SEARCH;
  static readonly POLL_INTERVAL = constants.ADDON_MESSAGES_POLL_INTERVAL;
  static readonly NOTIFICATION_PREFERENCES_KEY = 'message_provider_kestro_instantmessage';
  static readonly PUSH_SIMULATION_COMPONENT = 'AddonMessagesPushSimulation';

  static readonly NEW_MESSAGE_EVENT = constants.ADDON_MESSAGES_NEW_MESSAGE;
  static readonly READ_CHANGED_EVENT = constants.ADDON_MESSAGES_READ_CHANGED;
  static readonly OPEN_CONVERSATION_EVENT = constants.ADDON_MESSAGES_OPEN_CONVERSATION;
  static readonly UPDATE_CONVERSATION_LIST_EVENT = constants.ADDON_MESSAGES_UPDATE_CONVERSATION_LIST;
  static readonly MEMBER_INFO_CHANGED_EVENT = constants.ADDON_MESSAGES_MEMBER_INFO_CHANGED;
  static readonly UNREAD_CONVERSATION_COUNTS_EVENT = constants.ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS;
  static readonly CONTACT_REQUESTS_COUNT_EVENT = constants.ADDON_MESSAGES_CONTACT_REQUESTS_COUNT;

  private readonly logger = CoreLogger.getInstance('AddonMessages');

  // What a site offers

  isPluginEnabled(siteId?: string): Promise<boolean> {
    return isMessagingEnabled(siteId);
  }

  async isMessagingEnabledForSite(siteId?: string): Promise<void> {
    if (!(await this.isPluginEnabled(siteId))) throw new CoreError('Messaging not enabled for the site');
  }

  /** Whether the current site has conversations. On older ones, people write to one another only. */
  isGroupMessagingEnabled(): boolean {
    return hasGroupMessaging();
  }

  isGroupMessagingEnabledInSite(siteId?: string): Promise<boolean> {
    return hasGroupMessagingInSite(siteId);
  }

  isMuteConversationEnabled(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_message_mute_conversations');
  }

  isMuteConversationEnabledInSite(siteId?: string): Promise<boolean> {
    return hasOnSite((site) => this.isMuteConversationEnabled(site), siteId);
  }

  /** Whether people can write to themselves. */
  isSelfConversationEnabled(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_message_get_self_conversation');
  }

  isSelfConversationEnabledInSite(siteId?: string): Promise<boolean> {
    return hasOnSite((site) => this.isSelfConversationEnabled(site), siteId);
  }

  // Preferences and search

  async getMessagePreferences(siteId?: string): Promise<AddonMessagesPreferences> {
    this.logger.debug('Get message preferences');
    const site = await CoreSites.getSite(siteId);
    const { preferences, blocknoncontacts } = await site.read<{
      preferences?: AddonMessagesPreferences;
      blocknoncontacts: number;
    }>(
      'core_message_get_user_message_preferences',
      {},
      { cacheKey: this.getMessagePreferencesCacheKey(), updateFrequency: CoreSiteUpdateFrequency.SOMETIMES },
    );
    if (!preferences) throw new CoreError('Error getting message preferences');
    return { ...preferences, blocknoncontacts };
  }

  async searchUsers(
    query: string,
    limitFrom = 0,
    limitNum = constants.ADDON_MESSAGES_LIMIT_SEARCH,
    siteId?: string,
  ): Promise<{
    contacts: AddonMessagesFoundUser[];
    nonContacts: AddonMessagesFoundUser[];
    canLoadMoreContacts: boolean;
    canLoadMoreNonContacts: boolean;
  }> {
    const site = await CoreSites.getSite(siteId);
    const params = { userid: site.getUserId(), search: query, limitfrom: limitFrom, limitnum: oneMore(limitNum) };
    const found = await site.read<{ contacts?: AddonMessagesFoundUser[]; noncontacts?: AddonMessagesFoundUser[] }>(
      'core_message_message_search_users',
      params,
      FROM_SITE_ONCE,
    );
    const contacts = pageOf(found.contacts, limitNum);
    const nonContacts = pageOf(found.noncontacts, limitNum);
    storeUsers([...contacts.items, ...nonContacts.items], site.getId());
    return {
      contacts: contacts.items,
      canLoadMoreContacts: contacts.canLoadMore,
      nonContacts: nonContacts.items,
      canLoadMoreNonContacts: nonContacts.canLoadMore,
    };
  }

  async searchMessages(
    query: string,
    userId?: number,
    limitFrom = 0,
    limitNum = constants.ADDON_MESSAGES_LIMIT_SEARCH,
    siteId?: string,
  ): Promise<{ messages: AddonMessagesFoundMessage[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const params = {
      userid: userId || site.getUserId(),
      search: query,
      limitfrom: limitFrom,
      limitnum: oneMore(limitNum),
    };
    const { contacts } = await site.read<{ contacts?: AddonMessagesFoundMessage[] }>(
      'core_message_data_for_messagearea_search_messages',
      params,
      FROM_SITE_ONCE,
    );
    const { items, canLoadMore } = pageOf(contacts, limitNum);
    storeUsers(
      items.map(({ userid: id, fullname, profileimageurl }) => ({ id, fullname, profileimageurl })),
      site.getId(),
    );
    return { messages: items, canLoadMore };
  }
}

export const AddonMessages = makeSingletonProxy(AddonMessagesProvider);
