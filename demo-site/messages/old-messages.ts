/*
 * Answers the older message and contact calls from the same state that conversations use. Reading
 * calls start from the individual conversations of the user and turn them into flat lists of
 * messages, counts or people. Sending checks the permission first, then finds or creates the
 * conversation, and leaves the storing to send. Contacts and blocks are changed directly in the
 * sets of the messaging state, where the key of a contact is sorted and that of a block starts
 * with the user who blocks.
 */
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { describeMember } from './describe';
import {
  contactKey,
  countUnread,
  findBetween,
  INDIVIDUAL,
  messagingOf,
  type SiteConversation,
  visibleMessages,
} from './messaging';
import { checkMayWrite, send } from './sending';

/**
 * Leaves out groups and conversations of users with themselves. The functions below rely on this
 * when they look for the one other member.
 */
const individual = ({ site, user }: CallContext): SiteConversation[] =>
  messagingOf(site).conversations.filter(({ type, members }) => type === INDIVIDUAL && members.includes(user.id));

/** Makes a function that changes the contacts of the user. */
const change = (apply: (userId: number, context: CallContext) => void, answer: [] | null) =>
  siteFunction({ userids: listOf(int) }, ({ userids }, context) => {
    // The result of apply is ignored, so the callers can pass Set operations directly. An id that
    // occurs twice does no harm, as adding or deleting it again changes nothing.
    userids.forEach((id) => apply(id, context));
    return answer;
  });

