import type { CoreEventSiteData } from '@/core/singletons/events';
import type {
  AddonMessagesMemberInfoChange,
  AddonMessagesNewMessage,
  AddonMessagesSyncResult,
  AddonMessagesUnreadCounts,
} from './types';

export const ADDON_MESSAGES_PAGE_NAME = 'messages';
export const ADDON_MESSAGES_CONTACTS_PATH = `${ADDON_MESSAGES_PAGE_NAME}/contacts`;
/** Not "search", as each tab has the search of the site there. */
export const ADDON_MESSAGES_SEARCH_PATH = `${ADDON_MESSAGES_PAGE_NAME}/message-search`;
/** Name by which a site switches messages off. */
export const ADDON_MESSAGES_FEATURE_NAME = 'CoreMainMenuDelegate_AddonMessages';
export const ADDON_MESSAGES_SYNC_INTERVAL = 300000;
/** How often an open conversation asks for new messages, in milliseconds. */
export const ADDON_MESSAGES_POLL_INTERVAL = 10000;
/** How long a bad line keeps back what the device knows, in milliseconds. */
export const ADDON_MESSAGES_PATIENCE = 3000;

export enum AddonMessagesConversationType {
  INDIVIDUAL = 1,
  GROUP = 2,
  /** What somebody writes to themselves. */
  SELF = 3,
}

/** Who may write to somebody, as sites number it. */
export enum AddonMessagesPrivacy {
  COURSE_MEMBERS = 0,
  ONLY_CONTACTS = 1,
  EVERYBODY = 2,
}

/** Conversations, messages or members on a page. */
export const ADDON_MESSAGES_LIMIT = 50;
export const ADDON_MESSAGES_LIMIT_CONTACTS = 50;
export const ADDON_MESSAGES_LIMIT_SEARCH = 50;
/** How many people of each kind a new search shows. */
export const ADDON_MESSAGES_LIMIT_INITIAL_USER_SEARCH = 3;

export const ADDON_MESSAGES_NEW_MESSAGE = 'addon_messages_new_message_event';
export const ADDON_MESSAGES_READ_CHANGED = 'addon_messages_read_changed_event';
export const ADDON_MESSAGES_OPEN_CONVERSATION = 'addon_messages_open_conversation_event';
export const ADDON_MESSAGES_UPDATE_CONVERSATION_LIST = 'addon_messages_update_conversation_list_event';
export const ADDON_MESSAGES_MEMBER_INFO_CHANGED = 'addon_messages_member_changed_event';
export const ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS = 'addon_messages_unread_conversation_counts_event';
export const ADDON_MESSAGES_CONTACT_REQUESTS_COUNT = 'addon_messages_contact_requests_count_event';
export const ADDON_MESSAGES_AUTO_SYNCED = 'addon_messages_autom_synced';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The newest message of an open conversation has changed. */
    [ADDON_MESSAGES_NEW_MESSAGE]: CoreEventSiteData & AddonMessagesNewMessage;
    /** The messages of a conversation were read. */
    [ADDON_MESSAGES_READ_CHANGED]: CoreEventSiteData & { conversationId?: number; userId?: number };
    /** Asks the list beside the conversation to open another one. */
    [ADDON_MESSAGES_OPEN_CONVERSATION]: CoreEventSiteData & { conversationId?: number; userId?: number };
    [ADDON_MESSAGES_UPDATE_CONVERSATION_LIST]: CoreEventSiteData & {
      conversationId: number;
      action: 'favourite' | 'mute' | 'delete';
      value?: boolean;
    };
    /** The relation between the user and somebody else has changed, such as by a contact request or a block. */
    [ADDON_MESSAGES_MEMBER_INFO_CHANGED]: CoreEventSiteData & AddonMessagesMemberInfoChange;
    [ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS]: CoreEventSiteData & AddonMessagesUnreadCounts;
    [ADDON_MESSAGES_CONTACT_REQUESTS_COUNT]: CoreEventSiteData & { count: number };
    /** What waited for a conversation was sent in the background. */
    [ADDON_MESSAGES_AUTO_SYNCED]: CoreEventSiteData & AddonMessagesSyncResult;
  }
}
