import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonMessagesSendResult, AddonMessagesSentMessage } from '../../types';
import { AddonMessagesOffline, type AddonMessagesConversationToStore } from '../messages-offline';
import { AddonMessagesConversations } from './conversations';

/** The site's number for text in HTML. */
const HTML_FORMAT = 1;
/** At once; and without a first message in the answer, nobody knows what became of it. */
const SENT = { skipQueue: true, membersExpected: ['0'] };

interface Target {
  /** Tells it from other conversations and people. */
  key: string;
  hasStored(): Promise<boolean>;
  sendOnline(): Promise<AddonMessagesSentMessage>;
  store(wasSent: boolean): Promise<AddonMessagesSentMessage>;
}

/** Sends messages: at once, or later when there is no connection. */
export class AddonMessagesSending extends AddonMessagesConversations {
  /** The last message that is under way to each conversation and person. */
  private readonly underWay = new Map<string, Promise<unknown>>();

  /** Rejects only when the site doesn't want the message. */
  async sendMessageToConversation(
    conversation: AddonMessagesConversationToStore, message: string, siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesSendResult> {
    const me = (await CoreSites.getSite(siteId)).getUserId();
    return this.send({
      key: `${siteId}:conversation:${conversation.id}`,
      hasStored: () => AddonMessagesOffline.hasConversationMessages(conversation.id, siteId),
      sendOnline: () => this.sendMessageToConversationOnline(conversation.id, message, siteId),
      store: async (wasSent) => {
        const { text, timecreated } = await AddonMessagesOffline.saveConversationMessage(conversation, message, siteId, wasSent);
        return { id: -1, useridfrom: me, text, timecreated };
      },
    });
  }

  async sendMessageToConversationOnline(conversationId: number, message: string, siteId?: string): Promise<AddonMessagesSentMessage> {
    const [sent] = await this.sendMessagesToConversationOnline(conversationId, [{ text: message, textformat: HTML_FORMAT }], siteId);
    await CoreUtils.ignoreErrors(this.invalidateConversationMessages(conversationId, siteId));
    return sent;
  }

  async sendMessagesToConversationOnline(
    conversationId: number, messages: { text: string; textformat?: number }[], siteId?: string,
  ): Promise<AddonMessagesSentMessage[]> {
    const site = await CoreSites.getSite(siteId);
    return site.write('core_message_send_messages_to_conversation', {
      conversationid: conversationId, messages: messages.map(({ text, textformat = HTML_FORMAT }) => ({ text, textformat })),
    }, SENT);
  }

  /** As `sendMessageToConversation`, to somebody with whom there is no conversation yet, or on a site without conversations. */
  async sendMessage(toUserId: number, message: string, siteId = CoreSites.getCurrentSiteId()): Promise<AddonMessagesSendResult> {
    return this.send({
      key: `${siteId}:user:${toUserId}`,
      hasStored: () => AddonMessagesOffline.hasMessages(toUserId, siteId),
      sendOnline: () => this.sendMessageOnline(toUserId, message, siteId),
      store: async (wasSent) => {
        const { smallmessage: text, timecreated, useridfrom } = await AddonMessagesOffline.saveMessage(toUserId, message, siteId, wasSent);
        return { msgid: -1, text, timecreated, conversationid: 0, useridfrom, candeletemessagesforallusers: true };
      },
    });
  }

  async sendMessageOnline(toUserId: number, message: string, siteId?: string): Promise<AddonMessagesSentMessage> {
    const [sent] = await this.sendMessagesOnline([{ touserid: toUserId, text: message, textformat: HTML_FORMAT }], siteId);
    if (sent.msgid === -1) throw new CoreWSError({ message: sent.errormessage, errorcode: 'sendmessageerror' });

    await CoreUtils.ignoreErrors(this.invalidateDiscussionCache(toUserId, siteId));
    return sent;
  }

  async sendMessagesOnline(
    messages: { touserid: number; text: string; textformat: number }[], siteId?: string,
  ): Promise<AddonMessagesSentMessage[]> {
    return (await CoreSites.getSite(siteId)).write('core_message_send_instant_messages', { messages }, SENT);
  }

  /** One message after the other, as a later one may be faster. */
  private async send(target: Target): Promise<AddonMessagesSendResult> {
    const { underWay } = this;
    const send = (): Promise<AddonMessagesSendResult> => this.sendOrStore(target);
    const sending = underWay.get(target.key)?.then(send, send) ?? send();
    underWay.set(target.key, sending);
    try {
      return await sending;
    } finally {
      if (underWay.get(target.key) === sending) underWay.delete(target.key);
    }
  }

  private async sendOrStore({ hasStored, sendOnline, store }: Target): Promise<AddonMessagesSendResult> {
    // those that wait go first; also when it can't be found out whether there are any
    if (!CoreNetwork.isOnline() || await hasStored().catch(() => true)) return { sent: false, message: await store(false) };
    try {
      return { sent: true, message: await sendOnline() };
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      return { sent: false, message: await store(true) };
    }
  }
}