/** Functions from the time before there were conversations. Newer sites still have them. */
export const oldMessages: SiteFunctions = {
  core_message_get_messages: siteFunction(
    {
      useridto: int,
      useridfrom: int,
      type: oneOf('conversations', 'notifications', 'both'),
      read: flag,
      newestfirst: flag,
      limitfrom: int,
      limitnum: int,
    },
    ({ useridto, useridfrom, read, limitfrom, limitnum }, context) => {
      const { site, user } = context;
      // One side has to be the user. The other may be 0, which the filter below takes as
      // "anybody": for user 5, useridto 5 and useridfrom 0 gives everything that others have
      // written to them.
      if (![useridto, useridfrom].includes(user.id))
        throw new SiteRefusal('accessdenied', 'These are the messages of other people.');
      const found = individual(context)
        .flatMap((conversation) =>
          visibleMessages(conversation, user.id).map((message) => {
            // Messages only store their sender, so the recipient is the member who didn't write
            // this one.
            const to = conversation.members.find((id) => id !== message.useridfrom)!;
            // Read means read by the recipient, even when the caller is the sender. If the
            // recipient's mark is 7, message 7 is read and message 8 is not. Without a mark it is
            // unread, as ids start at 1.
            const isRead = message.id <= (conversation.readUntil.get(to) ?? 0);
            return { ...message, useridto: to, isRead };
          }),
        )
        .filter(
          (message) =>
            message.isRead === read &&
            (!useridto || message.useridto === useridto) &&
            (!useridfrom || message.useridfrom === useridfrom),
        )
        .sort((a, b) => b.timecreated - a.timecreated || b.id - a.id);
      // The page is cut after filtering and sorting, so limitfrom counts matching messages from
      // the newest one: 20 and 10 give the 21st to the 30th. The time of reading isn't stored,
      // which is why timeread repeats the time of creation for read messages.
      return {
        messages: found
          .slice(limitfrom, limitfrom + limitnum)
          .map(({ id, useridfrom: from, useridto: to, text: html, timecreated, isRead }) => ({
            id,
            useridfrom: from,
            useridto: to,
            subject: '',
            text: html,
            fullmessage: html,
            smallmessage: html,
            notification: 0,
            timecreated,
            timeread: isRead ? timecreated : null,
            userfromfullname: fullName(site.user(from)),
            usertofullname: fullName(site.user(to)),
          })),
        warnings: [],
      };
    },
  ),

  core_message_send_instant_messages: siteFunction(
    { messages: listOf(recordOf({ touserid: int, text, textformat: optional(int), clientmsgid: optional(text) })) },
    ({ messages: added }, context) =>
      added.map(({ touserid, text: content }) => {
        const { site, user } = context;
        try {
          // This comes before findBetween, so that a refused message doesn't leave an empty
          // conversation behind. The refusal becomes an entry of its own in the answer, and the
          // messages after it are still handled.
          checkMayWrite({ type: INDIVIDUAL, members: [user.id, touserid] }, context);
        } catch (error) {
          return { msgid: -1, errormessage: (error as SiteRefusal).message };
        }
        // With the last argument, a missing conversation is created, so the result is never
        // undefined. If touserid is the user's own id, this is their SELF conversation.
        const conversation = findBetween(messagingOf(site), user.id, touserid, true)!;
        const message = send(conversation, content, context);
        return {
          msgid: message.id,
          text: message.text,
          timecreated: message.timecreated,
          conversationid: conversation.id,
          useridfrom: user.id,
          candeletemessagesforallusers: false,
        };
      }),
  ),

  core_message_mark_message_read: siteFunction({ messageid: int, timeread: optional(int) }, ({ messageid }) => ({
    messageid,
    warnings: [],
  })),
  core_message_mark_all_messages_as_read: siteFunction(
    { useridto: int, useridfrom: optional(int) },
    ({ useridfrom }, context) => {
      for (const { members, messages, readUntil } of individual(context)) {
        // Moves the mark to the newest message, or to 0 if there is none, which countUnread treats
        // like a missing mark. Without useridfrom, this happens in all individual conversations of
        // the user.
        if (!useridfrom || members.includes(useridfrom)) readUntil.set(context.user.id, messages.at(-1)?.id ?? 0);
      }
      return true;
    },
  ),
  core_message_get_unread_conversations_count: siteFunction(
    { useridto: int },
    (_, context) => individual(context).filter((conversation) => countUnread(conversation, context.user.id)).length,
  ),

  core_message_get_contacts: siteFunction({}, (_, context) => {
    const { site, user } = context;
    const { contacts, blocked } = messagingOf(site);
    const known = site.users
      .filter(({ id }) => contacts.has(contactKey(id, user.id)) && id !== user.id)
      .map(({ id }) => describeMember(id, context));
    // Strangers are people with unread messages for the user who are neither contacts nor blocked
    // by the user. Once the messages are read, they drop out of this list.
    const strangers = individual(context)
      .filter((conversation) => countUnread(conversation, user.id))
      .map(({ members }) => members.find((id) => id !== user.id)!)
      .filter((id) => !contacts.has(contactKey(id, user.id)) && !blocked.has(`${user.id}:${id}`));
    return {
      online: known.filter(({ isonline }) => isonline),
      offline: known.filter(({ isonline }) => !isonline),
      strangers: strangers.map((id) => describeMember(id, context)),
    };
  }),
  core_message_get_blocked_users: siteFunction({ userid: int }, (_, context) => ({
    users: context.site.users
      .filter(({ id }) => messagingOf(context.site).blocked.has(`${context.user.id}:${id}`))
      .map(({ id }) => describeMember(id, context)),
    warnings: [],
  })),
  core_message_search_contacts: siteFunction(
    { searchtext: text, onlymycourses: optional(flag) },
    ({ searchtext }, context) =>
      context.site.users
        .filter((person) => fullName(person).toLowerCase().includes(searchtext.toLowerCase()) && !person.loginProblem)
        .map(({ id }) => describeMember(id, context)),
  ),

  core_message_create_contacts: change(
    (id, { site, user }) => messagingOf(site).contacts.add(contactKey(id, user.id)),
    [],
  ),
  core_message_delete_contacts: change(
    (id, { site, user }) => messagingOf(site).contacts.delete(contactKey(id, user.id)),
    null,
  ),
  core_message_block_contacts: change((id, { site, user }) => messagingOf(site).blocked.add(`${user.id}:${id}`), []),
  core_message_unblock_contacts: change(
    (id, { site, user }) => messagingOf(site).blocked.delete(`${user.id}:${id}`),
    null,
  ),
};
