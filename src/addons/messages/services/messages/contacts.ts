/*
 * Reads and changes what people are to the user: contacts, people asking to be contacts, or
 * blocked. Sites with group messaging answer this for each member, older ones with whole lists,
 * and isBlocked and isContact choose between the two. A change is written to the site first, then
 * the answers that show the relation are made old. All changes except addContact end with an
 * event, so that a listener who reads again does so after the invalidation was tried. People found
 * along the way are also stored for use without a connection.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError, type CoreWSErrorData } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MESSAGES_LIMIT,
  ADDON_MESSAGES_LIMIT_CONTACTS,
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
} from '../../constants';
import type {
  AddonMessagesContact,
  AddonMessagesContacts,
  AddonMessagesConversationMember,
  AddonMessagesMemberInfoChange,
} from '../../types';
import { hasGroupMessaging } from '../availability';
import { AddonMessagesCounts } from './counts';
import { FROM_SITE_ONCE, ONLY_CACHE, oneMore, pageOf } from './presets';

/** How many people a search of an older site shows. */
const SEARCH_LIMIT = 100;

/** What people are to each other: contacts, strangers, blocked. */
export class AddonMessagesContactsService extends AddonMessagesCounts {
  // Sites without conversations

  async getContacts(siteId?: string): Promise<AddonMessagesContacts> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.read<Partial<AddonMessagesContacts>>('core_message_get_contacts', undefined, {
      cacheKey: this.getCacheKeyForContacts(),
      updateFrequency: CoreSiteUpdateFrequency.OFTEN,
    });
    // The empty lists come first so that those sent by the site replace them, and a list it leaves
    // out still exists. An answer with just online ids 3 and -20 becomes online with 3, and
    // offline and strangers empty.
    const lists = Object.entries({ online: [], offline: [], strangers: [], ...answer })
      // ids that are not positive belong to the site itself, and not to people
      .map(([type, contacts]: [string, AddonMessagesContact[]]) => [type, contacts.filter(({ id }) => id > 0)]);
    return Object.fromEntries(lists) as AddonMessagesContacts;
  }

  async getBlockedContacts(siteId?: string): Promise<{ users: AddonMessagesContact[] }> {
    const site = await CoreSites.getSite(siteId);
    // The same id goes into the request and the key, which keeps the entry tied to the user it was
    // read for.
    const userid = site.getUserId();
    return site.read(
      'core_message_get_blocked_users',
      { userid },
      {
        cacheKey: this.getCacheKeyForBlockedContacts(userid),
        updateFrequency: CoreSiteUpdateFrequency.OFTEN,
      },
    );
  }

  async getAllContacts(siteId?: string): Promise<AddonMessagesContacts> {
    // The contacts are essential and their failure rejects the call. The blocked people are an
    // extra: if they cannot be read, their list is empty.
    const [contacts, blocked] = await Promise.all([
      this.getContacts(siteId),
      CoreUtils.ignoreErrors(this.getBlockedContacts(siteId)),
    ]);
    // This adds to the object getContacts has just built, not to the answer of the site.
    contacts['blocked'] = blocked?.users ?? [];
    storeUsers(Object.values(contacts).flat(), siteId);
    return contacts;
  }

  /** @param limit 0 for all. */
  async searchContacts(query: string, limit = SEARCH_LIMIT, siteId?: string): Promise<AddonMessagesContact[]> {
    const site = await CoreSites.getSite(siteId);
    const contacts = await site.read<AddonMessagesContact[]>(
      'core_message_search_contacts',
      { searchtext: query, onlymycourses: false },
      FROM_SITE_ONCE,
    );
    // The request carries no limit, so the cut is made here: of 250 people found, the default
    // shows the first 100. Those cut off are not stored either.
    const found = limit ? contacts.slice(0, limit) : contacts;
    storeUsers(found, site.getId());
    return found;
  }

  async addContact(userId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).write('core_message_create_contacts', { userids: [userId] });
    // Covers the contacts and the blocked people, the two lists of sites without conversations.
    await this.invalidateAllContactsCache(siteId);
  }

  async removeContact(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    await site.write('core_message_delete_contacts', { userids: [userId] }, { responseExpected: false });
    // Both kinds of contact list are made old, the one with online and offline people and the
    // paged one, together with all that shows the relation to this person.
    await CoreUtils.allPromises([
      this.invalidateUserContacts(id),
      this.invalidateAllMemberInfo(userId, site),
      this.invalidateContactsCache(id),
    ]);
    // Comes last, so that whoever listens and reads again does not get the answers from before the
    // removal.
    tell({ userId, contactRemoved: true }, site);
  }

  // Contacts and requests

  async getUserContacts(
    limitFrom = 0,
    limitNum = ADDON_MESSAGES_LIMIT_CONTACTS,
    siteId?: string,
    onlyCache?: boolean,
  ): Promise<{ contacts: AddonMessagesConversationMember[]; canLoadMore: boolean }> {
    // All pages share this key, so one call of invalidateUserContacts covers them whatever their
    // offset.
    const key = this.getCacheKeyForUserContacts();
    const { items, canLoadMore } = await readPeople(
      'core_message_get_user_contacts',
      key,
      limitFrom,
      limitNum,
      siteId,
      onlyCache,
    );
    return { contacts: items, canLoadMore };
  }

  /** The requests of others to become contacts of the user. */
  async getContactRequests(
    limitFrom = 0,
    limitNum = ADDON_MESSAGES_LIMIT_CONTACTS,
    siteId?: string,
    onlyCache?: boolean,
  ): Promise<{ requests: AddonMessagesConversationMember[]; canLoadMore: boolean }> {
    const key = this.getCacheKeyForContactRequests();
    const { items, canLoadMore } = await readPeople(
      'core_message_get_contact_requests',
      key,
      limitFrom,
      limitNum,
      siteId,
      onlyCache,
    );
    return { requests: items, canLoadMore };
  }

  async createContactRequest(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const name = 'core_message_create_contact_request';
    // A site without requests has no step of asking and accepting: there the person becomes a
    // contact at once through addContact.
    if (site.wsAvailable(name)) {
      const { warnings } = await site.write<{ warnings?: CoreWSErrorData[] }>(name, {
        userid: site.getUserId(),
        requesteduserid: userId,
      });
      // The site can refuse with a warning in a successful answer. Throwing the first one stops
      // the method before anything is invalidated or announced.
      if (warnings?.length) throw new CoreWSError(warnings[0]);
    } else {
      await this.addContact(userId, site.getId());
    }
    // The request exists by now, so the event is triggered even if invalidating fails. That
    // failure still reaches the caller afterwards.
    await this.invalidateAllMemberInfo(userId, site).finally(() => tell({ userId, contactRequestCreated: true }, site));
  }

  async confirmContactRequest(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    // The roles are the reverse of createContactRequest: userid is the person who asked,
    // requesteduserid the user who answers. If 9 asked 5, then 5 confirms with userid 9 and
    // requesteduserid 5.
    const params = { userid: userId, requesteduserid: site.getUserId() };
    await site.write('core_message_confirm_contact_request', params);
    // Confirming changes more than the relation: the lists gain a contact and one request less is
    // open, so the count is refreshed too.
    await CoreUtils.allPromises([
      this.invalidateAllMemberInfo(userId, site),
      this.invalidateContactsCache(id),
      this.invalidateUserContacts(id),
      this.refreshContactRequestsCount(id),
    ]).finally(() => tell({ userId, contactRequestConfirmed: true }, site));
  }

  async declineContactRequest(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // As in confirming, the person who asked comes first and the current user is the one who was
    // asked.
    const params = { userid: userId, requesteduserid: site.getUserId() };
    await site.write('core_message_decline_contact_request', params);
    // Nobody becomes a contact here, so the list with online and offline people stays valid. The
    // open request is gone, hence the new count.
    await CoreUtils.allPromises([
      this.invalidateAllMemberInfo(userId, site),
      this.refreshContactRequestsCount(site.getId()),
    ]).finally(() => tell({ userId, contactRequestDeclined: true }, site));
  }

  // Blocking

  async blockContact(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const name = 'core_message_block_user';
    // The newer function names both people and takes one at a time; the older one takes a list and
    // acts for the user who calls it.
    await (site.wsAvailable(name)
      ? site.write(name, { userid: site.getUserId(), blockeduserid: userId })
      : site.write('core_message_block_contacts', { userids: [userId] }));
    await this.invalidateAllMemberInfo(userId, site).finally(() => tell({ userId, userBlocked: true }, site));
  }

  async unblockContact(userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const name = 'core_message_unblock_user';
    // The parameter is "unblockeduserid" here, unlike "blockeduserid" for blocking. The fallback
    // for older sites takes a list again.
    await (site.wsAvailable(name)
      ? site.write(name, { userid: site.getUserId(), unblockeduserid: userId })
      : site.write('core_message_unblock_contacts', { userids: [userId] }, { responseExpected: false }));
    await this.invalidateAllMemberInfo(userId, site).finally(() => tell({ userId, userUnblocked: true }, site));
  }

  async isBlocked(userId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    // With group messaging the answer comes from the member info, which the blocking methods make
    // old, so a change is noticed here.
    if (hasGroupMessaging(site)) return (await this.getMemberInfo(userId, site.getId())).isblocked;
    return (await this.getBlockedContacts(site.getId())).users.some(({ id }) => id === userId);
  }

  async isContact(userId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (hasGroupMessaging(site)) return (await this.getMemberInfo(userId, site.getId())).iscontact;
    const { online, offline } = await this.getContacts(site.getId());
    // Strangers are left out on purpose of the result: somebody who appears in that list alone is
    // not a contact.
    return [...online, ...offline].some(({ id }) => id === userId);
  }

  // Members of conversations

  async getMemberInfo(
    otherUserId: number,
    siteId?: string,
    userId?: number,
    onlyCache?: boolean,
  ): Promise<AddonMessagesConversationMember> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    // One id is asked for and the answer is a list, so its first entry is the person.
    const [member] = await site.read<AddonMessagesConversationMember[]>(
      'core_message_get_member_info',
      {
        referenceuserid: me,
        userids: [otherUserId],
        includecontactrequests: true,
        includeprivacyinfo: true,
      },
      {
        cacheKey: this.getCacheKeyForMemberInfo(me, otherUserId),
        updateFrequency: CoreSiteUpdateFrequency.OFTEN,
        ...(onlyCache && ONLY_CACHE),
      },
    );
    // An empty list becomes an error, which lets isBlocked and isContact read the result without a
    // check.
    if (!member) throw new CoreError('Error fetching member info.');
    return member;
  }

  async getConversationMembers(
    conversationId: number,
    limitFrom = 0,
    limitNum = ADDON_MESSAGES_LIMIT,
    includeContactRequests?: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<{ members: AddonMessagesConversationMember[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const me = userId || site.getUserId();
    // The limit given to oneMore must be the one given to pageOf below, or canLoadMore no longer
    // fits the request. The key leaves out offset and limit, so invalidating reaches the members
    // whichever page was read.
    const members = await site.read<AddonMessagesConversationMember[]>(
      'core_message_get_conversation_members',
      {
        userid: me,
        conversationid: conversationId,
        limitfrom: limitFrom,
        limitnum: oneMore(limitNum, limitNum),
        includecontactrequests: !!includeContactRequests,
        includeprivacyinfo: true,
      },
      {
        cacheKey: this.getCacheKeyForConversationMembers(me, conversationId),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      },
    );
    const { items, canLoadMore } = pageOf(members, limitNum);
    return { members: items, canLoadMore };
  }

  /** Makes all answers old that show what the user and somebody else are to each other. */
  async invalidateAllMemberInfo(userId: number, site: CoreSite): Promise<void> {
    const id = site.getId();
    // Two entries are stored under the id of the conversation, which cannot be derived from the
    // person. It has to be looked up before they can be made old.
    const invalidateConversation = async (): Promise<void> => {
      // A stored answer is preferred, as the last argument says, because nothing but the id is
      // needed. The undefined before it leaves the user to be the site's own.
      const { id: conversationId } = await this.getConversationBetweenUsers(
        userId,
        false,
        false,
        0,
        1,
        0,
        2,
        true,
        id,
        undefined,
        true,
      );
      await Promise.all([
        this.invalidateConversation(conversationId, id),
        this.invalidateConversationMembers(conversationId, id),
      ]);
    };
    // The lists of conversations belong here because they carry the name, picture and blocked
    // state of the other person. The work starts all at once, and the lookup is the one part whose
    // failure is ignored.
    await CoreUtils.allPromises([
      this.invalidateMemberInfo(userId, id),
      this.invalidateUserContacts(id),
      this.invalidateBlockedContactsCache(id),
      this.invalidateContactRequestsCache(id),
      this.invalidateConversations(id),
      CoreUtils.ignoreErrors(invalidateConversation()), // this fails if the two have no conversation
    ]);
  }
}

function tell(change: AddonMessagesMemberInfoChange, site: CoreSite): void {
  // The id of the site goes along, so that listeners can tell changes on one site from those on
  // another.
  CoreEvents.trigger(ADDON_MESSAGES_MEMBER_INFO_CHANGED, change, site.getId());
}

/** Remembers names and pictures, for when there is no connection. */
export function storeUsers(
  users: Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>[],
  siteId?: string,
): void {
  // Nobody waits for this and errors are dropped: it must neither delay nor fail the read that
  // supplied the people.
  void CoreUtils.ignoreErrors(CoreUser.storeUsers(users, siteId));
}

/**
 * Shared by the contacts and the requests. Their keys hold no user id, so this reads for the
 * site's own user and takes no other.
 */
async function readPeople(
  name: string,
  cacheKey: string,
  limitFrom: number,
  limitNum: number,
  siteId?: string,
  onlyCache?: boolean,
): Promise<{ items: AddonMessagesConversationMember[]; canLoadMore: boolean }> {
  const site = await CoreSites.getSite(siteId);
  const people = await site.read<AddonMessagesConversationMember[]>(
    name,
    { userid: site.getUserId(), limitfrom: limitFrom, limitnum: oneMore(limitNum) },
    { cacheKey, updateFrequency: CoreSiteUpdateFrequency.OFTEN, ...(onlyCache && ONLY_CACHE) },
  );
  // An answer without a list stores nobody instead of failing here.
  storeUsers(people ?? [], site.getId());
  return pageOf(people, limitNum);
}
