/*
 * Names the cache entries for answers about messages and marks those entries stale. Each key comes
 * from a getter and each invalidating method uses the same getter, so an answer read under a
 * getter's key can be found again to be made old. Single entries go through the helper at the end,
 * which loads the site first and then settles on a user. Lists of conversations are matched by the
 * start of their key instead, because one user has several of them. The class keeps no state of
 * its own.
 */
import { CoreSites } from '@/core/services/sites';

/**
 * Part of every key below. After a change here, answers already stored under the old keys are no
 * longer found.
 */
const PREFIX = 'qzaMessages:';

/**
 * The names under which answers about messages are stored, and how they are made old. The ids of users are optional:
 * the user's own.
 */
export class AddonMessagesCache {
  /**
   * Missing filters are written out as "undefined", so an unfiltered list has an entry of its own.
   * User 5 without filters gives "conversations:5:undefined:undefined" after the prefix; type 2
   * with favourites gives "conversations:5:2:true". The offset of a page is not part of the key.
   */
  getCacheKeyForConversations(userId: number, type?: number, favourites?: boolean): string {
    return `${this.getCommonCacheKeyForUserConversations(userId)}:${type}:${favourites}`;
  }

  /**
   * The full list keys must go on starting with this text, since invalidateConversations finds
   * them by it.
   */
  getCommonCacheKeyForUserConversations(userId: number): string {
    return this.getRootCacheKeyForConversations() + userId;
  }

  getRootCacheKeyForConversations(): string {
    return `${PREFIX}conversations:`;
  }

  getCacheKeyForConversation(userId: number, conversationId: number): string {
    return `${PREFIX}conversation:${userId}:${conversationId}`;
  }

  /**
   * The order of the ids matters: user 5 looking at user 9 gives "5:9", and the other way round is
   * a different entry.
   */
  getCacheKeyForConversationBetweenUsers(userId: number, otherUserId: number): string {
    return `${PREFIX}conversationBetweenUsers:${userId}:${otherUserId}`;
  }

  getCacheKeyForConversationMembers(userId: number, conversationId: number): string {
    return `${PREFIX}conversationMembers:${userId}:${conversationId}`;
  }

  /** @param conversationId Without it, this is how the keys of all conversations start. */
  getCacheKeyForConversationMessages(userId: number, conversationId?: number): string {
    // Without an id the key still ends in a colon, as in "conversationMessages:5:". Used as a
    // start, it then matches the conversations of user 5 but not those of user 51.
    return `${PREFIX}conversationMessages:${userId}:${conversationId ?? ''}`;
  }

  getCacheKeyForSelfConversation(userId: number): string {
    return `${PREFIX}selfconversation:${userId}`;
  }

  /**
   * No user id goes in here, so invalidating the counts takes a site and nothing else.
   */
  getCacheKeyForConversationCounts(): string {
    return `${PREFIX}conversationCounts`;
  }

  getCacheKeyForUnreadConversationCounts(): string {
    return `${PREFIX}unreadConversationCounts`;
  }

  getCacheKeyForMessageCount(userId: number): string {
    return `${PREFIX}count:${userId}`;
  }

  getCacheKeyForDiscussion(userId: number): string {
    return `${PREFIX}discussion:${userId}`;
  }

  getCacheKeyForDiscussions(): string {
    return `${PREFIX}discussions`;
  }

  getCacheKeyForMemberInfo(userId: number, otherUserId: number): string {
    return `${PREFIX}memberInfo:${userId}:${otherUserId}`;
  }

  getCacheKeyForContacts(): string {
    return `${PREFIX}contacts`;
  }

  getCacheKeyForBlockedContacts(userId: number): string {
    return `${PREFIX}blockedContacts:${userId}`;
  }

  getCacheKeyForUserContacts(): string {
    return `${PREFIX}userContacts`;
  }

  getCacheKeyForContactRequests(): string {
    return `${PREFIX}contactRequests`;
  }

  getCacheKeyForContactRequestsCount(): string {
    return `${PREFIX}contactRequestsCount`;
  }

  getMessagePreferencesCacheKey(): string {
    return `${PREFIX}messagePreferences`;
  }

  /** All lists of conversations, whatever they hold. */
  async invalidateConversations(siteId?: string, userId?: number): Promise<void> {
    // The site has to be there first, because its own user is the fallback for the key.
    const site = await CoreSites.getSite(siteId);
    // One match by the start of the key covers each combination of type and favourites, without
    // knowing which ones were read.
    await site.invalidateWsCacheForKeyStartingWith(
      this.getCommonCacheKeyForUserConversations(userId || site.getUserId()),
    );
  }

  invalidateConversation(conversationId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForConversation(me, conversationId), siteId, userId);
  }

  invalidateConversationBetweenUsers(otherUserId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForConversationBetweenUsers(me, otherUserId), siteId, userId);
  }

  invalidateConversationMembers(conversationId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForConversationMembers(me, conversationId), siteId, userId);
  }

  invalidateConversationMessages(conversationId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForConversationMessages(me, conversationId), siteId, userId);
  }

  invalidateSelfConversation(siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForSelfConversation(me), siteId, userId);
  }

  invalidateConversationCounts(siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForConversationCounts(), siteId);
  }

  /**
   * The id goes into the key as given. The helper's fallback to the site's own user plays no part
   * here.
   */
  invalidateDiscussionCache(userId: number, siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForDiscussion(userId), siteId);
  }

  async invalidateDiscussionsCache(siteId?: string): Promise<void> {
    // The two run side by side, and a failure of either rejects the whole call.
    await Promise.all([
      invalidate(() => this.getCacheKeyForDiscussions(), siteId),
      this.invalidateContactsCache(siteId),
    ]);
  }

  invalidateMemberInfo(otherUserId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForMemberInfo(me, otherUserId), siteId, userId);
  }

  /**
   * The steps run in turn: if the contacts fail, the blocked ones are not tried.
   */
  async invalidateAllContactsCache(siteId?: string): Promise<void> {
    await this.invalidateContactsCache(siteId);
    await this.invalidateBlockedContactsCache(siteId);
  }

  invalidateContactsCache(siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForContacts(), siteId);
  }

  invalidateBlockedContactsCache(siteId?: string, userId?: number): Promise<void> {
    return invalidate((me) => this.getCacheKeyForBlockedContacts(me), siteId, userId);
  }

  invalidateUserContacts(siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForUserContacts(), siteId);
  }

  invalidateContactRequestsCache(siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForContactRequests(), siteId);
  }

  invalidateContactRequestsCountCache(siteId?: string): Promise<void> {
    return invalidate(() => this.getCacheKeyForContactRequestsCount(), siteId);
  }

  invalidateMessagePreferences(siteId?: string): Promise<void> {
    return invalidate(() => this.getMessagePreferencesCacheKey(), siteId);
  }
}

/**
 * Takes a function rather than a finished key, since the user may be known only once the site is
 * loaded. Getters whose keys hold no user ignore the argument.
 */
async function invalidate(getKey: (me: number) => string, siteId?: string, userId?: number): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  // An id of 0 counts as not given, as undefined does, and gives way to the site's own user.
  await site.invalidateWsCacheForKey(getKey(userId || site.getUserId()));
}
