import { Injectable } from '@angular/core';
import { askSite, CLOCK_ERROR, confirm, hasSameWords, isOther, untilArrived } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { INVALID_RESPONSE_CODE } from '@/protocol';
import { ADDON_MESSAGES_AUTO_SYNCED, ADDON_MESSAGES_LIMIT, ADDON_MESSAGES_SYNC_INTERVAL } from '../constants';
import type { AddonMessagesConversationMessage, AddonMessagesOfflineMessage, AddonMessagesSyncResult } from '../types';
import { hasGroupMessagingInSite } from './availability';
import { ADDON_MESSAGES_CONVERSATION_TABLE } from './database';
import { AddonMessages } from './messages';
import { AS_WRITTEN } from './messages/presets';
import { AddonMessagesOffline } from './messages-offline';

/**
 * Pause between two messages to the same person, in milliseconds. Sites without conversations note only the second in
 * which a message comes, and could not tell the order otherwise.
 */
const LEGACY_PAUSE = 1000;

/** A conversation, or somebody on a site without conversations or with whom there is none yet. */
type Target = { conversationId: number; userId?: undefined } | { userId: number; conversationId?: undefined };

interface MessageOnSite {
  message: AddonMessagesConversationMessage;
  /** Its text, written as the app's parser does it. */
  text: string;
}

