/*
 * Answers the app's calls about contacts, contact requests, blocked users, searches and message
 * preferences. The relations between users are sets of strings in the state that messagingOf
 * returns for the site: a contact is one key for both users, while requests and blocks have a
 * direction, with the acting user's id first. A request is added by one user and later taken out
 * by the other, who either confirms it, which creates the contact, or declines it. The handlers
 * act for the user of the call context. People are described by describeMember, mostly after they
 * have been looked up as ids.
 */
import { preferencesOf } from '../data/profiles';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { describeMember } from './describe';
import { contactKey, GROUP, INDIVIDUAL, messagingOf, visibleMessages } from './messaging';

/**
 * Start of the preference names; the state, such as "enabled" or "loggedin", is appended after an
 * underscore.
 */
const PREFERENCE = 'message_provider_kestro_instantmessage';
/**
 * The keys are the names that are stored in preferences, and the values are the labels that users
 * see.
 */
const PROCESSORS = { popup: 'Web', email: 'Email', airnotifier: 'Mobile' };
const page = { userid: int, limitfrom: int, limitnum: int };

/**
 * A count of 0 means no limit: from 10 with count 5 gives the items 10 to 14, and with count 0
 * everything from item 10 on.
 */
const slice = <T>(items: T[], from: number, count: number): T[] => items.slice(from, count ? from + count : undefined);

/**
 * The user can be on either side of a key, so the other side is picked: for user 5, both "3:5" and
 * "5:3" give 3.
 */
function contactIds({ site, user }: CallContext): number[] {
  return [...messagingOf(site).contacts]
    .map((key) => key.split(':').map(Number))
    .filter((pair) => pair.includes(user.id))
    .map(([one, other]) => (one === user.id ? other : one));
}

/**
 * Unlike contacts, requests have a direction. "3:5" was sent by 3 to 5, so it gives 3 for user 5
 * and nothing for user 3.
 */
function requesterIds({ site, user }: CallContext): number[] {
  return [...messagingOf(site).requests]
    .map((key) => key.split(':').map(Number))
    .filter(([, to]) => to === user.id)
    .map(([from]) => from);
}

/** Removes a contact request that the user has received. Fails if there is none. */
function takeRequest(from: number, { site, user }: CallContext): void {
  // Deleting from a set tells whether the key was there, so the check and the removal are a single
  // step.
  if (!messagingOf(site).requests.delete(`${from}:${user.id}`))
    throw new SiteRefusal('invalidrecord', 'There is no such request.');
}

