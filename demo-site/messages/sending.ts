/*
 * Checks and stores new messages, and plans the answers of other members. An answer is only queued
 * here; messagingOf adds it to the conversation when it is next called after the due time. send
 * doesn't check whether the recipient accepts messages, so callers have to run checkMayWrite
 * first.
 */
import type { CallContext } from '../function';
import { clean } from '../functions/comments';
import { SiteRefusal } from '../refusal';
import {
  ANSWERS_AFTER,
  addMessage,
  findObstacle,
  INDIVIDUAL,
  messagingOf,
  type SiteConversation,
  type SiteMessage,
} from './messaging';

const MAX_LENGTH = 4096;
const ANSWERS = [
  'Good to hear!',
  'Let me think about it.',
  'Why not?',
  'I will be there.',
  'Really?',
  'Tell me more tomorrow.',
];

/** Stores a message, and lets another member answer after some time. */
export function send(conversation: SiteConversation, content: string, { site, user }: CallContext): SiteMessage {
  if (!content.trim() || content.length > MAX_LENGTH)
    throw new SiteRefusal('invalidmessage', 'This message is empty or too long.');
  // This also delivers answers that are already due, so they get lower ids than the new message.
  const state = messagingOf(site);
  const html = clean(content).replace(/<br>/g, '<br />');
  const message = addMessage(
    state,
    conversation,
    user.id,
    html.startsWith('<') ? html : `<p>${html}</p>`,
    site.now() / 1000,
  );

  const others = conversation.members.filter((id) => id !== user.id && !state.blocked.has(`${id}:${user.id}`));
  // Message 7 with three candidates picks index 1. Without candidates, the index is NaN and nobody
  // answers.
  const from = others[message.id % others.length];
  // several messages in a row only get one answer
  if (from) {
    state.answers = state.answers.filter((answer) => answer.conversation !== conversation);
    state.answers.push({
      conversation,
      from,
      text: `<p>${ANSWERS[message.id % ANSWERS.length]}</p>`,
      due: site.now() + ANSWERS_AFTER,
    });
  }
  return message;
}

/** @throws SiteRefusal If the other user doesn't accept messages from this one. */
export function checkMayWrite(
  conversation: Pick<SiteConversation, 'type' | 'members'>,
  { site, user }: CallContext,
): void {
  // Groups and conversations with oneself give no other user here, so they pass unchecked.
  const other = conversation.type === INDIVIDUAL && conversation.members.find((id) => id !== user.id);
  if (other && findObstacle(site, user, site.user(other))) {
    throw new SiteRefusal(
      'usercantbemessaged',
      "You can't write to this person. They only get messages from their contacts, or have blocked you.",
    );
  }
}
