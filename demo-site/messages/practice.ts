/*
 * Fills a new messaging state with conversations, contacts and requests between the users of the
 * site. messagingOf calls it while there are no conversations, so the code here has to use the
 * state it is given: calling messagingOf before the first conversation is added would start it
 * again. Messages are added from oldest to newest, because ids count up in the order of adding and
 * read marks are compared with these ids.
 */
import { groups } from '../data/groups';
import { preferencesOf } from '../data/profiles';
import { CLASS } from '../data/users';
import type { DemoSite } from '../site';
import { addConversation, addMessage, contactKey, GROUP, INDIVIDUAL, SELF, type SiteMessaging } from './messaging';

const MINUTE = 60;
const DAY = 86_400;
/** Number of messages in a long conversation, which the app should not load at once. */
const LONG = 5000;

/**
 * The loops below walk through these 16 lines in steps of 7 or 3. Neither shares a factor with 16,
 * so each line is used before one comes back. Index 3 with step 7 gives 21 % 16 = 5, "Send it!".
 */
const LINES = [
  'Did you see the crane by the river?',
  'Yes.',
  'No, where?',
  'It lifts a whole arch at once, and it takes four people to tell it where to put it down.',
  'I have a photo.',
  'Send it!',
  'Later, I am on the train.',
  'Are you coming tomorrow?',
  'At nine, as always.',
  'Ok',
  'Do we need the long ruler or the short one?',
  'Both. And tape.',
  'I have read the chapter about cables twice now, and I still think that they are just very long springs. What do you say?',
  'They are not.',
  'Well.',
  '😀',
];

/** The messages that exist from the start. */
export function addPractice(site: DemoSite, state: SiteMessaging): void {
  const now = site.now() / 1000;
  const idOf = (username: string): number => site.user(username).id;
  const [ada, mei, samuel, lena, teacher, busy] = ['student', 'mei', 'samuel', 'lena', 'teacher', 'busy'].map(idOf);
  // The lines have to be given from oldest to newest, with minutesAgo going down.
  const start = (
    type: number,
    people: number[],
    lines: [from: number, text: string, minutesAgo: number][],
    name?: string,
    subname?: string,
  ) => {
    const conversation = addConversation(state, type, people, name, subname);
    for (const [from, text, minutesAgo] of lines)
      addMessage(state, conversation, from, `<p>${text}</p>`, now - minutesAgo * MINUTE);
    return conversation;
  };

  const own = start(SELF, [ada], [[ada, 'Library card: ask at the desk', 3000]]);
  own.readUntil.set(ada, state.lastMessageId);

  const long = addConversation(state, INDIVIDUAL, [ada, mei]);
  for (let index = 0; index < LONG; index++) {
    // Two messages from ada are followed by three from mei. They are two hours apart, and the last
    // one is two days and two hours old.
    addMessage(
      state,
      long,
      index % 5 < 2 ? ada : mei,
      `<p>${LINES[(index * 7) % LINES.length]}</p>`,
      now - 2 * DAY - (LONG - index) * 2 * 3600,
    );
  }
  // The last three messages are from mei, so without this they would count as unread for ada.
  long.readUntil.set(ada, state.lastMessageId).set(mei, state.lastMessageId);

  // Writing only moves the mark of the writer, so the three later messages of the teacher are
  // unread for ada.
  start(
    INDIVIDUAL,
    [ada, teacher],
    [
      [ada, 'May I hand in the drawing on Monday?', 2900],
      [teacher, 'Monday is fine.', 2890],
      [teacher, 'Before noon, please.', 90],
      [teacher, 'And bring the model. <b>All</b> of it.', 88],
    ],
  );
  start(INDIVIDUAL, [ada, samuel], [[samuel, 'Have you got my ruler?', 300]]);
  state.contacts.add(contactKey(ada, mei)).add(contactKey(ada, samuel));
  state.requests.add(`${lena}:${ada}`).add(`${busy}:${ada}`);
  // With this value, findObstacle returns "requirescontact" for people who are not contacts,
  // unless they may always write.
  preferencesOf(site, busy).set('message_blocknoncontacts', '1');

  addGroups(site, state, now);
  start(INDIVIDUAL, [idOf('aino'), idOf('bilal')], [[idOf('bilal'), 'Which group are you in?', 500]]);
  start(INDIVIDUAL, [idOf('noa'), idOf('keira')], [[idOf('keira'), 'Have you packed?', 60]]);
}

function addGroups(site: DemoSite, state: SiteMessaging, now: number): void {
  for (const { name, courseid, members } of site.state(groups)) {
    const course = site.courses.find(({ id }) => id === courseid);
    if (!course) continue; // it was deleted, and its groups with it
    const { fullname, teachers } = course;
    const people = members.map((username) => site.user(username).id);
    const conversation = addConversation(state, GROUP, [...people, site.user(teachers[0]).id], name, fullname);
    // Each member from the group data writes one message, ten minutes apart. The teacher is only
    // in the conversation's list and writes nothing.
    people.forEach((from, index) =>
      addMessage(
        state,
        conversation,
        from,
        `<p>${LINES[(from + index * 3) % LINES.length]}</p>`,
        now - DAY + index * 600,
      ),
    );
    for (const id of conversation.members) conversation.readUntil.set(id, state.lastMessageId);
  }
  const all = addConversation(
    state,
    GROUP,
    [...CLASS, 'teacher', 'student'].map((username) => site.user(username).id),
    'The whole class',
    'The practice room',
  );
  // Writers come from the CLASS part at the start of the member list. The messages span 119 * 2600
  // seconds, so the newest is about ten hours old.
  for (let index = 0; index < 120; index++) {
    addMessage(
      state,
      all,
      all.members[(index * 5) % CLASS.length],
      `<p>${LINES[(index * 3) % LINES.length]}</p>`,
      now - 4 * DAY + index * 2600,
    );
  }
}