/** Functions for contacts, for the search of users, and for the settings of messages. */
export const contacts: SiteFunctions = {
  core_message_get_member_info: siteFunction(
    { referenceuserid: int, userids: listOf(int), includecontactrequests: flag, includeprivacyinfo: flag },
    ({ userids, ...options }, context) => userids.map((id) => describeMember(id, context, options)),
  ),
  core_message_get_user_contacts: siteFunction(page, ({ limitfrom, limitnum }, context) =>
    slice(
      contactIds(context).map((id) => describeMember(id, context)),
      limitfrom,
      limitnum,
    ),
  ),
  core_message_get_contact_requests: siteFunction(page, ({ limitfrom, limitnum }, context) =>
    slice(
      requesterIds(context).map((id) => describeMember(id, context)),
      limitfrom,
      limitnum,
    ),
  ),
  core_message_get_received_contact_requests_count: siteFunction(
    { userid: int },
    (_, context) => requesterIds(context).length,
  ),

  core_message_create_contact_request: siteFunction(
    { userid: int, requesteduserid: int },
    ({ requesteduserid }, { site, user }) => {
      const { requests } = messagingOf(site);
      // A request to oneself is answered with a warning instead of an error, and nothing is
      // stored.
      if (requesteduserid === user.id)
        return {
          warnings: [
            { item: 'user', itemid: user.id, warningcode: 'cannotrequestself', message: 'You know yourself already.' },
          ],
        };
      // The sender comes first, which requesterIds and takeRequest rely on. Sending the same
      // request again leaves the set as it is.
      requests.add(`${user.id}:${requesteduserid}`);
      return { request: { id: requests.size, userid: user.id, requesteduserid, timecreated: 0 }, warnings: [] };
    },
  ),
  core_message_confirm_contact_request: siteFunction({ userid: int, requesteduserid: int }, ({ userid }, context) => {
    // Here userid is the sender of the request, and the current user is the one who accepts. This
    // step throws if there is no request, so it must come before the contact is added; otherwise
    // users could become contacts without having been asked.
    takeRequest(userid, context);
    messagingOf(context.site).contacts.add(contactKey(userid, context.user.id));
    return { warnings: [] };
  }),
  core_message_decline_contact_request: siteFunction({ userid: int, requesteduserid: int }, ({ userid }, context) => {
    // Only the request goes away; neither a contact nor a block results, so the sender can ask
    // again.
    takeRequest(userid, context);
    return { warnings: [] };
  }),
  core_message_block_user: siteFunction({ userid: int, blockeduserid: int }, ({ blockeduserid }, { site, user }) => {
    // The user who blocks comes first, so "5:3" does not mean that 3 has blocked 5. An existing
    // contact stays in its own set.
    messagingOf(site).blocked.add(`${user.id}:${blockeduserid}`);
    return [];
  }),
  core_message_unblock_user: siteFunction(
    { userid: int, unblockeduserid: int },
    ({ unblockeduserid }, { site, user }) => {
      // Unblocking someone who is not blocked changes nothing and is no error.
      messagingOf(site).blocked.delete(`${user.id}:${unblockeduserid}`);
      return [];
    },
  ),

  core_message_message_search_users: siteFunction(
    { ...page, search: text },
    ({ search, limitfrom, limitnum }, context) => {
      const { site, user } = context;
      const ids = contactIds(context);
      // The search ignores case and looks anywhere in the full name. An empty search matches
      // everybody except the user and people with a login problem.
      const found = site.users.filter(
        (person) =>
          person.id !== user.id &&
          !person.loginProblem &&
          fullName(person).toLowerCase().includes(search.toLowerCase()),
      );
      // Offset and limit apply to each of the two lists separately, so a limit of 20 can give up
      // to 40 people. Only the people on the requested page are described.
      const pageOf = (areContacts: boolean) =>
        slice(
          found.filter(({ id }) => ids.includes(id) === areContacts),
          limitfrom,
          limitnum,
        ).map(({ id }) => describeMember(id, context));
      return { contacts: pageOf(true), noncontacts: pageOf(false) };
    },
  ),
  core_message_data_for_messagearea_search_messages: siteFunction(
    { ...page, search: text },
    ({ search, limitfrom, limitnum }, context) => {
      const { site, user } = context;
      const wanted = search.toLowerCase();
      // Searches what the user can see in conversations other than groups. Tags are removed first,
      // so that a search for "strong" finds the word but not the markup. The result is sorted by
      // message id, highest first, before it is cut into pages.
      const found = messagingOf(site)
        .conversations.filter(({ members, type }) => members.includes(user.id) && type !== GROUP)
        .flatMap((conversation) =>
          visibleMessages(conversation, user.id)
            .filter((message) =>
              message.text
                .replace(/<[^>]+>/g, '')
                .toLowerCase()
                .includes(wanted),
            )
            .map((message) => ({ message, conversation })),
        )
        .sort((a, b) => b.message.id - a.message.id);
      return {
        contacts: slice(found, limitfrom, limitnum).map(({ message, conversation: { id, members, type } }) => {
          // In a conversation between two users, the entry shows the other one. The type that
          // remains after groups are left out has nobody else to show, so the user's own profile
          // is used.
          const other = describeMember(
            type === INDIVIDUAL ? members.find((member) => member !== user.id)! : user.id,
            context,
          );
          return {
            userid: other.id,
            fullname: other.fullname,
            profileimageurl: other.profileimageurl,
            profileimageurlsmall: other.profileimageurlsmall,
            isonline: other.isonline,
            showonlinestatus: other.showonlinestatus,
            isblocked: other.isblocked,
            ismessaging: true,
            isread: true,
            messageid: message.id,
            conversationid: id,
            lastmessage: message.text,
            lastmessagedate: message.timecreated,
            sentfromcurrentuser: message.useridfrom === user.id,
            unreadcount: null,
          };
        }),
      };
    },
  ),

  core_message_get_user_message_preferences: siteFunction({}, (_, { site, user }) => {
    const own = preferencesOf(site, user.id);
    // The preference is a list of names separated by commas. If it was never saved, popup and
    // email are on and airnotifier is off. A saved empty string is kept, and turns all three off.
    const enabled = (state: string): string[] => (own.get(`${PREFERENCE}_${state}`) ?? 'popup,email').split(',');
    // Preferences are read as text, but the app gets this one as a number, with 0 if it was never
    // saved.
    const privacy = Number(own.get('message_blocknoncontacts') ?? 0);
    return {
      blocknoncontacts: privacy,
      entertosend: false,
      warnings: [],
      preferences: {
        userid: user.id,
        disableall: 0,
        processors: [],
        components: [
          {
            displayname: 'System',
            notifications: [
              {
                displayname: 'Personal messages between users',
                preferencekey: PREFERENCE,
                processors: Object.entries(PROCESSORS).map(([name, displayname]) => ({
                  displayname,
                  name,
                  locked: false,
                  userconfigured: 1,
                  enabled: enabled('enabled').includes(name),
                  loggedin: { name: 'loggedin', displayname: 'Online', checked: enabled('loggedin').includes(name) },
                  loggedoff: {
                    name: 'loggedoff',
                    displayname: 'Offline',
                    checked: enabled('loggedoff').includes(name),
                  },
                })),
              },
            ],
          },
        ],
      },
    };
  }),
};
