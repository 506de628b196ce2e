import { confirm } from '@/core/classes/arrived';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { updateStored } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonMessagesOfflineMessage, AddonMessagesSendResult, AddonMessagesSentMessage } from '../../types';
import { ADDON_MESSAGES_CONVERSATION_TABLE } from '../database';
import { AddonMessagesOffline, type AddonMessagesConversationToStore } from '../messages-offline';
import { AddonMessagesConversations } from './conversations';

/** The site's number for text in HTML. */
const HTML_FORMAT = 1;
/**
 * Messages don't wait in the queue of requests. An answer without a first message is an error, as it doesn't tell
 * whether the message has arrived.
 */
const SENT: CoreSiteWSPreSets = { skipQueue: true, membersExpected: { 0: 'object' } };

/** A message, and to whom it goes. */
interface Delivery {
  siteId: string;
  /** Tells the conversation or person from others. */
  target: string;
  /** Whether others wait for the same target. */
  hasStored(): Promise<boolean>;
  sendOnline(): Promise<AddonMessagesSentMessage>;
  /** Puts it on the device, as one that is being sent. */
  store(): Promise<AddonMessagesOfflineMessage>;
  /** What the page gets of it when it waits there. */
  describe(stored: AddonMessagesOfflineMessage): AddonMessagesSentMessage;
}

/** Sends messages: at once, or later when there is no connection. */
export class AddonMessagesSending extends AddonMessagesConversations {
  /** The last message that is under way to each conversation and person. */
  private readonly underWay = new Map<string, Promise<unknown>>();

