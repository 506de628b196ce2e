import { Injectable } from '@angular/core';
import { beginSending } from '@/core/classes/arrived';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  AddonMessagesConversation,
  AddonMessagesOfflineConversationMessage,
  AddonMessagesOfflineMessage,
  AddonMessagesOfflineUserMessage,
  AddonMessagesStoredConversation,
} from '../types';
import {
  ADDON_MESSAGES_CONVERSATION_TABLE,
  ADDON_MESSAGES_USER_TABLE,
  type AddonMessagesConversationDBRecord,
  type AddonMessagesUserDBRecord,
} from './database';

/** What is stored of a conversation. */
export type AddonMessagesConversationToStore = Pick<AddonMessagesConversation, 'id'> &
  Partial<Pick<AddonMessagesConversation, 'name' | 'subname' | 'imageurl' | 'isfavourite' | 'type' | 'userid'>>;

/**
 * Keeps messages until the site has them: also those that are just being sent, as the system may end the app meanwhile.
 * These stay out of what waits, or a sync would send them too.
 */
@Injectable({ providedIn: 'root' })
export class AddonMessagesOfflineProvider {
  private lastTime = 0;
  /** The times of those that are being sent, which no other message has. */
  private readonly beingSent = new Set<number>();

  /**
   * @param isBeingSent Whether the message is about to be sent: it counts as being sent until `stopSending`. Otherwise
   * it was sent before without an answer, so the site may have it.
   */
  async saveMessage(
    toUserId: number,
    message: string,
    siteId?: string,
    isBeingSent = false,
  ): Promise<AddonMessagesUserDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const record = {
      touserid: toUserId,
      useridfrom: site.getUserId(),
      smallmessage: message,
      ...this.getState(site, isBeingSent),
    };
    await site.getDb().insertRecord(ADDON_MESSAGES_USER_TABLE, record);
    return record;
  }

  /** As `saveMessage`. */
  async saveConversationMessage(
    conversation: AddonMessagesConversationToStore,
    message: string,
    siteId?: string,
    isBeingSent = false,
  ): Promise<AddonMessagesConversationDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const { id, name, subname, imageurl, isfavourite, type } = conversation;
    const record = {
      conversationid: id,
      text: message,
      conversation: JSON.stringify({
        name: name ?? '',
        subname: subname ?? '',
        imageurl: imageurl ?? '',
        isfavourite: isfavourite ? 1 : 0,
        type,
      }),
      ...this.getState(site, isBeingSent),
    };
    await site.getDb().insertRecord(ADDON_MESSAGES_CONVERSATION_TABLE, record);
    return record;
  }

  /** Includes messages that are being sent at the moment, which are marked as such. */
  async getMessages(toUserId: number, siteId?: string): Promise<AddonMessagesOfflineUserMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return this.parseMessages(
      await db.getRecords<AddonMessagesUserDBRecord>(ADDON_MESSAGES_USER_TABLE, { touserid: toUserId }),
    );
  }

  /**
   * As `getMessages`.
   *
   * @param userId Who wrote them: it is not stored.
   */
  async getConversationMessages(
    conversationId: number,
    userId?: number,
    siteId?: string,
  ): Promise<AddonMessagesOfflineConversationMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const records = await db.getRecords<AddonMessagesConversationDBRecord>(ADDON_MESSAGES_CONVERSATION_TABLE, {
      conversationid: conversationId,
    });
    return this.parseConversationMessages(records, userId);
  }

  /** Those to users, then those to conversations. */
  async getAllMessages(siteId?: string): Promise<AddonMessagesOfflineMessage[]> {
    return this.getFrom(siteId);
  }

  /** The messages that wait because there was no connection. */
  async getAllDeviceOfflineMessages(siteId?: string): Promise<AddonMessagesOfflineMessage[]> {
    return this.getFrom(siteId, { deviceoffline: 1 });
  }

  async hasMessages(toUserId: number, siteId?: string): Promise<boolean> {
    return (await this.getMessages(toUserId, siteId)).some(isWaiting);
  }

  async hasConversationMessages(conversationId: number, siteId?: string): Promise<boolean> {
    return (await this.getConversationMessages(conversationId, undefined, siteId)).some(isWaiting);
  }

  /** Forgets a message that the site has, or doesn't want. */
  async removeMessage(message: AddonMessagesOfflineMessage, siteId?: string): Promise<void> {
    const { text, timecreated } = message;
    await ('touserid' in message
      ? this.deleteMessage(message.touserid, text, timecreated, siteId)
      : this.deleteConversationMessage(message.conversationid, text, timecreated, siteId));
    this.beingSent.delete(timecreated);
  }

  async deleteMessage(toUserId: number, message: string, timeCreated: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MESSAGES_USER_TABLE, {
      touserid: toUserId,
      smallmessage: message,
      timecreated: timeCreated,
    });
  }

  async deleteConversationMessage(
    conversationId: number,
    message: string,
    timeCreated: number,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MESSAGES_CONVERSATION_TABLE, {
      conversationid: conversationId,
      text: message,
      timecreated: timeCreated,
    });
  }

  async deleteConversationMessages(conversationId: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MESSAGES_CONVERSATION_TABLE, { conversationid: conversationId });
  }

  async setMessagesDeviceOffline(
    messages: AddonMessagesOfflineMessage[],
    value: boolean,
    siteId?: string,
  ): Promise<void> {
    await Promise.all(messages.map((message) => this.update(message, { deviceoffline: value ? 1 : 0 }, siteId)));
  }

  /**
   * To be called before a message is sent. Answers false when it isn't there any more: the user has deleted it.
   */
  async markAsSent(message: AddonMessagesOfflineMessage, siteId?: string): Promise<boolean> {
    const { others = [] } = await beginSending(null, siteId);
    // only the message knows what the site had confirmed to an earlier run of the app
    const known = new Set([...CoreTextUtils.parseJSON<string[]>(message.others ?? '[]', []), ...others]);
    return (await this.update(message, { wassent: 1, others: JSON.stringify([...known]) }, siteId)) > 0;
  }

  /** A message that was to be sent at once waits for a sync from now on. */
  async stopSending(message: AddonMessagesOfflineMessage, siteId?: string): Promise<void> {
    if (!message.deviceoffline && !CoreNetwork.isOnline())
      await CoreUtils.ignoreErrors(this.setMessagesDeviceOffline([message], true, siteId));
    this.beingSent.delete(message.timecreated);
  }

  parseMessages(records?: AddonMessagesUserDBRecord[]): AddonMessagesOfflineUserMessage[] {
    return (records ?? []).map((record) => ({
      ...record,
      pending: true,
      text: record.smallmessage,
      ...this.getSendingState(record),
    }));
  }

  parseConversationMessages(
    records?: AddonMessagesConversationDBRecord[],
    userId?: number,
  ): AddonMessagesOfflineConversationMessage[] {
    return (records ?? []).map(({ conversation, ...record }) => ({
      ...record,
      conversation: CoreTextUtils.parseJSON<AddonMessagesStoredConversation | undefined>(conversation, undefined),
      pending: true,
      ...(userId !== undefined && { useridfrom: userId }),
      ...this.getSendingState(record),
    }));
  }

  private async getFrom(
    siteId?: string,
    conditions?: { deviceoffline: number },
  ): Promise<AddonMessagesOfflineMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const [toUsers, toConversations] = await Promise.all([
      db.getRecords<AddonMessagesUserDBRecord>(ADDON_MESSAGES_USER_TABLE, conditions),
      db.getRecords<AddonMessagesConversationDBRecord>(ADDON_MESSAGES_CONVERSATION_TABLE, conditions),
    ]);
    return [...this.parseMessages(toUsers), ...this.parseConversationMessages(toConversations)].filter(isWaiting);
  }

  /** Answers how many there were. */
  private async update(
    message: AddonMessagesOfflineMessage,
    values: { deviceoffline?: number; wassent?: number; others?: string },
    siteId?: string,
  ): Promise<number> {
    const db = await CoreSites.getSiteDb(siteId);
    const { text, timecreated } = message;
    return 'touserid' in message
      ? db.updateRecords(ADDON_MESSAGES_USER_TABLE, values, {
          touserid: message.touserid,
          smallmessage: text,
          timecreated,
        })
      : db.updateRecords(ADDON_MESSAGES_CONVERSATION_TABLE, values, {
          conversationid: message.conversationid,
          text,
          timecreated,
        });
  }

  /** No two messages get the same time, which tells them apart and keeps them in order. */
  private getState(
    site: CoreSite,
    isBeingSent: boolean,
  ): { timecreated: number; deviceoffline: number; wassent: number } {
    const timecreated = (this.lastTime = Math.max(CoreSiteClock.now(site), this.lastTime + 1));
    if (isBeingSent) this.beingSent.add(timecreated);
    return { timecreated, deviceoffline: CoreNetwork.isOnline() ? 0 : 1, wassent: isBeingSent ? 0 : 1 };
  }

  private getSendingState({
    timecreated,
  }: {
    timecreated: number;
  }): Pick<AddonMessagesOfflineMessage, 'id' | 'sending' | 'delete'> {
    return this.beingSent.has(timecreated) ? { id: -1, sending: true, delete: false } : {};
  }
}

export const AddonMessagesOffline = makeSingletonProxy(AddonMessagesOfflineProvider);

const isWaiting = ({ sending }: AddonMessagesOfflineMessage): boolean => !sending;
