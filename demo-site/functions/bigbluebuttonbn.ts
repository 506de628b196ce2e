/*
 * Answers the requests about meeting rooms: listing them, telling their state, joining, ending and
 * showing recordings. The meetings live in the data of the site, where joining and ending change
 * them and the info request reads them. Info and join use the same check for what keeps a user
 * out, so a room shown as joinable follows the rules that joining applies. Whoever teaches the
 * course is the moderator.
 */
import { byCourses, enterActivity, view } from '../activities';
import { enterCourse, teaches } from '../course-access';
import type { SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { endMeeting, findMeeting, joinMeeting, settingsOf } from '../data/meetings';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, optional } from '../parameters';
import { SiteRefusal } from '../refusal';

const MODNAME = 'bigbluebuttonbn';
/**
 * Used twice: as the default for rooms whose settings name no features, and as the full list that
 * is reported with an enabled flag for each name.
 */
const FEATURES = ['showroom', 'showrecordings'];
const room = { bigbluebuttonbnid: int, groupid: optional(int, 0) };

/**
 * Gives the first reason that keeps the user out, or an empty string if there is none, so callers
 * can use the result as a condition. The times of the room are checked first and apply to
 * moderators too.
 */
function whyNot(module: SiteModule, groupId: number, isModerator: boolean, { site }: CallContext): string {
  const meeting = findMeeting(site, module, groupId);
  const { userlimit = 0 } = settingsOf(module);
  // Converted to seconds, the unit of the dates it is compared with.
  const now = Date.now() / 1000;
  if (timeOf(module, 'Opens') > now) return 'The room is not open yet.';
  // A closing time of 0 means that the room stays open. Without the first test, 0 would be less
  // than now and the room would count as closed.
  if (timeOf(module, 'Closes') && timeOf(module, 'Closes') < now) return 'The room is closed.';
  if (!meeting && !isModerator) return 'Please wait for a moderator to join.';
  // A limit of 0 means no limit. Moderators take up places as well: with a limit of 5, four
  // participants and one moderator fill the room.
  return meeting && userlimit && meeting.participantcount + meeting.moderatorcount >= userlimit
    ? 'Nobody else can join.'
    : '';
}

/**
 * The keys match the properties of the rows in recordingsOf, so rename them together.
 */
const COLUMNS = [
  { key: 'playback', label: 'Playback', width: '125px', type: 'html', allowHTML: true },
  { key: 'recording', label: 'Name', width: '125px', type: 'html', allowHTML: true },
  { key: 'description', label: 'Description', sortable: true, allowHTML: true },
  { key: 'date', label: 'Date', sortable: true, formatter: 'customDate' },
  { key: 'duration', label: 'Duration', width: '50px' },
];

const editable = (text: string): string =>
  `<span class="inplaceeditable"><a class="quickeditlink" href="#"><span>${text}</span><i></i></a></span>`;

/** All rooms have recordings, except for those whose meeting is in the future. */
const recordingsOf = (module: SiteModule, { site }: CallContext): object[] =>
  module.dates
    ? []
    : [
        {
          playback:
            `<div><a href="${site.url}/mod/bigbluebuttonbn/playback.php?id=1" data-target="presentation">Presentation</a> ` +
            `<a href="${site.url}/mod/bigbluebuttonbn/playback.php?id=2" data-target="video">Video</a></div>`,
          recording: editable('Last week'),
          description: editable('With all questions'),
          date: Date.now() - 7 * 86_400_000,
          duration: 48,
          actionbar: '<a></a>',
        },
        {
          playback: '',
          recording: editable('The first time'),
          description: '<p></p>',
          date: Date.now() - 14 * 86_400_000,
          duration: 61,
        },
      ];

export const bigbluebuttonbn: SiteFunctions = {
  mod_bigbluebuttonbn_get_bigbluebuttonbns_by_courses: byCourses(MODNAME, 'bigbluebuttonbns'),

  mod_bigbluebuttonbn_meeting_info: siteFunction(
    { ...room, updatecache: optional(flag) },
    ({ bigbluebuttonbnid, groupid }, context) => {
      const { course, module } = enterActivity(MODNAME, bigbluebuttonbnid, context);
      const isModerator = teaches(context.user, course);
      // Undefined while no meeting is running, which the fields below turn into their defaults.
      const meeting = findMeeting(context.site, module, groupid);
      const { userlimit = 0, features = FEATURES } = settingsOf(module);
      const statusmessage = whyNot(module, groupid, isModerator, context);
      // The order of the fields matters: the spread meeting replaces defaults above it, while the
      // fields after it can't be replaced. The plural flags are false for a count of exactly 1, so
      // they are true without a meeting.
      return {
        cmid: module.id,
        bigbluebuttonbnid,
        groupid,
        userlimit,
        openingtime: timeOf(module, 'Opens'),
        closingtime: timeOf(module, 'Closes'),
        statusrunning: !!meeting,
        statusopen: true,
        statusclosed: false,
        statusmessage,
        ...meeting,
        moderatorplural: meeting?.moderatorcount !== 1,
        participantplural: meeting?.participantcount !== 1,
        canjoin: !statusmessage,
        ismoderator: isModerator,
        joinurl: '',
        presentations: [],
        guestaccessenabled: false,
        features: FEATURES.map((name) => ({ name, isenabled: features.includes(name) })),
      };
    },
  ),

  mod_bigbluebuttonbn_get_join_url: siteFunction(
    { cmid: int, groupid: optional(int, 0) },
    ({ cmid, groupid }, context) => {
      const { site, user } = context;
      // This request names the room by its course module id, unlike the others here, so the module
      // is looked up directly and the course is entered by its own id.
      const { course, module } = site.module(cmid);
      const isModerator = teaches(user, enterCourse(course.id, context));
      const reason = whyNot(module, groupid, isModerator, context);
      // The reason is returned as a warning without a join_url, not thrown as an error.
      if (reason)
        return {
          warnings: [{ item: 'mod_bigbluebuttonbn', itemid: cmid, warningcode: 'unabletojoin', message: reason }],
        };
      // Reached only without a reason to stay out. A moderator gets here even if no meeting is
      // running.
      joinMeeting(site, module, groupid, isModerator);
      return { join_url: `${site.url}/mod/bigbluebuttonbn/room.php?id=${cmid}&group=${groupid}`, warnings: [] };
    },
  ),

  mod_bigbluebuttonbn_end_meeting: siteFunction(room, ({ bigbluebuttonbnid, groupid }, context) => {
    const { course, module } = enterActivity(MODNAME, bigbluebuttonbnid, context);
    // Having access to the room isn't enough, so this has to come before the meeting is ended.
    if (!teaches(context.user, course)) throw new SiteRefusal('nopermissions', 'Only moderators can end a meeting.');
    endMeeting(context.site, module, groupid);
    return { warnings: [] };
  }),

  mod_bigbluebuttonbn_get_recordings: siteFunction(
    { ...room, tools: optional(flag) },
    ({ bigbluebuttonbnid }, context) => {
      const { module } = enterActivity(MODNAME, bigbluebuttonbnid, context);
      // The rows are sent as a JSON string within the table data, while the columns are a plain
      // array.
      return {
        status: true,
        warnings: [],
        tabledata: {
          activity: '',
          ping_interval: 0,
          locale: 'en',
          profile_features: [],
          columns: COLUMNS,
          data: JSON.stringify(recordingsOf(module, context)),
        },
      };
    },
  ),

  mod_bigbluebuttonbn_view_bigbluebuttonbn: view(MODNAME, 'bigbluebuttonbnid'),
};
