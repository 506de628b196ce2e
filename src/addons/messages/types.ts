import type { CoreUserProfile } from '@/core/features/user/types';
import type { AddonMessagesConversationType } from './constants';

/** Somebody in a conversation, and what the user and they are to each other. */
export interface AddonMessagesConversationMember {
  id: number;
  fullname: string;
  profileurl: string;
  profileimageurl: string;
  profileimageurlsmall: string;
  /** Null when the user may not know. */
  isonline: boolean | null;
  showonlinestatus: boolean;
  isblocked: boolean;
  iscontact: boolean;
  isdeleted: boolean;
  /** This and the next two members are only there when they were asked for. */
  canmessage?: boolean | null;
  canmessageevenifblocked?: boolean | null;
  requirescontact?: boolean | null;
  /** Requests that wait for an answer, of either of the two. */
  contactrequests?: { id?: number; userid: number; requesteduserid: number }[];
}

/** A message as the site has it. */
export interface AddonMessagesConversationMessage {
  id: number;
  useridfrom: number;
  /** HTML. */
  text: string;
  /** In milliseconds, once the service has read it. */
  timecreated: number;
}

export interface AddonMessagesConversation {
  /** 0 for somebody to whom the user has written offline, and with whom the site has no conversation yet. */
  id: number;
  type: AddonMessagesConversationType;
  name?: string;
  subname?: string | null;
  imageurl?: string | null;
  membercount: number;
  isfavourite: boolean;
  ismuted: boolean;
  isread: boolean;
  unreadcount?: number | null;
  candeletemessagesforallusers?: boolean;
  members: AddonMessagesConversationMember[];
  /** The newest ones, as many as were asked for. */
  messages: AddonMessagesConversationMessage[];

  // What the service adds:
  lastmessage?: string;
  /** In seconds. */
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
  /** Whether the last message waits on the device. */
  lastmessagepending?: boolean;
  /** The other person, or the user in a conversation with themselves. Not in groups. */
  otherUser?: AddonMessagesConversationMember;
  userid?: number;
  showonlinestatus?: boolean;
  isonline?: boolean | null;
  isblocked?: boolean;
}

/** What is kept of a conversation with a message that waits, to show it without a connection. */
export type AddonMessagesStoredConversation = Partial<Omit<AddonMessagesConversation, 'isfavourite' | 'id'>> & {
  isfavourite?: boolean | number;
};

/** The common members of messages that the site doesn't have yet, as far as the device knows. */
interface StoredMessage {
  /** -1 while it is being sent. */
  id?: -1;
  text: string;
  /** In milliseconds. */
  timecreated: number;
  deviceoffline: number;
  /** 0 when it was never sent, so that the site cannot have it. */
  wassent: number;
  /** JSON of what the site had confirmed before it was sent. */
  others?: string | null;
  pending: true;
  /** Whether it is on its way right now, and doesn't wait for a sync. */
  sending?: true;
  /** False while it can't be deleted. */
  delete?: false;
}

/** A message to a conversation that is stored on the device. */
export interface AddonMessagesOfflineConversationMessage extends StoredMessage {
  conversationid: number;
  conversation?: AddonMessagesStoredConversation;
  useridfrom?: number;
}

/** A message to a user that is stored on the device. */
export interface AddonMessagesOfflineUserMessage extends StoredMessage {
  conversationid?: undefined;
  touserid: number;
  useridfrom: number;
  smallmessage: string;
}

export type AddonMessagesOfflineMessage = AddonMessagesOfflineConversationMessage | AddonMessagesOfflineUserMessage;

/** A message of a site without conversations. */
export interface AddonMessagesLegacyMessage {
  id: number;
  useridfrom: number;
  useridto: number;
  userfromfullname?: string;
  usertofullname?: string;
  text: string;
  smallmessage?: string;
  /** In milliseconds, once the service has read it. */
  timecreated: number;
  /** As above, 0 when it wasn't read. */
  timeread?: number;
  /** Whether it came with the messages that were read. */
  read?: boolean;
}

/** The messages with somebody in short, on a site without conversations. */
export interface AddonMessagesDiscussion {
  fullname: string;
  profileimageurl?: string;
  unread?: boolean;
  /** The newest one. */
  message?: AddonMessagesDiscussionMessage;
}

export interface AddonMessagesDiscussionMessage {
  /** 0 while it waits on the device. */
  id: number;
  /** The other person. */
  user: number;
  message: string;
  /** In milliseconds. */
  timecreated: number;
  pending: boolean;
}

