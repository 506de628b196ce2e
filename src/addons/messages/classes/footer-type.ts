import type { AddonMessagesConversationMember } from '../types';

/** What stands below a conversation: the form, or why one can't write. */
export type AddonMessagesFooterType =
  'message' | 'blocked' | 'requestReceived' | 'requestSent' | 'requiresContact' | 'unable';

export interface AddonMessagesFooter {
  type: AddonMessagesFooterType;
  /** Whether the user has asked the other person to be a contact, or the other way round. */
  requestContactSent: boolean;
  requestContactReceived: boolean;
}

/** @param member The other person. None in groups. */
export function getFooter(
  member: AddonMessagesConversationMember | undefined,
  currentUserId: number,
): AddonMessagesFooter {
  const hasRequest = (from?: number, to?: number): boolean =>
    !!member &&
    !member.iscontact &&
    !!member.contactrequests?.some(({ userid, requesteduserid }) => userid === from && requesteduserid === to);
  const requestContactSent = hasRequest(currentUserId, member?.id);
  const requestContactReceived = hasRequest(member?.id, currentUserId);
  return {
    type: getType(member, requestContactSent, requestContactReceived),
    requestContactSent,
    requestContactReceived,
  };
}

function getType(
  member: AddonMessagesConversationMember | undefined,
  requestContactSent: boolean,
  requestContactReceived: boolean,
): AddonMessagesFooterType {
  if (!member) return 'message';
  if (member.isblocked) return 'blocked';
  if (requestContactReceived) return 'requestReceived';
  if (member.canmessage) return 'message';
  if (requestContactSent) return 'requestSent';
  return member.requirescontact ? 'requiresContact' : 'unable';
}
