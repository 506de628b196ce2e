/*
 * Answers the chat requests, both for the running chat and for past sessions. Logging in comes
 * first: it gives out a sid, by which polling, sending and listing users find the stay of the
 * user. Each of these requests also renews the stay, so regular polling keeps a user in the chat.
 * Sessions are not stored but worked out from the pauses between messages each time they are
 * requested.
 */
import { byCourses, enterActivity, view } from '../activities';
import { enterCourse } from '../course-access';
import { answer, chatsOf, hasHost, HOST, say, type SiteChatMessage, type SiteChatStay } from '../data/chats';
import { timeOf } from '../data/dates';
import { groups as allGroups } from '../data/groups';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { pictureUrl } from './user';

/** Users who have sent no request for this time, in milliseconds, have left the chat. */
const STAY_TIME = 60_000;
/** Number of seconds without messages after which a new session begins. */
const SESSION_PAUSE = 300;
/** New users get the messages of this number of seconds. */
const LOOK_BACK = 60;

/** @throws SiteRefusal If the user has left the chat, or has sent no request for too long. */
function findStay(sid: string, { site, user }: CallContext): SiteChatStay {
  // The sid has to belong to the caller, so the sid of another user is of no use.
  const stay = chatsOf(site).stays.find((candidate) => candidate.sid === sid && candidate.userid === user.id);
  // Both times are in milliseconds. A stay is still valid after exactly 60 seconds.
  if (!stay || stay.lastSeen + STAY_TIME < site.now())
    throw new SiteRefusal('notlogged', 'You are not logged in to the chat.');
  // Every successful lookup counts as a sign of life, so callers needn't renew the stay
  // themselves.
  stay.lastSeen = site.now();
  return stay;
}

/** Divides the messages into sessions. A session ends when there was no message for some time. */
function sessionsOf(chatid: number, groupid: number, { site }: CallContext): SiteChatMessage[][] {
  const sessions: SiteChatMessage[][] = [];
  // A groupid of 0 asks for all groups, and messages without a group belong to every group. The
  // filter also makes a new array, so the sort below leaves the stored order alone.
  const messages = chatsOf(site).messages.filter(
    ({ chat, groupid: group }) => chat === chatid && (!groupid || !group || group === groupid),
  );
  for (const message of messages.sort((a, b) => a.timestamp - b.timestamp)) {
    const last = sessions.at(-1);
    // The pause is measured from the previous message, not from the start of the session. Messages
    // at 0, 200, 450 and 800 seconds give two sessions, as only the last gap of 350 reaches 300.
    if (last && message.timestamp - last.at(-1)!.timestamp < SESSION_PAUSE) last.push(message);
    else sessions.push([message]);
  }
  // The newest session comes first, while the messages within each one stay in order of time.
  return sessions.reverse();
}

/** @throws SiteRefusal If the user isn't in the group. */
function checkGroup(chatid: number, groupid: number, context: CallContext): void {
  // Called even without a groupid, so that requests for all groups also go through the activity.
  const { course, module } = enterActivity('chat', chatid, context);
  const { site, user } = context;
  const group = site.state(allGroups).find(({ id }) => id === groupid);
  // Refuses only if a group is named, the group mode is 1, and the user is neither a teacher nor a
  // member. An unknown group has no members, so it is refused as well.
  if (
    groupid &&
    module.groupmode === 1 &&
    !course.teachers.includes(user.username) &&
    !group?.members.includes(user.username)
  ) {
    throw new SiteRefusal('notingroup', 'Sorry, but you need to be part of a group to see this page.');
  }
}

