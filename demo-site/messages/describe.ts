/*
 * Describes members, messages and conversations from the viewpoint of the user who makes the call.
 * A conversation is cut down to the requested messages and members, which then go through
 * describeMessage and describeMember, and the options for members are passed along. Blocks,
 * contacts and requests are looked up in the shared messaging state by the same keys with which
 * the contact functions store them. Nothing is changed here.
 */
import { profileOf } from '../data/profiles';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import type { CallContext } from '../function';
import { pictureUrl } from '../functions/user';
import {
  contactKey,
  countUnread,
  findObstacle,
  GROUP,
  mayAlwaysWrite,
  messagingOf,
  type SiteConversation,
  type SiteMessage,
  visibleMessages,
} from './messaging';

/**
 * The limit is exclusive: a lastSeen of 299 counts as online, 300 does not.
 */
const ONLINE = 300;

export interface MemberOptions {
  includecontactrequests?: boolean;
  includeprivacyinfo?: boolean;
}

/** What a user can see of another one. */
export function describeMember(
  id: number,
  context: CallContext,
  { includecontactrequests, includeprivacyinfo }: MemberOptions = {},
) {
  const { site, user } = context;
  const member = site.user(id);
  const state = messagingOf(site);
  const picture = pictureUrl(member, context);
  // Without a lastSeen in the profile, Infinity makes the member offline.
  const { lastSeen = Infinity } = profileOf(member.username);
  // Privacy fields are null unless they were asked for. Requests are looked up in both directions,
  // and their ids are just positions in this result, starting at 1.
  return {
    id,
    fullname: fullName(member),
    profileurl: `${site.url}/user/profile.php?id=${id}`,
    profileimageurl: picture,
    profileimageurlsmall: picture,
    isonline: lastSeen < ONLINE,
    showonlinestatus: true,
    isdeleted: false,
    isblocked: state.blocked.has(`${user.id}:${id}`),
    iscontact: state.contacts.has(contactKey(user.id, id)),
    ...(includeprivacyinfo
      ? privacyOf(member, context)
      : { canmessage: null, canmessageevenifblocked: null, requirescontact: null }),
    contactrequests: !includecontactrequests
      ? []
      : [
          [user.id, id],
          [id, user.id],
        ]
          .filter(([from, to]) => state.requests.has(`${from}:${to}`))
          .map(([userid, requesteduserid], index) => ({ id: index + 1, userid, requesteduserid, timecreated: 0 })),
  };
}

function privacyOf(member: SiteUser, { site, user }: CallContext) {
  // One obstacle at most is reported, so requirescontact is true only if that is the reason why
  // the user cannot write.
  const obstacle = findObstacle(site, user, member);
  return {
    canmessage: !obstacle,
    canmessageevenifblocked: mayAlwaysWrite(site, member),
    requirescontact: obstacle === 'requirescontact',
  };
}

export const describeMessage = ({ id, useridfrom, text, timecreated }: SiteMessage) => ({
  id,
  useridfrom,
  text,
  timecreated,
});

export interface ConversationOptions extends MemberOptions {
  messageoffset?: number;
  messagelimit?: number;
  memberoffset?: number;
  memberlimit?: number;
}

export function describeConversation(
  conversation: SiteConversation,
  context: CallContext,
  options: ConversationOptions = {},
) {
  const { site, user } = context;
  const { id, type, name, subname = null, members } = conversation;
  // By default, one message is given and memberlimit is 0, which selects the short form of the
  // member list. With a limit, a group leaves out the user: members 1, 2 and 3 with limit 2 give 1
  // and 3 for user 2.
  const { messageoffset = 0, messagelimit = 1, memberoffset = 0, memberlimit = 0 } = options;
  // Offsets count from the end of the conversation, so offset 0 is its last message. The reversal
  // happens in place, so the array must not be the stored one.
  const messages = visibleMessages(conversation, user.id)
    .reverse()
    .slice(messageoffset, messageoffset + messagelimit);
  // Counts over the whole conversation and not just the messages selected above.
  const unreadcount = countUnread(conversation, user.id);
  // lists of conversations only contain the user who has written last, not all members of a group
  const shown = memberlimit
    ? members.filter((member) => type !== GROUP || member !== user.id).slice(memberoffset, memberoffset + memberlimit)
    : type === GROUP
      ? messages.map(({ useridfrom }) => useridfrom)
      : members.filter((member) => members.length === 1 || member !== user.id);
  // An unread count of 0 is sent as null, with isread set. The member count covers everybody, even
  // if fewer members are listed.
  return {
    id,
    type,
    name: toHtml(name),
    subname: subname && toHtml(subname),
    imageurl: null,
    membercount: members.length,
    isfavourite: conversation.favouriteOf.has(user.id),
    ismuted: conversation.mutedBy.has(user.id),
    isread: !unreadcount,
    unreadcount: unreadcount || null,
    candeletemessagesforallusers: !!user.isAdmin || (type === GROUP && mayAlwaysWrite(site, user)),
    members: shown.map((member) => describeMember(member, context, options)),
    messages: messages.map(describeMessage),
  };
}
