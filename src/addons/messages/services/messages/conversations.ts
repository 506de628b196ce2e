/*
 * Reads conversations and their messages, and shapes them for lists and pages. Each read settles
 * on a site and a user, then uses a key from the parent class, so the invalidating methods there
 * reach the same entry. Conversations pass through formatConversation, which adds the last message
 * and the other person. Pages of messages get their times in milliseconds and are joined by what
 * waits in the offline store. The sorting methods are separate steps, which the reads do not call.
 */
import { CoreSites } from '@/core/services/sites';
import { ADDON_MESSAGES_LIMIT, AddonMessagesConversationType } from '../../constants';
import type {
  AddonMessagesConversation,
  AddonMessagesConversationMember,
  AddonMessagesConversationMessage,
  AddonMessagesConversationMessagesOptions,
  AddonMessagesConversationMessagesResult,
} from '../../types';
import { AddonMessagesOffline } from '../messages-offline';
import { AddonMessagesCache } from './cache';
import { AS_WRITTEN, cacheUse, FROM_SITE_ONCE, ONLY_CACHE, oneMore, pageOf } from './presets';

/**
 * All fields are optional so that messages without an id fit as well. What is missing counts as 0
 * or false in sortMessages.
 */
interface Sortable {
  id?: number;
  timecreated?: number;
  pending?: boolean;
}

