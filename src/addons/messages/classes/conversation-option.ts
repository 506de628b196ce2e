import { CoreUser } from '@/core/features/user/services/user';
import { CoreUtils } from '@/core/services/utils';
import { AddonMessagesConversationType } from '../constants';
import type {
  AddonMessagesConversation,
  AddonMessagesOfflineConversationMessage,
  AddonMessagesOfflineMessage,
  AddonMessagesOfflineUserMessage,
} from '../types';

export type AddonMessagesConversationOptionName = 'favourites' | 'group' | 'individual';

/** The section in which a conversation is listed. */
export function getConversationOption({
  isfavourite,
  type,
}: {
  isfavourite?: boolean | number;
  type?: AddonMessagesConversationType;
}): AddonMessagesConversationOptionName {
  if (isfavourite) return 'favourites';
  return type === AddonMessagesConversationType.GROUP ? 'group' : 'individual';
}

/** A section of the list of conversations, which opens and closes. */
export class AddonMessagesConversationOption {
  /** Nothing until the site has told it. */
  count?: number;
  unread = 0;
  /** As they are shown. */
  conversations: AddonMessagesConversation[] = [];
  expanded = false;
  loading = false;
  canLoadMore = false;
  loadMoreError = false;
  /** How many of them the site has sent: the others only wait on the device. */
  private received = 0;

  /**
   * @param title Key of a text.
   * @param emptyText Key of the text that is shown when there are no conversations.
   * @param type The conversations that it holds; all when not given.
   */
  constructor(
    readonly name: AddonMessagesConversationOptionName,
    readonly title: string,
    readonly emptyText: string,
    readonly type?: AddonMessagesConversationType,
  ) {}

  get favourites(): boolean {
    return this.name === 'favourites';
  }

  /** Where the next page begins. */
  get offset(): number {
    return this.received;
  }

  /** Takes the first page, or adds the next one. */
  setPage(conversations: AddonMessagesConversation[], canLoadMore: boolean, isNext: boolean): void {
    this.conversations = isNext
      ? [...this.conversations, ...conversations.filter(({ id }) => !this.find(id))]
      : conversations;
    this.received = (isNext ? this.received : 0) + conversations.length;
    this.canLoadMore = canLoadMore;
    this.loadMoreError = false;
  }

  find(conversationId?: number, userId?: number): AddonMessagesConversation | undefined {
    if (conversationId) return this.conversations.find(({ id }) => id === conversationId);
    return userId ? this.conversations.find(({ userid }) => userid === userId) : undefined;
  }

  /** Shows what waits on the device: in the rows of its conversations, or in rows of its own. */
  async loadOfflineMessages(messages: AddonMessagesOfflineMessage[]): Promise<void> {
    const toNewPeople = new Map<number, AddonMessagesOfflineUserMessage>();
    for (const message of messages) {
      if (!('touserid' in message)) {
        this.loadConversationMessage(message);
      } else if (this.type === AddonMessagesConversationType.INDIVIDUAL) {
        const conversation = this.find(undefined, message.touserid);
        const newest = toNewPeople.get(message.touserid);
        if (!conversation) {
          if (!newest || newest.timecreated <= message.timecreated) toNewPeople.set(message.touserid, message);
        } else if (isNewer(message, conversation)) {
          addLastOfflineMessage(conversation, message);
        }
      }
    }

    const added = await Promise.all(Array.from(toNewPeople.values(), toConversation));
    // the list may have been read again meanwhile
    this.conversations.unshift(...added.filter(({ userid }) => !this.find(undefined, userid)));
  }

  private loadConversationMessage(message: AddonMessagesOfflineConversationMessage): void {
    const listed = this.find(message.conversationid);
    if (listed) {
      // A message that waits is newer than any message on the site, even if the clocks of site and device differ.
      if (listed.lastmessage === undefined || !listed.lastmessagepending || isNewer(message, listed))
        addLastOfflineMessage(listed, message);
      return;
    }

    const { isfavourite, name = '', ...stored } = message.conversation ?? {};
    const conversation: AddonMessagesConversation = {
      type: AddonMessagesConversationType.INDIVIDUAL,
      membercount: 0,
      ismuted: false,
      isread: false,
      members: [],
      messages: [],
      candeletemessagesforallusers: false,
      imageurl: '',
      ...stored,
      id: message.conversationid,
      isfavourite: !!isfavourite,
      userid: 0,
      name,
    };
    if (getConversationOption(conversation) !== this.name) return;
    addLastOfflineMessage(conversation, message);
    this.conversations.unshift(conversation);
  }
}

const isNewer = (
  { timecreated }: AddonMessagesOfflineMessage,
  { lastmessagedate = 0 }: AddonMessagesConversation,
): boolean => lastmessagedate <= timecreated / 1000;

function addLastOfflineMessage(
  conversation: AddonMessagesConversation,
  { text, timecreated }: AddonMessagesOfflineMessage,
): void {
  Object.assign(conversation, {
    lastmessage: text,
    lastmessagedate: timecreated / 1000,
    lastmessagepending: true,
    sentfromcurrentuser: true,
  } satisfies Partial<AddonMessagesConversation>);
}

/** Somebody to whom the user has written for the first time. */
async function toConversation(message: AddonMessagesOfflineUserMessage): Promise<AddonMessagesConversation> {
  const userid = message.touserid;
  const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(userid, undefined, true));
  const conversation: AddonMessagesConversation = {
    id: 0,
    type: AddonMessagesConversationType.INDIVIDUAL,
    membercount: 0,
    ismuted: false,
    isfavourite: false,
    isread: false,
    members: [],
    messages: [],
    candeletemessagesforallusers: false,
    userid,
    name: user?.fullname ?? String(userid),
    imageurl: user?.profileimageurl ?? '',
  };
  addLastOfflineMessage(conversation, message);
  return conversation;
}