export const chat: SiteFunctions = {
  mod_chat_get_chats_by_courses: byCourses('chat', 'chats', (module) => {
    // Chats without a next time count as not scheduled.
    const chattime = timeOf(module, 'Next chat time');
    return { chatmethod: 'ajax', keepdays: 0, studentlogs: 1, chattime, schedule: chattime ? 1 : 0 };
  }),

  mod_chat_login_user: siteFunction({ chatid: int, groupid: optional(int, 0) }, ({ chatid, groupid }, context) => {
    const { site, user } = context;
    const { stays } = chatsOf(site);
    const place = { chat: chatid, groupid, userid: user.id };
    enterActivity('chat', chatid, context);
    // A stay that is still valid is used again, so a repeated login gives the same sid and no
    // second "enter" message.
    const known = stays.find(
      ({ chat: room, userid, lastSeen }) => room === chatid && userid === user.id && lastSeen + STAY_TIME >= site.now(),
    );
    const stay = known ?? { ...place, sid: `room${chatid}-${stays.length + 1}`, lastSeen: 0 };
    // Set for known and new stays alike; the 0 above is only a starting value.
    stay.lastSeen = site.now();
    if (!known) {
      stays.push(stay);
      say(site, place, 'enter', { issystem: true });
    }
    return { chatsid: stay.sid, warnings: [] };
  }),

  mod_chat_get_chat_latest_messages: siteFunction(
    { chatsid: text, chatlasttime: optional(int, 0) },
    ({ chatsid, chatlasttime }, context) => {
      const { site } = context;
      // Room and group come from the stay, not from the request.
      const { chat: room, groupid } = findStay(chatsid, context);
      // Despite its name, chatlasttime holds the id of the last message received: 41 asks for ids
      // from 42 on. Only without it does the time count, and new users get the last 60 seconds.
      const from = chatlasttime || site.now() / 1000 - LOOK_BACK;
      const messages = chatsOf(site).messages.filter(
        ({ chat: other, groupid: group, timestamp, id }) =>
          other === room &&
          (!group || !groupid || group === groupid) &&
          (chatlasttime ? id > chatlasttime : timestamp > from),
      );
      return {
        messages: messages.map(({ id, userid, message, issystem, beep, timestamp }) => ({
          id,
          userid,
          system: issystem,
          message,
          timestamp,
          beep,
        })),
        chatnewlasttime: messages.at(-1)?.id ?? chatlasttime, // the app sends this value back with its next request
        warnings: [],
      };
    },
  ),

  mod_chat_send_chat_message: siteFunction(
    { chatsid: text, messagetext: text, beepid: optional(text, '') },
    ({ chatsid, messagetext, beepid }, context) => {
      const stay = findStay(chatsid, context);
      // The text "0" means that nobody is beeped, just like an empty one. A message may be blank
      // only if it beeps someone.
      const beep = beepid === '0' ? '' : beepid;
      if (!messagetext.trim() && !beep) throw new SiteRefusal('invalidparameter', 'There is nothing to say.');
      const said = say(context.site, stay, messagetext, { beep });
      // Needs the stored message, so it has to follow say.
      answer(context.site, said);
      return { messageid: said.id, warnings: [] };
    },
  ),

  mod_chat_get_chat_users: siteFunction({ chatsid: text }, ({ chatsid }, context) => {
    const { site } = context;
    const { chat: room } = findStay(chatsid, context);
    const { course, module } = enterActivity('chat', room, context);
    // The stay of the caller was renewed just before, so callers find themselves in the list.
    const here = chatsOf(site)
      .stays.filter(({ chat: other, lastSeen }) => other === room && lastSeen + STAY_TIME >= site.now())
      .map(({ userid }) => site.user(userid));
    // The host is present without a stay of their own. The Set compares objects, so it removes
    // doubles only if site.user gives the same object for the same id.
    const users = [...new Set([...here, ...(hasHost(module, course) ? [site.user(HOST)] : [])])];
    return {
      users: users.map((user) => ({
        id: user.id,
        fullname: fullName(user),
        profileimageurl: pictureUrl(user, context),
      })),
      warnings: [],
    };
  }),

  mod_chat_get_sessions: siteFunction(
    { chatid: int, groupid: optional(int, 0), showall: optional(flag, false) },
    ({ chatid, groupid, showall }, context) => {
      checkGroup(chatid, groupid, context);
      const sessions = sessionsOf(chatid, groupid, context).map((messages) => {
        // System messages count here, so someone who only entered is among the people of the
        // session, with a messagecount of 0.
        const people = [...new Set(messages.map(({ userid }) => userid))];
        return {
          sessionstart: messages[0].timestamp,
          sessionend: messages.at(-1)!.timestamp,
          iscomplete: people.length > 1,
          sessionusers: people.map((id) => ({
            userid: id,
            messagecount: messages.filter(({ userid, issystem }) => userid === id && !issystem).length,
          })),
        };
      });
      // Sessions with a single person are left out unless showall is set.
      return { sessions: sessions.filter(({ iscomplete }) => showall || iscomplete), warnings: [] };
    },
  ),

  mod_chat_get_session_messages: siteFunction(
    {
      chatid: int,
      sessionstart: int,
      sessionend: int,
      groupid: optional(int, 0),
    },
    ({ chatid, sessionstart, sessionend, groupid }, context) => {
      checkGroup(chatid, groupid, context);
      // Both limits are inclusive, so the start and end given by the list of sessions return its
      // first and last message too.
      const messages = sessionsOf(chatid, groupid, context)
        .flat()
        .filter(({ timestamp }) => timestamp >= sessionstart && timestamp <= sessionend);
      // The sessions come newest first, so the messages must be sorted again, by id.
      return {
        messages: messages
          .sort((a, b) => a.id - b.id)
          .map(({ id, userid, message, issystem, beep, timestamp }) => ({
            id,
            chatid,
            userid,
            groupid,
            issystem,
            message,
            timestamp,
            beep,
          })),
        warnings: [],
      };
    },
  ),

  mod_chat_view_chat: view('chat', 'chatid'),

  mod_chat_view_sessions: siteFunction({ cmid: int, start: optional(int), end: optional(int) }, ({ cmid }, context) => {
    // Entering the course is all that happens here, as the view itself isn't recorded.
    enterCourse(context.site.module(cmid).course.id, context);
    return { status: true, warnings: [] };
  }),
};
