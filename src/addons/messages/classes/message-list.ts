import { SecurityContext } from '@angular/core';
import { Md5 } from 'ts-md5';
import type { CoreMessageData } from '@/core/components/message/types';
import { DomSanitizer } from '@/core/singletons';
import { AddonMessages } from '../services/messages';

/**
 * A message of any kind on the screen: of a site with or without conversations, waiting on the device, or being sent.
 */
export interface AddonMessagesListedMessage extends CoreMessageData {
  /** -1 while it is being sent; nothing while it waits on the device. */
  id?: number;
  useridfrom?: number;
  text: string;
  /** In milliseconds. */
  timecreated: number;
  sending?: boolean;
  // Only on sites without conversations:
  useridto?: number;
  read?: boolean;
  usertofullname?: string;
  userfromfullname?: string;
  // Only while it waits on the device:
  conversationid?: number;
  touserid?: number;
  smallmessage?: string;

  // What the list adds:
  /** Identifies the message. Each copy that the site sends of it has the same one. */
  hash?: string;
  /** Whether it is the first of its day. */
  showDate?: boolean;
  /** The text for the bubble. */
  shownText?: string;
}

/** What the list has to know of the conversation. */
interface Conversation {
  isGroup: boolean;
  members: Record<number, unknown>;
}

/**
 * The messages of an open conversation, the oldest first. What is listed stays as it is when the site sends it again,
 * so that only what is new, or gone, changes on the screen.
 */
export class AddonMessagesMessageList {
  readonly messages: AddonMessagesListedMessage[] = [];
  /** Grows with each change of the list, so that the component that draws it knows when to look at it again. */
  version = 0;
  /** Whether each message was among those that are being merged. */
  private readonly keepMessageMap = new Map<string, boolean>();

  constructor(
    private readonly conversation: Conversation,
    private readonly currentUserId: number,
  ) {}

  /**
   * Answers whether it is new, and from somebody else.
   *
   * @param keep Whether it stays when the next messages are merged without it.
   */
  addMessage(message: AddonMessagesListedMessage, keep = true): boolean {
    const hash = (message.hash = getHash(message));
    const isNew = !this.keepMessageMap.has(hash);
    this.keepMessageMap.set(hash, keep);
    if (!isNew) return false;

    message.shownText = toShownText(message);
    this.messages.push(message);
    this.version++;
    return message.useridfrom !== this.currentUserId;
  }

  removeMessage(hash = ''): void {
    this.keepMessageMap.delete(hash);
    const index = this.messages.findIndex((message) => message.hash === hash);
    if (index >= 0) this.messages.splice(index, 1);
    this.version++;
  }

  /** A message that was on its way has arrived, or is stored: it goes on in the same bubble. */
  update(message: AddonMessagesListedMessage, changes: Partial<AddonMessagesListedMessage>): void {
    this.keepMessageMap.delete(message.hash ?? '');
    Object.assign(message, changes);
    message.hash = getHash(message);
    message.shownText = toShownText(message);
    this.keepMessageMap.set(message.hash, false);
    this.version++;
  }

  /**
   * Makes these the messages of the list. Answers how many messages of others are new since the last call: they may
   * have written while the user was writing. Older pages don't count.
   *
   * @param hasOlder Whether the conversation has older messages, which are not among these. Those of them that are
   * listed stay.
   */
  merge(messages: AddonMessagesListedMessage[], hasOlder = false): number {
    const oldest = Math.min(...this.messages.filter(({ pending }) => !pending).map(({ timecreated }) => timecreated));
    const isOlder = ({ timecreated }: AddonMessagesListedMessage): boolean =>
      Number.isFinite(oldest) && timecreated <= oldest;
    const added = messages.filter((message) => this.addMessage(message) && !isOlder(message)).length;

    const first = hasOlder
      ? Math.min(...messages.filter(({ pending }) => !pending).map(({ timecreated }) => timecreated))
      : 0;
    const remaining = this.messages.filter(
      ({ hash = '', timecreated, pending }) => this.keepMessageMap.get(hash) || (!pending && timecreated < first),
    );
    if (remaining.length < this.messages.length) this.messages.splice(0, this.messages.length, ...remaining);
    this.keepMessageMap.clear();
    for (const { hash = '' } of remaining) this.keepMessageMap.set(hash, false);

    AddonMessages.sortMessages(this.messages);
    this.describe();
    return added;
  }

  clear(): void {
    this.messages.length = 0;
    this.keepMessageMap.clear();
    this.version++;
  }

  /** Finds out what each bubble shows, which depends on those around it. */
  describe(): void {
    const { messages, conversation, currentUserId } = this;
    const days = messages.map(({ timecreated }) => new Date(timecreated).toDateString());
    messages.forEach((message, index) => {
      const previous = messages[index - 1];
      const next = messages[index + 1];
      const { useridfrom } = message;
      const showDate = days[index] !== days[index - 1];
      const showUserData =
        conversation.isGroup &&
        useridfrom !== currentUserId &&
        !!conversation.members[useridfrom ?? 0] &&
        (showDate || previous.useridfrom !== useridfrom);
      const showTail = next?.useridfrom !== useridfrom || days[index + 1] !== days[index];
      if (message.showDate === showDate && message.showUserData === showUserData && message.showTail === showTail)
        return;
      Object.assign(message, { showDate, showUserData, showTail });
      this.version++;
    });
  }
}

function getHash({ id, text, timecreated, useridfrom }: AddonMessagesListedMessage): string {
  return `${Md5.hashStr(String(id || text || ''))}#${timecreated || 0}#${useridfrom || 0}`;
}

/**
 * Messages that wait on the device were not cleaned by a site yet, so the text for the screen is cleaned here. `text`
 * stays as it was typed: it will be sent, and is later compared with the messages on the site.
 */
function toShownText({ id, text }: AddonMessagesListedMessage): string {
  return id && id > 0 ? text : (DomSanitizer.sanitize(SecurityContext.HTML, text) ?? '');
}
