/*
 * Answers the app's calls about conversations: listing, paging, sending, marking as read,
 * favourites, muting and deleting. Handlers that are given a user id check first that it is the
 * caller's, then look up the conversation or message and read or change it in place. Favourites,
 * muting, reading and deleting for oneself are stored under the user's id on shared objects, so
 * other members keep their own view. Deleting for all users takes the message itself out of the
 * conversation.
 */
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { contacts } from '../messages/contacts';
import { describeConversation, describeMember, describeMessage } from '../messages/describe';
import { devices } from '../messages/devices';
import {
  countUnread,
  enterConversation,
  findBetween,
  GROUP,
  INDIVIDUAL,
  messagingOf,
  SELF,
  type SiteConversation,
  type SiteMessage,
  visibleMessages,
} from '../messages/messaging';
import { oldMessages } from '../messages/old-messages';
import { checkMayWrite, send } from '../messages/sending';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';

/**
 * A group is listed even while it is empty. Other conversations need a visible message, so one
 * whose messages the user has all deleted leaves the lists and the counts.
 */
const own = (site: DemoSite, userId: number): SiteConversation[] =>
  messagingOf(site).conversations.filter(
    (conversation) =>
      conversation.members.includes(userId) &&
      (conversation.type === GROUP || visibleMessages(conversation, userId).length),
  );

/**
 * Favourites are left out of the counts by type, so each conversation is counted once: three
 * individual ones with one favourite among them give favourites 1 and individual 2.
 */
const countBy = (conversations: SiteConversation[], userId: number) => {
  const count = (type: number): number =>
    conversations.filter((conversation) => conversation.type === type && !conversation.favouriteOf.has(userId)).length;
  return {
    favourites: conversations.filter(({ favouriteOf }) => favouriteOf.has(userId)).length,
    types: { [INDIVIDUAL]: count(INDIVIDUAL), [GROUP]: count(GROUP), [SELF]: count(SELF) },
  };
};

const view = { messageoffset: int, messagelimit: int, newestmessagesfirst: flag };
const fullView = {
  includecontactrequests: flag,
  includeprivacyinfo: flag,
  memberoffset: int,
  memberlimit: int,
  ...view,
};

/** @throws SiteRefusal If the id is that of another user. */
function checkOwn(userId: number, { user }: CallContext): void {
  if (userId !== user.id) throw new SiteRefusal('nopermissions', 'These are the messages of somebody else.');
}

/** Makes a function that changes a setting of the user for some conversations. */
const change = <Name extends string>(name: Name, apply: (conversation: SiteConversation, userId: number) => void) =>
  siteFunction({ userid: int, [name]: listOf(int) }, (params, context) => {
    checkOwn(params['userid'], context);
    // Changes are applied one by one, so if an id is refused, those before it have already been
    // changed. The cast is needed because the computed parameter name loses its type.
    for (const id of params[name] as number[]) apply(enterConversation(id, context), context.user.id);
    return [];
  });

/**
 * The spreads of contacts, oldMessages and devices stand last, so a function of the same name in
 * them would replace one written here.
 */
