import { CoreError } from '@/core/classes/errors/error';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { ADDON_MESSAGES_LIMIT, AddonMessagesConversationType } from '../constants';
import { AddonMessages } from '../services/messages';
import { AddonMessagesOffline } from '../services/messages-offline';
import type {
  AddonMessagesConversation,
  AddonMessagesConversationMember,
  AddonMessagesOfflineUserMessage,
} from '../types';
import type { AddonMessagesListedMessage } from './message-list';

/** How many of each kind are loaded already, on a site without conversations. */
type LegacyOffsets = [receivedUnread: number, receivedRead: number, sentUnread: number, sentRead: number];

/** A member as far as an older site tells: anybody can write to anybody there. */
const LEGACY_MEMBER = {
  profileurl: '',
  isonline: false,
  showonlinestatus: false,
  isdeleted: false,
  canmessageevenifblocked: true,
  canmessage: true,
  requirescontact: false,
};

/**
 * The conversation on the screen: who is in it, and how its messages are read. On older sites, the messages with one
 * person.
 */
export class AddonMessagesOpenConversation {
  readonly groupMessagingEnabled = AddonMessages.isGroupMessagingEnabled();
  conversation?: AddonMessagesConversation;
  title?: string;
  image?: string;
  isGroup = false;
  isSelf = false;
  /** The other person. None in groups. */
  otherMember?: AddonMessagesConversationMember;
  /** Those who have written, by their ids. */
  readonly members: Record<number, Pick<AddonMessagesConversationMember, 'id' | 'fullname'> | undefined> = {};
  /** How many pages are read each time. */
  pagesLoaded = 1;
  canLoadMore = false;

  private readonly currentUserId = CoreSites.getCurrentSiteUserId();

  constructor(
    public conversationId?: number,
    public userId?: number,
  ) {}

  /**
   * Reads the conversation, which may not exist yet.
   *
   * @returns Whether it was found, and what waits for the person on the device if not.
   */
  async getConversation(
    conversationId = this.conversationId,
    userId = this.userId,
  ): Promise<{ found: boolean; waiting: AddonMessagesOfflineUserMessage[] }> {
    let conversation: AddonMessagesConversation | undefined;
    if (!conversationId && userId) {
      try {
        conversation = await this.getConversationWith(userId);
      } catch (error) {
        this.isSelf = userId === this.currentUserId;
        const waiting = await AddonMessagesOffline.getMessages(userId);
        if (!waiting.length && getErrorCode(error) !== 'errorconversationdoesnotexist') throw error;
        return { found: false, waiting };
      }
    }

    const id = conversationId || conversation?.id;
    if (!id) return { found: false, waiting: [] };
    try {
      await AddonMessages.invalidateConversation(id);
      conversation = await AddonMessages.getConversation(id, undefined, true);
    } catch (error) {
      if (!conversation) throw error;
    }
    this.take(conversation);
    return { found: true, waiting: [] };
  }

  /** Takes the conversation as the device has it, unless the site has answered by then, and answers its messages. */
  async getStored(): Promise<AddonMessagesListedMessage[] | undefined> {
    if (!this.groupMessagingEnabled) return undefined;
    const conversation = this.conversation ?? (await this.getStoredConversation());
    const { id, type, userid } = conversation;
    const [{ messages, members }, other] = await Promise.all([
      AddonMessages.getConversationMessages(id, { onlyCache: true }),
      // the last answer to come, so it is missing when the user has left soon
      type !== AddonMessagesConversationType.GROUP && userid
        ? CoreUtils.ignoreErrors(AddonMessages.getMemberInfo(userid, undefined, undefined, true))
        : undefined,
    ]);
    if (!this.conversation) this.take(conversation);
    this.otherMember ??= other;
    for (const member of members) this.members[member.id] = member;
    return messages;
  }

  /** Reads anew what the other person and the user are to each other. */
  async getOtherMember(): Promise<void> {
    const { userId } = this;
    if (!userId) {
      this.otherMember = undefined;
      return;
    }
    if (!this.groupMessagingEnabled) return this.getLegacyMember(userId);

    await AddonMessages.invalidateMemberInfo(userId);
    this.otherMember = await AddonMessages.getMemberInfo(userId);
    if (!this.conversation) {
      this.title = this.otherMember.fullname;
      this.image = this.otherMember.profileimageurl;
    }
  }