/** Reads conversations and their messages. */
export class AddonMessagesConversations extends AddonMessagesCache {
  /**
   * @param type Conversations of this type only.
   * @param favourites Only favourites, or none of them.
   */
  async getConversations(
    type?: AddonMessagesConversationType,
    favourites?: boolean,
    limitFrom = 0,
    siteId?: string,
    userId?: number,
    forceCache?: boolean,
    ignoreCache?: boolean,
    onlyCache?: boolean,
  ): Promise<{ conversations: AddonMessagesConversation[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    // A filter is left out when undefined, since leaving it out and sending false differ:
    // favourites false asks for those that are not favourites, no value asks for both.
    const params = {
      userid: me,
      limitfrom: limitFrom,
      limitnum: oneMore(ADDON_MESSAGES_LIMIT),
      ...(type !== undefined && { type }),
      ...(favourites !== undefined && { favourites: !!favourites }),
    };
    // The order of the spreads matters: what ONLY_CACHE sets wins over the choice made by
    // forceCache and ignoreCache.
    const preSets = {
      cacheKey: this.getCacheKeyForConversations(me, type, favourites),
      ...cacheUse(forceCache, ignoreCache),
      ...(onlyCache && ONLY_CACHE),
    };
    const read = (more = {}): Promise<{ conversations: AddonMessagesConversation[] }> =>
      site.read('core_message_get_conversations', { ...params, ...more }, preSets);

    // With `mergeself`, what users write to themselves is listed among the individual conversations.
    const mergesSelf = site.isVersionGreaterEqualThan('3.7') && type !== AddonMessagesConversationType.GROUP;
    // Any failure of the first try leads to a second without the parameter, for sites that refuse
    // it. If that fails too, as it may without a connection, the caller sees the second error.
    // Groups are read once, as what users write to themselves does not belong there.
    const { conversations } = mergesSelf ? await read({ mergeself: true }).catch(() => read()) : await read();

    const { items, canLoadMore } = pageOf(conversations, ADDON_MESSAGES_LIMIT);
    // Formatting uses the user the list was read for, who may differ from the site's own, so that
    // "sent by the user" refers to the right person.
    return { conversations: items.map((conversation) => this.formatConversation(conversation, me)), canLoadMore };
  }

  /**
   * The defaults ask for what a row in a list needs: the newest message and two members, enough to
   * find the other person.
   */
  async getConversation(
    conversationId: number,
    includeContactRequests = false,
    includePrivacyInfo = false,
    messageOffset = 0,
    messageLimit = 1,
    memberOffset = 0,
    memberLimit = 2,
    newestMessagesFirst = true,
    siteId?: string,
    userId?: number,
    onlyCache?: boolean,
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    // The key holds neither offsets nor limits, so invalidateConversation needs just the ids,
    // however much was asked for.
    const conversation = await site.read<AddonMessagesConversation>(
      'core_message_get_conversation',
      {
        userid: me,
        conversationid: conversationId,
        includecontactrequests: includeContactRequests,
        includeprivacyinfo: includePrivacyInfo,
        messageoffset: messageOffset,
        messagelimit: messageLimit,
        memberoffset: memberOffset,
        memberlimit: memberLimit,
        newestmessagesfirst: newestMessagesFirst,
      },
      {
        cacheKey: this.getCacheKeyForConversation(me, conversationId),
        membersExpected: { id: 'number' },
        ...(onlyCache && ONLY_CACHE),
      },
    );
    return this.formatConversation(conversation, me);
  }

  /** Rejects with the code "errorconversationdoesnotexist" when nobody has written yet. */
  async getConversationBetweenUsers(
    otherUserId: number,
    includeContactRequests = false,
    includePrivacyInfo = false,
    messageOffset = 0,
    messageLimit = 1,
    memberOffset = 0,
    memberLimit = 2,
    newestMessagesFirst = true,
    siteId?: string,
    userId?: number,
    preferCache?: boolean,
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    // The key is built from the two people. Making the conversation old by its id does not touch
    // this entry; that takes invalidateConversationBetweenUsers.
    const conversation = await site.read<AddonMessagesConversation>(
      'core_message_get_conversation_between_users',
      {
        userid: me,
        otheruserid: otherUserId,
        includecontactrequests: !!includeContactRequests,
        includeprivacyinfo: !!includePrivacyInfo,
        messageoffset: messageOffset,
        messagelimit: messageLimit,
        memberoffset: memberOffset,
        memberlimit: memberLimit,
        newestmessagesfirst: !!newestMessagesFirst,
      },
      {
        cacheKey: this.getCacheKeyForConversationBetweenUsers(me, otherUserId),
        membersExpected: { id: 'number' },
        ...cacheUse(preferCache),
      },
    );
    return this.formatConversation(conversation, me);
  }

  /** What the user writes to themselves. */
  async getSelfConversation(
    messageOffset = 0,
    messageLimit = 1,
    newestMessagesFirst = true,
    siteId?: string,
    userId?: number,
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    const conversation = await site.read<AddonMessagesConversation>(
      'core_message_get_self_conversation',
      {
        userid: me,
        messageoffset: messageOffset,
        messagelimit: messageLimit,
        newestmessagesfirst: newestMessagesFirst,
      },
      { cacheKey: this.getCacheKeyForSelfConversation(me) },
    );
    return this.formatConversation(conversation, me);
  }

  /** A page of messages, and behind them what waits on the device. */
  async getConversationMessages(
    conversationId: number,
    options: AddonMessagesConversationMessagesOptions = {},
  ): Promise<AddonMessagesConversationMessagesResult> {
    // Despite its name limitTo is a number of messages, not a position: limitFrom 50 with limitTo
    // 50 asks for the second fifty.
    const {
      limitFrom = 0,
      limitTo = ADDON_MESSAGES_LIMIT,
      timeFrom = 0,
      newestFirst = true,
      forceCache,
      ignoreCache,
      onlyCache,
      asWritten,
    } = options;
    const site = await CoreSites.getSite(options.siteId);
    const me = options.userId || site.getUserId();
    const result = await site.read<{
      id: number;
      members: AddonMessagesConversationMember[];
      messages: AddonMessagesConversationMessage[];
    }>(
      'core_message_get_conversation_messages',
      {
        currentuserid: me,
        convid: conversationId,
        limitfrom: limitFrom,
        limitnum: oneMore(limitTo, limitTo),
        newest: newestFirst,
        timefrom: timeFrom,
      },
      {
        cacheKey: this.getCacheKeyForConversationMessages(me, conversationId),
        membersExpected: { id: 'number' },
        // only the newest page is of use without a connection
        ...(limitFrom > 0 ? FROM_SITE_ONCE : cacheUse(forceCache, ignoreCache)),
        ...(onlyCache && ONLY_CACHE),
        ...(asWritten && AS_WRITTEN),
      },
    );

    const { items, canLoadMore } = pageOf(result.messages, limitTo);
    // Each message is copied, so the answer that was read keeps its seconds and cannot be
    // converted twice. A time of 1500 becomes 1500000.
    const messages = items.map((message) => ({ ...message, timecreated: toMilliseconds(message.timecreated) }));
    // Waiting messages are added whatever the offset is. A caller that loads further pages sets
    // excludePending, or gets them again with each page.
    const pending = options.excludePending
      ? []
      : await AddonMessagesOffline.getConversationMessages(conversationId, me, site.getId());
    // canLoadMore speaks of the site's messages alone; the waiting ones do not count towards the
    // limit.
    return { ...result, members: result.members ?? [], messages: [...messages, ...pending], canLoadMore };
  }

  /** Adds what lists show: the last message, and the other person. */
  formatConversation(conversation: AddonMessagesConversation, userId: number): AddonMessagesConversation {
    // some sites send null instead of an empty list
    conversation.members ??= [];
    conversation.messages ??= [];
    // Undefined for a conversation without messages, which then gets none of the three fields
    // below.
    const last = conversation.messages.at(-1);
    const { type } = conversation;
    if (last) {
      // This changes the conversation passed in, and the same object is returned. The date is
      // taken over as the message has it, without the conversion that getConversationMessages
      // makes.
      Object.assign(conversation, {
        lastmessage: last.text,
        lastmessagedate: last.timecreated,
        sentfromcurrentuser: last.useridfrom === userId,
      });
    }
    // A group has no single other person, so it keeps its own name and picture.
    if (type === AddonMessagesConversationType.GROUP) return conversation;

    const isSelf = type === AddonMessagesConversationType.SELF;
    // Picks the user in a conversation with themselves and somebody else otherwise. For user 5
    // with members 5 and 9, isSelf false skips 5 (true === false) and takes 9 (false === false);
    // isSelf true takes 5.
    const otherUser = conversation.members.find(({ id }) => (id === userId) === isSelf);
    // The members may be empty, for instance after null from the site. The conversation then goes
    // back without a name from a person.
    if (!otherUser) return conversation;
    const { id: userid, fullname, profileimageurl, showonlinestatus, isonline, isblocked } = otherUser;
    // A name or picture of the conversation itself comes first, and an empty string counts as
    // none. The online and blocked states are taken from the member in any case.
    return Object.assign(conversation, {
      name: conversation.name || fullname,
      imageurl: conversation.imageurl || profileimageurl,
      otherUser,
      userid,
      showonlinestatus,
      isonline,
      isblocked,
    });
  }

  /** The newest first. */
  sortConversations(conversations: AddonMessagesConversation[]): AddonMessagesConversation[] {
    // Sorts the given array itself. Conversations without messages count as date 0 and end up
    // last, and equal dates put the higher id first.
    return conversations.sort((a, b) => Number(b.lastmessagedate ?? 0) - Number(a.lastmessagedate ?? 0) || b.id - a.id);
  }

  /** The oldest first, and what waits on the device at the end. */
  sortMessages<T extends Sortable>(messages: T[]): T[] {
    // Also sorts in place. Waiting comes before time in the comparison: a waiting message from 100
    // against a sent one from 200 gives 1 - 0 = 1 and goes behind it. Time, then id, decide within
    // each group.
    return messages.sort(
      (a, b) =>
        Number(!!a.pending) - Number(!!b.pending) ||
        (a.timecreated ?? 0) - (b.timecreated ?? 0) ||
        (a.id ?? 0) - (b.id ?? 0),
    );
  }
}

/** Sites count seconds. */
export const toMilliseconds = (seconds?: number | null): number => (seconds ?? 0) * 1000;
