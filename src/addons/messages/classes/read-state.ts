import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MESSAGES_NEW_MESSAGE, ADDON_MESSAGES_READ_CHANGED } from '../constants';
import { AddonMessages } from '../services/messages';
import type { AddonMessagesNewMessage } from '../types';
import type { AddonMessagesListedMessage, AddonMessagesMessageList } from './message-list';
import type { AddonMessagesOpenConversation } from './open-conversation';

/** Which messages of an open conversation are new to the user; tells the site and the lists of conversations. */
export class AddonMessagesReadState {
  /** Id of the first message that was unread when the user came: 0 before it is known, -1 when there is none. */
  unreadMessageFrom = 0;
  /** The newest message as it was last announced; null for none. */
  private lastMessage?: { text: string; timecreated: number } | null;

  constructor(
    private readonly open: AddonMessagesOpenConversation,
    private readonly list: AddonMessagesMessageList,
    private readonly siteId: string,
  ) {}

  /**
   * To be called when messages have come or gone.
   *
   * @param added How many have come from others.
   */
  messagesChanged(currentUserId: number, added = 0): void {
    const isNewFromOther = this.open.groupMessagingEnabled && added > 0 && this.lastMessage !== undefined;
    this.notifyNewMessage();
    void this.markMessagesAsRead(currentUserId, isNewFromOther);
  }

  /** Tells the lists of the newest message, if it is another one than before. */
  notifyNewMessage(): void {
    const last = this.list.messages.at(-1);
    const { conversationId, userId, conversation } = this.open;
    if (this.isAnnounced(last)) return;

    this.lastMessage = last ? { text: last.text || '', timecreated: last.timecreated } : null;
    CoreEvents.trigger(
      ADDON_MESSAGES_NEW_MESSAGE,
      {
        conversationId,
        userId,
        message: this.lastMessage?.text,
        timecreated: this.lastMessage?.timecreated ?? 0,
        userFrom: last && this.getSender(last),
        isfavourite: !!conversation?.isfavourite,
        type: conversation?.type,
      },
      this.siteId,
    );
  }

  hideUnreadLabel(): void {
    if (this.unreadMessageFrom > 0) this.unreadMessageFrom = -1;
  }

  /** The author of a message. The user is missing among the members until the site has sent a message of theirs. */
  private getSender({ useridfrom = 0 }: AddonMessagesListedMessage): AddonMessagesNewMessage['userFrom'] {
    return (
      this.open.members[useridfrom] ??
      (useridfrom === CoreSites.getCurrentSiteUserId() ? { id: useridfrom, fullname: '' } : undefined)
    );
  }

  private isAnnounced(last?: AddonMessagesListedMessage): boolean {
    if (!last) return this.lastMessage === null;
    return (
      !!this.lastMessage &&
      this.lastMessage.text === (last.text || '') &&
      this.lastMessage.timecreated === last.timecreated
    );
  }

  /** @param force Whether there is something new for sure. */
  private async markMessagesAsRead(currentUserId: number, force: boolean): Promise<void> {
    const { groupMessagingEnabled, conversation, conversationId = 0, userId = 0 } = this.open;
    const { messages } = this.list;
    const hasUnread = groupMessagingEnabled
      ? (conversation?.unreadcount ?? 0) > 0 && conversationId > 0
      : messages.some(({ useridfrom, read }) => useridfrom !== currentUserId && read === false);
    if (!force && !hasUnread) return;

    this.setUnreadLabelPosition(currentUserId);
    try {
      if (groupMessagingEnabled) {
        await AddonMessages.markAllConversationMessagesRead(conversationId);
        // otherwise, each check for new messages would mark them as read again
        if (conversation) conversation.unreadcount = 0;
      } else {
        await AddonMessages.markAllMessagesRead(userId);
        for (const message of messages) if (message.read === false) message.read = true;
      }
    } catch {
      // keeps the conversation unread, so that the next check for new messages tries again
      if (conversation) conversation.unreadcount ||= 1;
      return;
    }
    CoreEvents.trigger(
      ADDON_MESSAGES_READ_CHANGED,
      { conversationId: conversationId || undefined, userId },
      this.siteId,
    );
    // The lists of conversations can't do this: when the user has come from a profile, there is none.
    if (!groupMessagingEnabled) void CoreUtils.ignoreErrors(AddonMessages.invalidateDiscussionsCache(this.siteId));
    void CoreUtils.ignoreErrors(AddonMessages.refreshUnreadConversationCounts(this.siteId));
  }

  /** Decided once, when the conversation opens. */
  private setUnreadLabelPosition(currentUserId: number): void {
    if (this.unreadMessageFrom !== 0) return;
    const { groupMessagingEnabled, conversation } = this.open;
    const received = this.list.messages.filter(
      ({ useridfrom, id, pending }) => useridfrom !== currentUserId && id && !pending,
    );
    const first = groupMessagingEnabled
      ? received.at(-(conversation?.unreadcount || Infinity))
      : received.find(({ read }, index) => !read && received[index - 1]?.read);
    this.unreadMessageFrom = first?.id ?? -1;
  }
}
