import type { DemoSite } from '../site';
import type { SiteCourse, SiteModule } from './courses';

export interface SiteChatMessage {
  id: number;
  chat: number;
  groupid: number;
  userid: number;
  /** The text. For system messages "enter" or "exit". */
  message: string;
  issystem: boolean;
  /** Who gets a sound with the message: "all", or the id of a user. */
  beep: string;
  /** In seconds. */
  timestamp: number;
}

/** A user who is in a chat room. */
export interface SiteChatStay {
  sid: string;
  chat: number;
  groupid: number;
  userid: number;
  /** Time of the last request from the user's app, in milliseconds. */
  lastSeen: number;
}

interface SiteChats {
  messages: SiteChatMessage[];
  stays: SiteChatStay[];
  isFilled: boolean;
}

/** Name of the user who is always in the open room and answers there. */
export const HOST = 'oona';
const OPEN_ROOM = 10345;
const DAY = 86_400;

const ANSWERS: [RegExp, string][] = [
  [/\?/, 'Good question. I would ask the river.'],
  [/\b(hi|hello|hey)\b/i, 'Hello! Come in, it is warm here.'],
  [/\b(bye|thanks)\b/i, 'Any time. Close the door, or leave it open.'],
];

/** Earlier chats: pairs of a user name and a message. */
const OLD_TALKS: [user: string, message: string][][] = [
  [
    ['bilal', 'Is the test on Monday?'],
    [HOST, 'On Tuesday.'],
    ['bilal', 'Then I have time.'],
    ['chiara', 'You had time.'],
    [HOST, 'Be nice.'],
  ],
  [
    ['dmitri', 'Anybody here?'],
    ['elif', 'Me.'],
    ['farah', 'And me.'],
    ['gustavo', 'Me too.'],
    ['hana', 'So are we all.'],
    ['dmitri', 'Good. Good night.'],
  ],
  [['jun', 'Nobody here. I am talking to myself.']],
];

const none = (): SiteChats => ({ messages: [], stays: [], isFilled: false });

/** All rooms of a site. */
export function chatsOf(site: DemoSite): SiteChats {
  const chats = site.state(none);
  if (!chats.isFilled) {
    chats.isFilled = true;
    OLD_TALKS.forEach((talk, index) => {
      const start = Math.floor(site.now() / 1000) - (index + 1) * DAY;
      talk.forEach(([username, message], minute) =>
        say(site, { chat: OPEN_ROOM, groupid: 0, userid: site.user(username).id }, message, {
          timestamp: start + minute * 60,
        }),
      );
    });
  }
  return chats;
}

export function say(
  site: DemoSite,
  { chat, groupid, userid }: Pick<SiteChatMessage, 'chat' | 'groupid' | 'userid'>,
  message: string,
  more: Partial<SiteChatMessage> = {},
): SiteChatMessage {
  const { messages } = chatsOf(site);
  const said = {
    id: messages.length + 1,
    chat,
    groupid,
    userid,
    message,
    issystem: false,
    beep: '',
    timestamp: Math.floor(site.now() / 1000),
    ...more,
  };
  messages.push(said);
  return said;
}

/** Lets the host of the room answer a message. */
export function answer(site: DemoSite, { chat, groupid, userid, message, beep }: SiteChatMessage): void {
  if (chat !== OPEN_ROOM) return;
  const host = { chat, groupid, userid: site.user(HOST).id };
  if (beep) say(site, host, '', { beep: String(userid) });
  else say(site, host, ANSWERS.find(([pattern]) => pattern.test(message))?.[1] ?? 'I see. Go on.');
}

export const hasHost = ({ instance }: SiteModule, { students }: SiteCourse): boolean =>
  instance === OPEN_ROOM && students.includes(HOST);
