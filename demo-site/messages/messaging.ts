import { preferencesOf } from '../data/profiles';
import type { SiteUser } from '../data/users';
import type { CallContext } from '../function';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { addPractice } from './practice';

export const INDIVIDUAL = 1;
export const GROUP = 2;
export const SELF = 3;
/** How long people take to answer, in milliseconds. */
export const ANSWERS_AFTER = 6000;

export interface SiteMessage {
  id: number;
  useridfrom: number;
  text: string;
  /** In seconds. */
  timecreated: number;
  /** Ids of those who have deleted it. */
  deletedFor?: Set<number>;
}

export interface SiteConversation {
  id: number;
  type: number;
  name: string;
  subname?: string;
  members: number[];
  /** The oldest first. */
  messages: SiteMessage[];
  /** Id of the last message that each member has read. */
  readUntil: Map<number, number>;
  favouriteOf: Set<number>;
  mutedBy: Set<number>;
}

/** What people write to one another, and what they are to each other. Pairs are written as "1:2". */
export interface SiteMessaging {
  conversations: SiteConversation[];
  /** Smaller id first. */
  contacts: Set<string>;
  /** Who has asked, then who was. */
  requests: Set<string>;
  /** Who has blocked, then whom. */
  blocked: Set<string>;
  answers: { conversation: SiteConversation; from: number; text: string; due: number }[];
  lastMessageId: number;
}

const messaging = (): SiteMessaging =>
  ({ conversations: [], contacts: new Set(), requests: new Set(), blocked: new Set(), answers: [], lastMessageId: 0 });

/** All of it as it is now: answers that are due have arrived. */
export function messagingOf(site: DemoSite): SiteMessaging {
  const state = site.state(messaging);
  if (!state.conversations.length) addPractice(site, state);
  const due = state.answers.filter((answer) => answer.due <= site.now());
  state.answers = state.answers.filter((answer) => !due.includes(answer));
  for (const { conversation, from, text, due: time } of due) addMessage(state, conversation, from, text, time / 1000);
  return state;
}

export const contactKey = (one: number, other: number): string => `${Math.min(one, other)}:${Math.max(one, other)}`;

export function addConversation(state: SiteMessaging, type: number, members: number[], name = '', subname?: string): SiteConversation {
  const conversation: SiteConversation = {
    id: state.conversations.length + 1, type, name, subname, members, messages: [], readUntil: new Map(), favouriteOf: new Set(), mutedBy: new Set(),
  };
  state.conversations.push(conversation);
  return conversation;
}

/** @param time In seconds. */
export function addMessage(state: SiteMessaging, conversation: SiteConversation, useridfrom: number, text: string, time: number): SiteMessage {
  const message = { id: ++state.lastMessageId, useridfrom, text, timecreated: Math.floor(time) };
  conversation.messages.push(message);
  conversation.readUntil.set(useridfrom, message.id);
  return message;
}

/** The conversation with somebody, or with oneself; made when there is none and `create` is given. */
export function findBetween(state: SiteMessaging, one: number, other: number, create?: boolean): SiteConversation | undefined {
  const type = one === other ? SELF : INDIVIDUAL;
  const found = state.conversations.find((conversation) => conversation.type === type && conversation.members.includes(one) && conversation.members.includes(other));
  return found ?? (create ? addConversation(state, type, one === other ? [one] : [one, other]) : undefined);
}

/** @throws SiteRefusal When the user isn't in it. */
export function enterConversation(id: number, { site, user }: CallContext): SiteConversation {
  const conversation = messagingOf(site).conversations.find((candidate) => candidate.id === id);
  if (!conversation?.members.includes(user.id)) throw new SiteRefusal('nopermissions', 'You are not part of this conversation.');
  return conversation;
}

export const visibleMessages = ({ messages }: SiteConversation, userId: number): SiteMessage[] => messages.filter(({ deletedFor }) => !deletedFor?.has(userId));

export function countUnread(conversation: SiteConversation, userId: number): number {
  const readUntil = conversation.readUntil.get(userId) ?? 0;
  let count = 0;
  for (let index = conversation.messages.length - 1; index >= 0 && conversation.messages[index].id > readUntil; index--) {
    const { useridfrom, deletedFor } = conversation.messages[index];
    if (useridfrom !== userId && !deletedFor?.has(userId)) count++;
  }
  return count;
}

/** Why a user can't write to somebody, if so. */
export function findObstacle(site: DemoSite, from: SiteUser, to: SiteUser): 'blocked' | 'requirescontact' | 'stranger' | undefined {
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

/** Teachers are heard whether one likes it or not. */
export const mayAlwaysWrite = (site: DemoSite, { isAdmin, username }: SiteUser): boolean =>
  !!isAdmin || site.courses.some(({ teachers }) => teachers.includes(username));