  /** Rejects only when the site doesn't want the message. */
  async sendMessageToConversation(
    conversation: AddonMessagesConversationToStore,
    message: string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesSendResult> {
    const me = (await CoreSites.getSite(siteId)).getUserId();
    return this.send({
      siteId,
      target: `conversation:${conversation.id}`,
      hasStored: async () =>
        (await AddonMessagesOffline.hasConversationMessages(conversation.id, siteId)) ||
        (!!conversation.userid && AddonMessagesOffline.hasMessages(conversation.userid, siteId)),
      sendOnline: () => this.sendMessageToConversationOnline(conversation.id, message, siteId),
      store: async () => {
        const record = await AddonMessagesOffline.saveConversationMessage(conversation, message, siteId, true);
        return AddonMessagesOffline.parseConversationMessages([record], me)[0];
      },
      describe: ({ text, timecreated }) => ({ id: -1, useridfrom: me, text, timecreated }),
    });
  }

  async sendMessageToConversationOnline(
    conversationId: number,
    message: string,
    siteId?: string,
  ): Promise<AddonMessagesSentMessage> {
    const [sent] = await this.sendMessagesToConversationOnline(
      conversationId,
      [{ text: message, textformat: HTML_FORMAT }],
      siteId,
    );
    await confirm(ADDON_MESSAGES_CONVERSATION_TABLE, sent.id!, siteId);
    await this.addToStored(conversationId, sent, siteId);
    return sent;
  }

  async sendMessagesToConversationOnline(
    conversationId: number,
    messages: { text: string; textformat?: number }[],
    siteId?: string,
  ): Promise<AddonMessagesSentMessage[]> {
    const site = await CoreSites.getSite(siteId);
    return site.write(
      'core_message_send_messages_to_conversation',
      {
        conversationid: conversationId,
        messages: messages.map(({ text, textformat = HTML_FORMAT }) => ({ text, textformat })),
      },
      SENT,
    );
  }

  /**
   * As `sendMessageToConversation`, to somebody with whom there is no conversation yet, or on a site without
   * conversations.
   */
  async sendMessage(
    toUserId: number,
    message: string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesSendResult> {
    const me = (await CoreSites.getSite(siteId)).getUserId();
    return this.send({
      siteId,
      target: `user:${toUserId}`,
      hasStored: () => AddonMessagesOffline.hasMessages(toUserId, siteId),
      sendOnline: () => this.sendMessageOnline(toUserId, message, siteId),
      store: async () =>
        AddonMessagesOffline.parseMessages([
          await AddonMessagesOffline.saveMessage(toUserId, message, siteId, true),
        ])[0],
      describe: ({ text, timecreated }) => ({
        msgid: -1,
        text,
        timecreated,
        conversationid: 0,
        useridfrom: me,
        candeletemessagesforallusers: true,
      }),
    });
  }

  async sendMessageOnline(toUserId: number, message: string, siteId?: string): Promise<AddonMessagesSentMessage> {
    const [sent] = await this.sendMessagesOnline(
      [{ touserid: toUserId, text: message, textformat: HTML_FORMAT }],
      siteId,
    );
    if (sent.msgid === -1) throw new CoreWSError({ message: sent.errormessage, errorcode: 'sendmessageerror' });

    await confirm(ADDON_MESSAGES_CONVERSATION_TABLE, sent.msgid!, siteId);
    await CoreUtils.ignoreErrors(this.invalidateDiscussionCache(toUserId, siteId));
    if (sent.conversationid) await this.addToStored(sent.conversationid, sent, siteId);
    return sent;
  }

  async sendMessagesOnline(
    messages: { touserid: number; text: string; textformat: number }[],
    siteId?: string,
  ): Promise<AddonMessagesSentMessage[]> {
    return (await CoreSites.getSite(siteId)).write('core_message_send_instant_messages', { messages }, SENT);
  }

  /** Adds a message that the site has got to the stored ones of its conversation. Its time is in seconds. */
  async addToStored(
    conversationId: number,
    { msgid, id = msgid, useridfrom, text, timecreated }: AddonMessagesSentMessage,
    siteId?: string,
  ): Promise<void> {
    const me = (await CoreSites.getSite(siteId)).getUserId();
    await updateStored<{ messages: AddonMessagesSentMessage[] }>(
      this.getCacheKeyForConversationMessages(me, conversationId),
      (answer) => {
        const others = answer.messages.filter((other) => other.id !== id);
        answer.messages = [{ id, useridfrom, text, timecreated }, ...others]; // the newest first
      },
      siteId,
    );
  }

  /**
   * Sends one message after the other, as a later one could arrive first. All of them are stored on the device until
   * then, as the system may end the app at any time.
   */
  private async send(delivery: Delivery): Promise<AddonMessagesSendResult> {
    const { underWay } = this;
    const target = `${delivery.siteId}:${delivery.target}`;
    // if the message can't be stored because the device is full, it can still be sent
    const storing = CoreUtils.ignoreErrors(delivery.store());
    const send = async (): Promise<AddonMessagesSendResult> => this.sendOrKeep(delivery, await storing);
    const sending = underWay.get(target)?.then(send, send) ?? send();
    underWay.set(target, sending);
    try {
      return await sending;
    } finally {
      if (underWay.get(target) === sending) underWay.delete(target);
    }
  }

  private async sendOrKeep(delivery: Delivery, stored?: AddonMessagesOfflineMessage): Promise<AddonMessagesSendResult> {
    const { siteId } = delivery;
    const keep = async (wasSent = false): Promise<AddonMessagesSendResult> => {
      const kept = stored ?? (await delivery.store());
      // if this fails, `stopSending` has to follow all the same: otherwise the message would count as being sent for
      // ever
      if (wasSent) await CoreUtils.ignoreErrors(AddonMessagesOffline.markAsSent(kept, siteId));
      await AddonMessagesOffline.stopSending(kept, siteId);
      return { sent: false, message: delivery.describe(kept) };
    };
    // Messages that wait have to go first, so this one is stored behind them. If it can't be found out whether there
    // are any, this assumes so.
    if (!CoreNetwork.isOnline() || (await delivery.hasStored().catch(() => true))) return keep();

    const forget = async (): Promise<void> => {
      if (stored) await CoreUtils.ignoreErrors(AddonMessagesOffline.removeMessage(stored, siteId));
    };
    if (stored) void CoreUtils.ignoreErrors(AddonMessagesOffline.markAsSent(stored, siteId));
    try {
      const message = await delivery.sendOnline();
      await forget();
      return { sent: true, message };
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) return keep(true);
      await forget();
      throw error;
    }
  }
}
