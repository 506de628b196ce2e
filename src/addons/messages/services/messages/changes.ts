/*
 * Sends changes to messages and conversations to the site, then brings what is stored on the
 * device into line. Favourites and muting make the conversations concerned old, while deleting a
 * message takes it out of the stored answers directly. Messages that have not been sent yet are
 * deleted from the offline store without asking the site. The write comes first throughout: if it
 * fails, the error reaches the caller and the stored data stays as it was.
 */
import { updateStoredStartingWith } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import type { AddonMessagesConversationMessage } from '../../types';
import { AddonMessagesOffline } from '../messages-offline';
import { AddonMessagesSending } from './sending';

/** What the page may know of a message to delete it. One that waits on the device has no id. */
export interface AddonMessagesDeletableMessage {
  /**
   * Its presence decides in deleteMessage whether the site or the offline store is asked.
   */
  id?: number;
  read?: boolean;
  conversationid?: number;
  touserid?: number;
  text?: string;
  /**
   * Stands in for the text when a waiting message to a person is looked up; without it the text is
   * used.
   */
  smallmessage?: string;
  /**
   * Required, because a waiting message is found by its time and text in place of an id.
   */
  timecreated: number;
}

/** Marks, mutes and deletes conversations and messages. */
export class AddonMessagesChanges extends AddonMessagesSending {
  async markMessageRead(messageId: number, siteId?: string): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    return site.write('core_message_mark_message_read', {
      messageid: messageId,
      timeread: CoreSiteClock.timestamp(site),
    });
  }

  async markAllConversationMessagesRead(conversationId: number): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const params = { userid: site.getUserId(), conversationid: conversationId };
    await site.write('core_message_mark_all_conversation_messages_as_read', params, { responseExpected: false });
  }

  /** On a site without conversations. */
  async markAllMessagesRead(userIdFrom: number): Promise<boolean> {
    const site = CoreSites.getCurrentSite();
    // Without a current site nothing is sent and the result is false, not an error.
    if (!site) return false;
    // The user is the receiver here, and the given person the sender whose messages count as read.
    const params = { useridto: site.getUserId(), useridfrom: userIdFrom };
    return site.write('core_message_mark_all_messages_as_read', params, { typeExpected: 'boolean' });
  }

  async setFavouriteConversations(
    conversationIds: number[],
    favourite: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    const name = favourite ? 'core_message_set_favourite_conversations' : 'core_message_unset_favourite_conversations';
    const site = await CoreSites.getSite(siteId);
    // This function calls its list "conversations", while the muting ones below call it
    // "conversationids". The names are not interchangeable.
    await site.write(name, { userid: userId || site.getUserId(), conversations: conversationIds });
    await this.forgetConversations(conversationIds, siteId, userId);
  }

  setFavouriteConversation(
    conversationId: number,
    favourite: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    return this.setFavouriteConversations([conversationId], favourite, siteId, userId);
  }

  async muteConversations(conversationIds: number[], mute: boolean, siteId?: string, userId?: number): Promise<void> {
    const name = mute ? 'core_message_mute_conversations' : 'core_message_unmute_conversations';
    const site = await CoreSites.getSite(siteId);
    await site.write(name, { userid: userId || site.getUserId(), conversationids: conversationIds });
    // Reached only after the site has accepted the change, so a refused one leaves the stored
    // conversations valid.
    await this.forgetConversations(conversationIds, siteId, userId);
  }

  muteConversation(conversationId: number, mute: boolean, siteId?: string, userId?: number): Promise<void> {
    return this.muteConversations([conversationId], mute, siteId, userId);
  }

  /** Deletes conversations for the user only: the other members keep them. */
  async deleteConversations(conversationIds: number[], siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { userid: userId || site.getUserId(), conversationids: conversationIds };
    await site.write('core_message_delete_conversations_by_id', params, { typeExpected: 'any' });
    // Messages still waiting for these conversations must go too, or they would stay behind on the
    // device. Errors are ignored because the site has already deleted the conversations by now.
    await CoreUtils.allPromisesIgnoringErrors(
      conversationIds.map((id) => AddonMessagesOffline.deleteConversationMessages(id, site.getId())),
    );
  }

  deleteConversation(conversationId: number, siteId?: string, userId?: number): Promise<void> {
    return this.deleteConversations([conversationId], siteId, userId);
  }

  /** @param deleteForAll Whether nobody shall see it any more. */
  async deleteMessage(message: AddonMessagesDeletableMessage, deleteForAll?: boolean): Promise<void> {
    // The order of the names matters: smallmessage falls back to text, so text needs its own
    // default first. A message with neither ends up with two empty strings.
    const { id, conversationid, touserid = 0, text = '', smallmessage = text, timecreated } = message;
    if (id && deleteForAll) return this.deleteMessageForAllOnline(id);
    // An unknown read state is sent as false from here, whereas deleteMessageOnline leaves it out
    // when called without it.
    if (id) return this.deleteMessageOnline(id, !!message.read);
    // From here on the message has no id, so it waits on the device. A conversation id, if there
    // is one, takes precedence over the receiver.
    if (conversationid) return AddonMessagesOffline.deleteConversationMessage(conversationid, text, timecreated);
    return AddonMessagesOffline.deleteMessage(touserid, smallmessage, timecreated);
  }

  async deleteMessageOnline(
    messageId: number,
    read?: boolean,
    userId = CoreSites.getCurrentSiteUserId(),
  ): Promise<void> {
    // A read of false is still sent; just undefined drops the parameter.
    const params = { messageid: messageId, userid: userId, ...(read !== undefined && { read }) };
    await CoreSites.getRequiredCurrentSite().write('core_message_delete_message', params, { typeExpected: 'any' });
    await this.removeFromStored(messageId, userId);
  }

  async deleteMessageForAllOnline(messageId: number, userId = CoreSites.getCurrentSiteUserId()): Promise<void> {
    const params = { messageid: messageId, userid: userId };
    await CoreSites.getRequiredCurrentSite().write('core_message_delete_message_for_all_users', params, {
      typeExpected: 'any',
    });
    await this.removeFromStored(messageId, userId);
  }

  private async removeFromStored(messageId: number, userId: number): Promise<void> {
    // A failure here must not keep the message from being removed from the stored pages below.
    await CoreUtils.ignoreErrors(this.invalidateDiscussionCache(userId));
    // The conversation of the message is not known at this point. The key without a conversation
    // id therefore goes through the stored messages of all the user's conversations, and answers
    // without this id keep their content.
    await updateStoredStartingWith<{ messages: AddonMessagesConversationMessage[] }>(
      this.getCacheKeyForConversationMessages(userId),
      (answer) => {
        answer.messages = answer.messages.filter(({ id }) => id !== messageId);
      },
    );
  }

  private async forgetConversations(conversationIds: number[], siteId?: string, userId?: number): Promise<void> {
    // The site has already made the change, so a failure to invalidate is not reported as a
    // failure of the change.
    await CoreUtils.allPromisesIgnoringErrors(
      conversationIds.map((id) => this.invalidateConversation(id, siteId, userId)),
    );
  }
}