export const messages: SiteFunctions = {
  core_message_get_conversations: siteFunction(
    {
      userid: int,
      limitfrom: int,
      limitnum: int,
      type: optional(int),
      favourites: optional(flag),
      mergeself: optional(flag),
    },
    ({ userid, limitfrom, limitnum, type, favourites, mergeself }, context) => {
      checkOwn(userid, context);
      // The visible messages run from old to new, so the last one dates the conversation. An empty
      // group counts as 0 and sorts to the end.
      const newest = (conversation: SiteConversation): number =>
        visibleMessages(conversation, userid).at(-1)?.timecreated ?? 0;
      // No type means all types, and mergeself adds the self conversation to the individual ones.
      // For favourites, false differs from undefined: it asks for those that are not favourites.
      // Equal times are settled by the higher id, which keeps the pages stable.
      const found = own(context.site, userid)
        .filter(
          (conversation) =>
            !type || conversation.type === type || (mergeself && type === INDIVIDUAL && conversation.type === SELF),
        )
        .filter(({ favouriteOf }) => favourites === undefined || favouriteOf.has(userid) === favourites)
        .sort((a, b) => newest(b) - newest(a) || b.id - a.id);
      return {
        conversations: found
          .slice(limitfrom, limitfrom + limitnum)
          .map((conversation) => describeConversation(conversation, context)),
      };
    },
  ),

  core_message_get_conversation: siteFunction(
    { userid: int, conversationid: int, ...fullView },
    ({ userid, conversationid, ...options }, context) => {
      checkOwn(userid, context);
      return describeConversation(enterConversation(conversationid, context), context, options);
    },
  ),

  core_message_get_conversation_between_users: siteFunction(
    { userid: int, otheruserid: int, ...fullView },
    ({ userid, otheruserid, ...options }, context) => {
      checkOwn(userid, context);
      const conversation = findBetween(messagingOf(context.site), userid, otheruserid);
      if (!conversation) throw new SiteRefusal('errorconversationdoesnotexist', 'Conversation does not exist');
      return describeConversation(conversation, context, options);
    },
  ),

  core_message_get_self_conversation: siteFunction({ userid: int, ...view }, ({ userid, ...options }, context) => {
    checkOwn(userid, context);
    // The assertion relies on every user having a conversation with themselves; there is no
    // refusal for a missing one.
    return describeConversation(findBetween(messagingOf(context.site), userid, userid, true)!, context, options);
  }),

  core_message_get_conversation_messages: siteFunction(
    { currentuserid: int, convid: int, limitfrom: int, limitnum: int, newest: flag, timefrom: int },
    ({ currentuserid, convid, limitfrom, limitnum, newest, timefrom }, context) => {
      checkOwn(currentuserid, context);
      const found = visibleMessages(enterConversation(convid, context), currentuserid).filter(
        ({ timecreated }) => timecreated >= timefrom,
      );
      // Reversing in place is fine because filter has made a new array. It must come before the
      // slice, so that offsets count from the newest: of 10 messages, limitfrom 0 and limitnum 3
      // give the last three, newest first.
      if (newest) found.reverse();
      // A limitnum of 0 means everything from limitfrom on.
      const page = limitnum ? found.slice(limitfrom, limitfrom + limitnum) : found.slice(limitfrom);
      // The answer describes just the senders on this page, each once, and not all members.
      const senders = [...new Set(page.map(({ useridfrom }) => useridfrom))];
      return {
        id: convid,
        members: senders.map((id) => describeMember(id, context)),
        messages: page.map(describeMessage),
      };
    },
  ),

  core_message_get_conversation_members: siteFunction(
    {
      userid: int,
      conversationid: int,
      limitfrom: int,
      limitnum: int,
      includecontactrequests: flag,
      includeprivacyinfo: flag,
    },
    ({ userid, conversationid, limitfrom, limitnum, ...options }, context) => {
      checkOwn(userid, context);
      // With limitnum 0 the end is undefined, so slice takes all the remaining members.
      return enterConversation(conversationid, context)
        .members.slice(limitfrom, limitnum ? limitfrom + limitnum : undefined)
        .map((id) => describeMember(id, context, options));
    },
  ),

  core_message_send_messages_to_conversation: siteFunction(
    { conversationid: int, messages: listOf(recordOf({ text, textformat: int })) },
    ({ conversationid, messages: added }, context) => {
      const conversation = enterConversation(conversationid, context);
      // Checked once before the first message is sent, so a refusal leaves nothing half sent.
      checkMayWrite(conversation, context);
      return added.map((message) => describeMessage(send(conversation, message.text, context)));
    },
  ),

  core_message_mark_all_conversation_messages_as_read: siteFunction(
    { userid: int, conversationid: int },
    ({ userid, conversationid }, context) => {
      checkOwn(userid, context);
      const { messages: all, readUntil } = enterConversation(conversationid, context);
      // Reading is stored as the id of the last message, including any that this user has deleted.
      // An empty conversation stores 0.
      readUntil.set(userid, all.at(-1)?.id ?? 0);
      return null;
    },
  ),

  core_message_set_favourite_conversations: change('conversations', ({ favouriteOf }, userId) =>
    favouriteOf.add(userId),
  ),
  core_message_unset_favourite_conversations: change('conversations', ({ favouriteOf }, userId) =>
    favouriteOf.delete(userId),
  ),
  core_message_mute_conversations: change('conversationids', ({ mutedBy }, userId) => mutedBy.add(userId)),
  core_message_unmute_conversations: change('conversationids', ({ mutedBy }, userId) => mutedBy.delete(userId)),
  core_message_delete_conversations_by_id: change('conversationids', ({ messages: all }, userId) => {
    // The set is created at the first deletion. Only the messages that exist now are marked, so a
    // later one brings the conversation back into the user's lists.
    for (const message of all) (message.deletedFor ??= new Set()).add(userId);
  }),

  core_message_delete_message: siteFunction(
    { messageid: int, userid: int, read: optional(flag) },
    ({ messageid, userid }, context) => {
      checkOwn(userid, context);
      const { message } = findMessage(messageid, context);
      (message.deletedFor ??= new Set()).add(userid);
      return { status: true, warnings: [] };
    },
  ),

  core_message_delete_message_for_all_users: siteFunction(
    { messageid: int, userid: int },
    ({ messageid, userid }, context) => {
      checkOwn(userid, context);
      const { conversation, message } = findMessage(messageid, context);
      // The permission is read from the same description that the app gets, so what the app offers
      // and what is allowed here can't drift apart.
      if (!describeConversation(conversation, context).candeletemessagesforallusers)
        throw new SiteRefusal('nopermissions', "You can't do that.");
      // indexOf compares by identity, so findMessage has to return the stored object. For a copy
      // it would give -1, and splice would then remove the last message.
      conversation.messages.splice(conversation.messages.indexOf(message), 1);
      return [];
    },
  ),

  core_message_get_conversation_counts: siteFunction({}, (_, { site, user }) => countBy(own(site, user.id), user.id)),
  core_message_get_unread_conversation_counts: siteFunction({}, (_, { site, user }) =>
    countBy(
      own(site, user.id).filter((conversation) => countUnread(conversation, user.id)),
      user.id,
    ),
  ),

  ...contacts,
  ...oldMessages,
  ...devices,
};

/** @throws SiteRefusal If the user has no such message. */
function findMessage(
  id: number,
  { site, user }: CallContext,
): { conversation: SiteConversation; message: SiteMessage } {
  // Searching only what the user can see gives a hidden message the same refusal as an unknown id,
  // and nobody can reach into a conversation they aren't in.
  for (const conversation of own(site, user.id)) {
    const message = visibleMessages(conversation, user.id).find((candidate) => candidate.id === id);
    if (message) return { conversation, message };
  }
  throw missingRecord('messages');
}