/** Sends the messages that wait on the device: each once, and in order. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSyncProvider extends CoreSyncBaseProvider<AddonMessagesSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MESSAGES_AUTO_SYNCED;

  override syncInterval = ADDON_MESSAGES_SYNC_INTERVAL;

  /**
   * Messages that the site has taken or refused, with the warning for those that were refused. When the device is full,
   * a message can't even be removed from it: this keeps the next sync from sending it again.
   */
  private readonly decided = new Map<string, string | undefined>();

  constructor() {
    super('AddonMessagesSync');
  }

  getSyncId(conversationId?: number, userId?: number): string {
    if (conversationId) return `conversationid:${conversationId}`;
    if (userId) return `userid:${userId}`;
    throw new CoreError('Incorrect messages sync id.');
  }

  /** @param onlyDeviceOffline Whether to leave out conversations in which nothing was written without a connection. */
  async syncAllDiscussions(siteId?: string, onlyDeviceOffline = false): Promise<void> {
    const description = `all discussions${onlyDeviceOffline ? ' (Only offline)' : ''}`;
    await this.syncOnSites(description, (id) => this.syncDiscussionsOfSite(onlyDeviceOffline, id), siteId);
  }

  async syncDiscussion(
    conversationId?: number,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesSyncResult> {
    const target = conversationId ? { conversationId } : { userId: userId! };
    return this.startSync(this.getSyncId(conversationId, userId), siteId, async () => {
      const warnings = await this.sendAll(target, siteId);
      return { warnings, userId, conversationId };
    });
  }

  /** To be called before a message of the site is deleted, which may be one that still waits. */
  async clearDoubts({ conversationId, userId }: { conversationId?: number; userId?: number }): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const targets: Target[] = [...(userId ? [{ userId }] : []), ...(conversationId ? [{ conversationId }] : [])];
    for (const target of targets) {
      if (!(await this.getWaiting(target, siteId)).some(({ wassent }) => wassent)) continue;
      const { warnings } = await this.syncDiscussion(target.conversationId, target.userId, siteId);
      void CoreRefusedWork.showWarnings(warnings);
    }
  }

  /** Never rejects. */
  async waitForSyncConversation(
    conversationId?: number,
    userId?: number,
    siteId?: string,
  ): Promise<AddonMessagesSyncResult | undefined> {
    return this.waitForSync(this.getSyncId(conversationId, userId), siteId);
  }

  private async syncDiscussionsOfSite(onlyDeviceOffline: boolean, siteId: string): Promise<void> {
    const messages = await (onlyDeviceOffline
      ? AddonMessagesOffline.getAllDeviceOfflineMessages(siteId)
      : AddonMessagesOffline.getAllMessages(siteId));
    const conversationIds = new Set(messages.map((message) => message.conversationid).filter((id) => id !== undefined));
    const userIds = new Set(messages.filter((message) => 'touserid' in message).map(({ touserid }) => touserid));

    const sync = async (conversationId?: number, userId?: number): Promise<void> => {
      const result = await this.syncDiscussion(conversationId, userId, siteId);
      // the conversation shows them when it is opened
      await this.keepSyncWarnings(this.getSyncId(conversationId, userId), result.warnings, siteId);
      CoreEvents.trigger(ADDON_MESSAGES_AUTO_SYNCED, { ...result }, siteId);
    };
    // what waits for a person is older than what waits for the conversation with them, which is held up if it fails
    const toPeople = Array.from(userIds, async (userId) => {
      try {
        await sync(undefined, userId);
      } catch (error) {
        conversationIds.delete((await CoreUtils.ignoreErrors(this.findConversation(userId, siteId))) ?? 0);
        throw error;
      }
    });
    await Promise.allSettled(toPeople);
    await CoreUtils.allPromises([...toPeople, ...Array.from(conversationIds, (id) => sync(id))]);
  }

  /** Answers why some of the messages were refused. */
  private async sendAll(target: Target, siteId: string): Promise<string[]> {
    let waiting = await this.getWaiting(target, siteId);
    if (!waiting.length) return [];
    if (!CoreNetwork.isOnline()) {
      void CoreUtils.ignoreErrors(AddonMessagesOffline.setMessagesDeviceOffline(waiting, true, siteId));
      throw new CoreError('Cannot sync in offline. Mark messages as device offline.');
    }

    const onSite = await this.getMessagesOnSite(waiting, target, siteId);
    const hasConversations = await hasGroupMessagingInSite(siteId);
    const warnings = new Set<string>();
    const done = new Set<number>();
    try {
      // the user may go on writing, and those messages wait behind these
      while (waiting.length) {
        for (const message of waiting) {
          if (done.size && !hasConversations) await CoreUtils.wait(LEGACY_PAUSE);
          const warning = await this.sendOne(message, onSite, target, siteId);
          if (warning) warnings.add(warning);
          done.add(message.timecreated);
        }
        waiting = (await this.getWaiting(target, siteId)).filter(({ timecreated }) => !done.has(timecreated));
      }
    } catch (error) {
      // There is a connection, but the site doesn't answer. So these messages don't wait for a connection any more, and
      // are left to the next regular sync.
      if (CoreNetwork.isOnline())
        void CoreUtils.ignoreErrors(AddonMessagesOffline.setMessagesDeviceOffline(waiting, false, siteId));
      await this.keepSyncWarnings(this.getSyncId(target.conversationId, target.userId), [...warnings], siteId);
      throw error;
    }
    return [...warnings];
  }

  private async getWaiting({ conversationId, userId }: Target, siteId: string): Promise<AddonMessagesOfflineMessage[]> {
    const messages = await (conversationId
      ? AddonMessagesOffline.getConversationMessages(conversationId, undefined, siteId)
      : AddonMessagesOffline.getMessages(userId!, siteId));
    return AddonMessages.sortMessages<AddonMessagesOfflineMessage>(messages.filter(({ sending }) => !sending));
  }

  /** Answers why the site doesn't want the message, if so. Rejects when it didn't arrive. */
  private async sendOne(
    message: AddonMessagesOfflineMessage,
    onSite: MessageOnSite[],
    target: Target,
    siteId: string,
  ): Promise<string | undefined> {
    const key = [
      siteId,
      'touserid' in message ? `user ${message.touserid}` : message.conversationid,
      message.timecreated,
    ].join('#');
    const isUnsure = message.wassent && !this.decided.has(key);
    const known = isUnsure ? onSite.findIndex((found) => isOf(found, message)) : -1;
    if (known >= 0) {
      // each message on the site stands for one that was sent, as the user may have written the same text twice
      const [{ message: arrived }] = onSite.splice(known, 1);
      // without a connection, it stays among those that wait: nothing else would show it
      const conversationId = target.conversationId ?? (await this.findConversation(target.userId, siteId));
      await confirm(ADDON_MESSAGES_CONVERSATION_TABLE, arrived.id, siteId);
      const timecreated = arrived.timecreated / 1000;
      if (conversationId) await AddonMessages.addToStored(conversationId, { ...arrived, timecreated }, siteId);
      this.decided.set(key, undefined);
    } else if (!this.decided.has(key)) {
      // the user has deleted it meanwhile
      if (!(await AddonMessagesOffline.markAsSent(message, siteId))) return undefined;
      let warning: string | undefined;
      try {
        await ('touserid' in message
          ? AddonMessages.sendMessageOnline(message.touserid, message.text, siteId)
          : AddonMessages.sendMessageToConversationOnline(message.conversationid, message.text, siteId));
      } catch (error) {
        if (!CoreUtils.isWebServiceError(error)) throw error;
        warning = await this.describeRefusal(error, target, siteId);
        await CoreRefusedWork.keep(warning, [message.text], siteId);
      }
      this.decided.set(key, warning);
    }

    await AddonMessagesOffline.removeMessage(message, siteId);
    const warning = this.decided.get(key);
    this.decided.delete(key);
    return warning;
  }

  /** The conversation with somebody. Older sites have none. Rejects when the site can't be asked. */
  private async findConversation(userId: number, siteId: string): Promise<number | undefined> {
    if (!(await hasGroupMessagingInSite(siteId))) return undefined;
    try {
      return (await AddonMessages.getConversationBetweenUsers(userId, false, false, 0, 1, 0, 2, true, siteId)).id;
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
      return undefined;
    }
  }

  /** The messages of the user that the site has got since the oldest message was sent to which no answer came. */
  private async getMessagesOnSite(
    waiting: AddonMessagesOfflineMessage[],
    { conversationId, userId }: Target,
    siteId: string,
  ): Promise<MessageOnSite[]> {
    const oldest = waiting.find(({ wassent }) => wassent);
    if (!oldest) return [];
    await untilArrived();
    const messages = await askSite(() =>
      this.getMessagesSentAfter(getEarliest(oldest), siteId, conversationId, userId),
    );
    return messages.map((message) => ({ message, text: CoreDomUtils.convertToElement(message.text).innerHTML }));
  }

  /** @param time In seconds. */
  private async getMessagesSentAfter(
    time: number,
    siteId: string,
    conversationId?: number,
    userId?: number,
  ): Promise<AddonMessagesConversationMessage[]> {
    const me = (await CoreSites.getSite(siteId)).getUserId();
    if (conversationId) {
      try {
        const { messages } = await AddonMessages.getConversationMessages(conversationId, {
          // 0 for all messages, as others may have written a lot since then
          siteId,
          excludePending: true,
          asWritten: true,
          timeFrom: time,
          limitTo: 0,
        });
        return (messages as AddonMessagesConversationMessage[]).filter(({ useridfrom }) => useridfrom === me);
      } catch (error) {
        // Some sites fail with this code when there are none. It must be them who say so: others may answer in their place,
        // and then it isn't known whether there are some.
        if (error instanceof CoreWSError && error.exception && error.errorcode === INVALID_RESPONSE_CODE) return [];
        throw error;
      }
    }
    if (!userId) throw new CoreError('Incorrect messages sync identifier');

    const params = { useridto: userId, useridfrom: me, limitnum: ADDON_MESSAGES_LIMIT, limitfrom: 0 };
    const preSets = { ...AS_WRITTEN, cacheKey: AddonMessages.getCacheKeyForDiscussion(userId) };
    // in this order, as the other person may be reading them
    const unread = await AddonMessages.getMessages({ ...params, read: false }, preSets, siteId);
    const read = await AddonMessages.getMessages({ ...params, read: true }, preSets, siteId);
    return [...unread.messages, ...read.messages].filter(({ timecreated }) => timecreated >= time * 1000);
  }

  private async describeRefusal(error: unknown, { conversationId, userId }: Target, siteId: string): Promise<string> {
    const name = conversationId
      ? (
          await CoreUtils.ignoreErrors(
            AddonMessages.getConversation(conversationId, false, false, 0, 1, 0, 2, true, siteId),
          )
        )?.name
      : (await CoreUtils.ignoreErrors(CoreUser.getProfile(userId!, undefined, true, siteId)))?.fullname;
    return Translate.instant(
      conversationId ? 'addon.messages.warningconversationmessagenotsent' : 'addon.messages.warningmessagenotsent',
      {
        [conversationId ? 'conversation' : 'user']: name || String(conversationId ?? userId),
        error: CoreTextUtils.getErrorMessageFromError(error),
      },
    );
  }
}

export const AddonMessagesSync = makeSingletonProxy(AddonMessagesSyncProvider);

/** Whether a message on the site is one that was sent. It can't have been there before. */
const isOf = ({ message, text }: MessageOnSite, sent: AddonMessagesOfflineMessage): boolean =>
  message.timecreated / 1000 >= getEarliest(sent) &&
  !isOther(
    { others: CoreTextUtils.parseJSON<string[]>(sent.others ?? '[]', []) },
    ADDON_MESSAGES_CONVERSATION_TABLE,
    message.id,
  ) &&
  isSameText(text, sent.text);

/** Since when the site can have a message, in seconds. */
const getEarliest = ({ timecreated }: AddonMessagesOfflineMessage): number =>
  Math.floor(timecreated / 1000) - CLOCK_ERROR;

/**
 * Whether a text on the site is the one that was sent. The same markup can be written in several ways, so both are
 * parsed. Sites also make links of addresses, and pictures of smileys.
 */
function isSameText(onSite: string, sent: string): boolean {
  if (sent.startsWith('<')) return onSite === CoreDomUtils.convertToElement(sent).innerHTML;
  return onSite === CoreDomUtils.convertToElement(`<p>${sent}</p>`).innerHTML || hasSameWords(onSite, sent);
}