/** A message that was just sent, or stored (`id` or `msgid` -1). */
export interface AddonMessagesSentMessage {
  id?: number;
  msgid?: number;
  useridfrom: number;
  text: string;
  /** In seconds when the site has it, in milliseconds when it waits on the device. */
  timecreated: number;
  conversationid?: number;
  candeletemessagesforallusers?: boolean;
  errormessage?: string;
}

export interface AddonMessagesSendResult {
  /** Whether the site has it. Otherwise it is sent later. */
  sent: boolean;
  message: AddonMessagesSentMessage;
}

export interface AddonMessagesConversationMessagesOptions {
  siteId?: string;
  userId?: number;
  limitFrom?: number;
  /** How many messages. */
  limitTo?: number;
  /** In seconds. */
  timeFrom?: number;
  newestFirst?: boolean;
  /** Whether a stored answer of any age will do. */
  forceCache?: boolean;
  /** Whether only the site may answer. */
  ignoreCache?: boolean;
  /** Whether to leave the site alone. */
  onlyCache?: boolean;
  /** Whether the texts must be as they were written. Only the site has them. */
  asWritten?: boolean;
  /** Whether to leave out what waits on the device. */
  excludePending?: boolean;
}

export interface AddonMessagesConversationMessagesResult {
  /** Of the conversation. */
  id: number;
  members: AddonMessagesConversationMember[];
  messages: (AddonMessagesConversationMessage | AddonMessagesOfflineConversationMessage)[];
  canLoadMore: boolean;
}

/** People whom the user knows, on a site without conversations. */
export type AddonMessagesContacts = Record<'online' | 'offline' | 'strangers', AddonMessagesContact[]> &
  Record<string, AddonMessagesContact[]>;

export interface AddonMessagesContact extends Pick<
  CoreUserProfile,
  'id' | 'fullname' | 'profileimageurl' | 'profileimageurlsmall'
> {
  showonlinestatus?: boolean;
  unread?: number;
}

/** Numbers of conversations by kind. */
export interface AddonMessagesConversationCounts {
  favourites: number;
  individual: number;
  group: number;
  self: number;
}

export interface AddonMessagesUnreadCounts extends AddonMessagesConversationCounts {
  /** Whether there are more than that. */
  orMore?: boolean;
}

export interface AddonMessagesMemberInfoChange {
  userId: number;
  userBlocked?: boolean;
  userUnblocked?: boolean;
  contactRequestCreated?: boolean;
  contactRequestConfirmed?: boolean;
  contactRequestDeclined?: boolean;
  contactRemoved?: boolean;
}

export interface AddonMessagesNewMessage {
  conversationId?: number;
  userId?: number;
  /** Absent when the conversation is empty. */
  message?: string;
  /** In milliseconds. */
  timecreated: number;
  userFrom?: Pick<AddonMessagesConversationMember, 'id' | 'fullname'>;
  isfavourite: boolean;
  type?: AddonMessagesConversationType;
}

export interface AddonMessagesSyncResult {
  warnings: string[];
  userId?: number;
  conversationId?: number;
}

/** Somebody whom a search has found. */
export interface AddonMessagesFoundUser extends AddonMessagesConversationMember {
  lastmessage?: string;
  /** In seconds. */
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
}

/** A message that a search has found, with the other person. */
export interface AddonMessagesFoundMessage {
  userid: number;
  fullname: string;
  profileimageurl: string;
  profileimageurlsmall?: string;
  isonline?: boolean | null;
  showonlinestatus?: boolean;
  isblocked?: boolean;
  messageid?: number;
  conversationid?: number | null;
  lastmessage: string;
  /** In seconds. */
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
}

/** A way in which the site tells of new messages. */
export interface AddonMessagesNotificationProcessor {
  name: string;
  displayname: string;
  /** Whether the user can't change it. */
  locked: boolean;
  lockedmessage?: string;
  /** Since 4.0. */
  enabled?: boolean;
  /** Until 4.0. */
  loggedin?: AddonMessagesProcessorState;
  loggedoff?: AddonMessagesProcessorState;
}

export interface AddonMessagesProcessorState {
  name: string;
  displayname?: string;
  checked: boolean;
}

export interface AddonMessagesNotificationPreference {
  displayname: string;
  preferencekey: string;
  processors: AddonMessagesNotificationProcessor[];
}

export interface AddonMessagesPreferences {
  userid?: number;
  /** One of `AddonMessagesPrivacy`; 0 or 1 before 3.6. */
  blocknoncontacts: number;
  /** Whether the user gets no notifications at all. */
  disableall: boolean | number;
  components: { displayname: string; notifications: AddonMessagesNotificationPreference[] }[];
}