  /** On an older site, the name is shown before the site has answered. */
  async showStoredProfile(): Promise<void> {
    if (this.groupMessagingEnabled || !this.userId) return;
    const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(this.userId, undefined, true));
    if (!user) return;
    this.title ||= user.fullname;
    this.image = user.profileimageurl;
    this.members[user.id] = user;
  }

  /** All loaded pages, as the site has them now. */
  async getMessages(): Promise<AddonMessagesListedMessage[]> {
    const { groupMessagingEnabled, conversationId, userId } = this;
    if (groupMessagingEnabled ? !conversationId : !conversationId && !userId)
      throw new CoreError('No enough data provided to fetch messages');

    if (!groupMessagingEnabled) {
      await AddonMessages.invalidateDiscussionCache(userId!);
      return this.getDiscussionMessages(this.pagesLoaded);
    }
    await AddonMessages.invalidateConversationMessages(conversationId!);
    // asked for in parallel, so that all pages leave in one request
    const pages = await Promise.all(
      Array.from({ length: this.pagesLoaded }, (_, page) => this.getConversationMessages(page * ADDON_MESSAGES_LIMIT)),
    );
    this.canLoadMore = !!pages.at(-1)?.canLoadMore;
    return pages.flatMap(({ messages }) => messages);
  }

  /**
   * Messages that wait for the other person, and not for the conversation: it was not known when they were written, as
   * without a connection. On older sites, they are already among the other messages.
   */
  async getMessagesToPerson(): Promise<AddonMessagesOfflineUserMessage[]> {
    return this.groupMessagingEnabled && this.userId ? AddonMessagesOffline.getMessages(this.userId) : [];
  }

  private getConversationWith(userId: number): Promise<AddonMessagesConversation> {
    return userId === this.currentUserId && AddonMessages.isSelfConversationEnabled()
      ? AddonMessages.getSelfConversation()
      : AddonMessages.getConversationBetweenUsers(userId, undefined, true);
  }

  private getStoredConversation(): Promise<AddonMessagesConversation> {
    const { conversationId, userId = 0 } = this;
    return conversationId
      ? AddonMessages.getConversation(conversationId, undefined, true, 0, 1, 0, 2, true, undefined, undefined, true)
      : AddonMessages.getConversationBetweenUsers(
          userId,
          undefined,
          true,
          0,
          1,
          0,
          2,
          true,
          undefined,
          undefined,
          true,
        );
  }

  private take(conversation: AddonMessagesConversation): void {
    const { id, name, imageurl, type, userid } = conversation;
    this.conversation = conversation;
    this.conversationId = id;
    this.title = name;
    this.image = imageurl ?? undefined;
    this.isGroup = type === AddonMessagesConversationType.GROUP;
    this.isSelf = type === AddonMessagesConversationType.SELF;
    this.userId = this.isGroup ? undefined : userid;
  }

  private async getConversationMessages(
    limitFrom: number,
  ): Promise<{ messages: AddonMessagesListedMessage[]; canLoadMore: boolean }> {
    const result = await AddonMessages.getConversationMessages(this.conversationId!, {
      limitFrom,
      excludePending: limitFrom > 0,
    });
    for (const member of result.members) this.members[member.id] = member;
    return result;
  }

  /** Where the next page begins depends on what the page before has held. */
  private async getDiscussionMessages(
    pages: number,
    offsets: LegacyOffsets = [0, 0, 0, 0],
  ): Promise<AddonMessagesListedMessage[]> {
    const { userId = 0 } = this;
    const { messages, canLoadMore } = await AddonMessages.getDiscussion(
      userId,
      offsets.some((offset) => offset > 0),
      ...offsets,
    );
    this.canLoadMore = canLoadMore;
    if (pages <= 1 || !canLoadMore) return messages;

    const next: LegacyOffsets = [...offsets];
    for (const message of messages as AddonMessagesListedMessage[]) {
      if (message.pending || message.read === undefined) continue;
      next[(message.useridfrom === userId ? 0 : 2) + (message.read ? 1 : 0)]++;
    }
    return [...messages, ...(await this.getDiscussionMessages(pages - 1, next))];
  }

  private async getLegacyMember(userId: number): Promise<void> {
    const [{ id, fullname, profileimageurl = '', profileimageurlsmall = '' }, isblocked, iscontact] = await Promise.all(
      [CoreUser.getProfile(userId), AddonMessages.isBlocked(userId), AddonMessages.isContact(userId)],
    );
    this.otherMember = { ...LEGACY_MEMBER, id, fullname, profileimageurl, profileimageurlsmall, isblocked, iscontact };
  }
}
