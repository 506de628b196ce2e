import { preferencesOf } from '../data/profiles';
import type { SiteUser } from '../data/users';
import type { CallContext } from '../function';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { addPractice } from './practice';

export const INDIVIDUAL = 1;
export const GROUP = 2;
export const SELF = 3;
/** How long it takes until other users answer, in milliseconds. */
export const ANSWERS_AFTER = 6000;

export interface SiteMessage {
  id: number;
  useridfrom: number;
  text: string;
  /** In seconds. */
  timecreated: number;
  /** Ids of the users who have deleted the message. */
  deletedFor?: Set<number>;
}

export interface SiteConversation {
  id: number;
  type: number;
  name: string;
  subname?: string;
  members: number[];
  /** The oldest message comes first. */
  messages: SiteMessage[];
  /** Id of the last message that each member has read. */
  readUntil: Map<number, number>;
  favouriteOf: Set<number>;
  mutedBy: Set<number>;
}

/** All messages and contacts. Two users are written as "1:2". */
export interface SiteMessaging {
  conversations: SiteConversation[];
  /** Pairs of users who are contacts. The smaller id comes first. */
  contacts: Set<string>;
  /** Contact requests: the user who has asked comes first. */
  requests: Set<string>;
  /** Blocked users: the user who has blocked the other one comes first. */
  blocked: Set<string>;
  answers: { conversation: SiteConversation; from: number; text: string; due: number }[];
  lastMessageId: number;
}

const messaging = (): SiteMessaging => ({
  conversations: [],
  contacts: new Set(),
  requests: new Set(),
  blocked: new Set(),
  answers: [],
  lastMessageId: 0,
});

/** All messages and contacts, including answers of other users that have become due by now. */
export function messagingOf(site: DemoSite): SiteMessaging {
  const state = site.state(messaging);
  if (!state.conversations.length) addPractice(site, state);
  const due = state.answers.filter((answer) => answer.due <= site.now());
  state.answers = state.answers.filter((answer) => !due.includes(answer));
  for (const { conversation, from, text, due: time } of due) addMessage(state, conversation, from, text, time / 1000);
  return state;
}

export const contactKey = (one: number, other: number): string => `${Math.min(one, other)}:${Math.max(one, other)}`;

export function addConversation(
  state: SiteMessaging,
  type: number,
  members: number[],
  name = '',
  subname?: string,
): SiteConversation {
  const conversation: SiteConversation = {
    id: state.conversations.length + 1,
    type,
    name,
    subname,
    members,
    messages: [],
    readUntil: new Map(),
    favouriteOf: new Set(),
    mutedBy: new Set(),
  };
  state.conversations.push(conversation);
  return conversation;
}

/** @param time Time in seconds. */
export function addMessage(
  state: SiteMessaging,
  conversation: SiteConversation,
  useridfrom: number,
  text: string,
  time: number,
): SiteMessage {
  const message = { id: ++state.lastMessageId, useridfrom, text, timecreated: Math.floor(time) };
  conversation.messages.push(message);
  conversation.readUntil.set(useridfrom, message.id);
  return message;
}

/**
 * The conversation between two users, or that of a user with themselves. With `create`, it is created if it doesn't
 * exist.
 */
export function findBetween(
  state: SiteMessaging,
  one: number,
  other: number,
  create?: boolean,
): SiteConversation | undefined {
  const type = one === other ? SELF : INDIVIDUAL;
  const found = state.conversations.find(
    (conversation) =>
      conversation.type === type && conversation.members.includes(one) && conversation.members.includes(other),
  );
  return found ?? (create ? addConversation(state, type, one === other ? [one] : [one, other]) : undefined);
}

/** @throws SiteRefusal If the user is not a member of the conversation. */
export function enterConversation(id: number, { site, user }: CallContext): SiteConversation {
  const conversation = messagingOf(site).conversations.find((candidate) => candidate.id === id);
  if (!conversation?.members.includes(user.id))
    throw new SiteRefusal('nopermissions', 'You are not part of this conversation.');
  return conversation;
}

export const visibleMessages = ({ messages }: SiteConversation, userId: number): SiteMessage[] =>
  messages.filter(({ deletedFor }) => !deletedFor?.has(userId));

export function countUnread(conversation: SiteConversation, userId: number): number {
  const readUntil = conversation.readUntil.get(userId) ?? 0;
  let count = 0;
  for (
    let index = conversation.messages.length - 1;
    index >= 0 && conversation.messages[index].id > readUntil;
    index--
  ) {
    const { useridfrom, deletedFor } = conversation.messages[index];
    if (useridfrom !== userId && !deletedFor?.has(userId)) count++;
  }
  return count;
}

/** Why a user can't write to another one, if so. */
export function findObstacle(
  site: DemoSite,
  from: SiteUser,
  to: SiteUser,
): 'blocked' | 'requirescontact' | 'stranger' | undefined {
  const state = messagingOf(site);
  const isContact = state.contacts.has(contactKey(from.id, to.id));
  if (state.blocked.has(`${to.id}:${from.id}`) && !mayAlwaysWrite(site, from)) return 'blocked';
  const privacy = preferencesOf(site, to.id).get('message_blocknoncontacts') ?? '0';
  if (from.id === to.id || isContact || privacy === '2' || mayAlwaysWrite(site, from)) return undefined;
  if (privacy === '1') return 'requirescontact';
  const shareCourse = site.courses.some(({ students, teachers }) => {
    const people = [...students, ...teachers];
    return people.includes(from.username) && people.includes(to.username);
  });
  return shareCourse ? undefined : 'stranger';
}

/** Teachers can always write, even if the other user only accepts messages from contacts. */
export const mayAlwaysWrite = (site: DemoSite, { isAdmin, username }: SiteUser): boolean =>
  !!isAdmin || site.courses.some(({ teachers }) => teachers.includes(username));
