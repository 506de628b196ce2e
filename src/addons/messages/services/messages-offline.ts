import { Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  AddonMessagesConversation, AddonMessagesOfflineConversationMessage, AddonMessagesOfflineMessage, AddonMessagesOfflineUserMessage,
  AddonMessagesStoredConversation,
} from '../types';
import {
  ADDON_MESSAGES_CONVERSATION_TABLE, ADDON_MESSAGES_USER_TABLE, type AddonMessagesConversationDBRecord, type AddonMessagesUserDBRecord,
} from './database';

/** What is stored of a conversation. */
export type AddonMessagesConversationToStore =
  Pick<AddonMessagesConversation, 'id'> & Partial<Pick<AddonMessagesConversation, 'name' | 'subname' | 'imageurl' | 'isfavourite' | 'type'>>;

/** Keeps messages until the site has them. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesOfflineProvider {
  private lastTime = 0;

  /** @param wasSent Whether the site may have it, as only the answer was missing. */
  async saveMessage(toUserId: number, message: string, siteId?: string, wasSent = true): Promise<AddonMessagesUserDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const record = { touserid: toUserId, useridfrom: site.getUserId(), smallmessage: message, ...this.getState(site, wasSent) };
    await site.getDb().insertRecord(ADDON_MESSAGES_USER_TABLE, record);
    return record;
  }

  /** As `saveMessage`. */
  async saveConversationMessage(
    conversation: AddonMessagesConversationToStore, message: string, siteId?: string, wasSent = true,
  ): Promise<AddonMessagesConversationDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const { id, name, subname, imageurl, isfavourite, type } = conversation;
    const record = {
      conversationid: id,
      text: message,
      conversation: JSON.stringify({
        name: name ?? '', subname: subname ?? '', imageurl: imageurl ?? '', isfavourite: isfavourite ? 1 : 0, type,
      }),
      ...this.getState(site, wasSent),
    };
    await site.getDb().insertRecord(ADDON_MESSAGES_CONVERSATION_TABLE, record);
    return record;
  }

  async getMessages(toUserId: number, siteId?: string): Promise<AddonMessagesOfflineUserMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return this.parseMessages(await db.getRecords<AddonMessagesUserDBRecord>(ADDON_MESSAGES_USER_TABLE, { touserid: toUserId }));
  }

  /** @param userId Who wrote them: it is not stored. */
  async getConversationMessages(conversationId: number, userId?: number, siteId?: string): Promise<AddonMessagesOfflineConversationMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const records = await db.getRecords<AddonMessagesConversationDBRecord>(ADDON_MESSAGES_CONVERSATION_TABLE, { conversationid: conversationId });
    return this.parseConversationMessages(records, userId);
  }

  /** Those to users, then those to conversations. */
  async getAllMessages(siteId?: string): Promise<AddonMessagesOfflineMessage[]> {
    return this.getFrom(siteId);
  }

  /** Those that wait for nothing but a connection. */
  async getAllDeviceOfflineMessages(siteId?: string): Promise<AddonMessagesOfflineMessage[]> {
    return this.getFrom(siteId, { deviceoffline: 1 });
  }

  async hasMessages(toUserId: number, siteId?: string): Promise<boolean> {
    return (await this.getMessages(toUserId, siteId)).length > 0;
  }

  async hasConversationMessages(conversationId: number, siteId?: string): Promise<boolean> {
    return (await this.getConversationMessages(conversationId, undefined, siteId)).length > 0;
  }

  async deleteMessage(toUserId: number, message: string, timeCreated: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MESSAGES_USER_TABLE, { touserid: toUserId, smallmessage: message, timecreated: timeCreated });
  }

  async deleteConversationMessage(conversationId: number, message: string, timeCreated: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MESSAGES_CONVERSATION_TABLE, { conversationid: conversationId, text: message, timecreated: timeCreated });
  }

  async deleteConversationMessages(conversationId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(ADDON_MESSAGES_CONVERSATION_TABLE, { conversationid: conversationId });
  }

  async setMessagesDeviceOffline(messages: AddonMessagesOfflineMessage[], value: boolean, siteId?: string): Promise<void> {
    await Promise.all(messages.map((message) => this.update(message, { deviceoffline: value ? 1 : 0 }, siteId)));
  }

  /** To be called before a message is sent. Answers false when it doesn't wait any more: the user has deleted it. */
  async markAsSent(message: AddonMessagesOfflineMessage, siteId?: string): Promise<boolean> {
    return await this.update(message, { wassent: 1 }, siteId) > 0;
  }

  parseMessages(records?: AddonMessagesUserDBRecord[]): AddonMessagesOfflineUserMessage[] {
    return (records ?? []).map((record) => ({ ...record, pending: true, text: record.smallmessage }));
  }

  parseConversationMessages(records?: AddonMessagesConversationDBRecord[], userId?: number): AddonMessagesOfflineConversationMessage[] {
    return (records ?? []).map(({ conversation, ...record }) => ({
      ...record,
      conversation: CoreTextUtils.parseJSON<AddonMessagesStoredConversation | undefined>(conversation, undefined),
      pending: true,
      ...userId !== undefined && { useridfrom: userId },
    }));
  }

  private async getFrom(siteId?: string, conditions?: { deviceoffline: number }): Promise<AddonMessagesOfflineMessage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const [toUsers, toConversations] = await Promise.all([
      db.getRecords<AddonMessagesUserDBRecord>(ADDON_MESSAGES_USER_TABLE, conditions),
      db.getRecords<AddonMessagesConversationDBRecord>(ADDON_MESSAGES_CONVERSATION_TABLE, conditions),
    ]);
    return [...this.parseMessages(toUsers), ...this.parseConversationMessages(toConversations)];
  }

  /** Answers how many there were. */
  private async update(message: AddonMessagesOfflineMessage, values: { deviceoffline?: number; wassent?: number }, siteId?: string): Promise<number> {
    const db = await CoreSites.getSiteDb(siteId);
    const { text, timecreated } = message;
    return 'touserid' in message
      ? db.updateRecords(ADDON_MESSAGES_USER_TABLE, values, { touserid: message.touserid, smallmessage: text, timecreated })
      : db.updateRecords(ADDON_MESSAGES_CONVERSATION_TABLE, values, { conversationid: message.conversationid, text, timecreated });
  }

  /** No two messages get the same time, which tells them apart and keeps them in order. */
  private getState(site: CoreSite, wasSent: boolean): { timecreated: number; deviceoffline: number; wassent: number } {
    this.lastTime = Math.max(CoreSiteClock.now(site), this.lastTime + 1);
    return { timecreated: this.lastTime, deviceoffline: CoreNetwork.isOnline() ? 0 : 1, wassent: wasSent ? 1 : 0 };
  }
}

export const AddonMessagesOffline = makeSingletonProxy(AddonMessagesOfflineProvider);
