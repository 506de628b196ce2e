/*
 * Defines a plugin with an escape room activity and answers the app's calls to it. A handler names
 * its methods as text, and the function with that name in `methods` returns templates and the data
 * for them, so both places have to change when a method is renamed. An `init` method supplies
 * something for its whole handler, such as a script or a list of courses. Rooms and the people who
 * got out are looked up with the context of the call, and the results therefore depend on who
 * asks.
 */
import { FILE_PATH, type FormRecord } from '@/protocol';
import { toHtml } from '../../escape';
import type { CallContext } from '../../function';
import { fullName } from '../users';
import type { SitePlugin } from '../siteplugins';
import { escapersOf, roomOf, roomsFor, walls } from './rooms';
import { CLUE, LIST, PERSON, RANKING, RIDDLE, ROOM, ROOM_SCRIPT, SETTINGS, STYLES, TRAIL } from './templates';

/**
 * The path is used twice: the file is added to the site under it when the plugins are installed,
 * and the `room` handler puts `FILE_PATH` before it to tell the app where the styles are.
 */
export const ESCAPE_ROOM_STYLES = { path: '/1/core/siteplugins/0/escaperoom.css', text: STYLES };

/**
 * Arguments arrive as texts, but ids are compared as numbers. A missing argument becomes NaN,
 * which equals no id.
 */
const idOf = (args: FormRecord, name = 'cmid'): number => Number(args[name]);

/** The data of a room for its page. They don't contain the code, so that students can't find it there. */
function describeRoom(args: FormRecord, context: CallContext): object {
  const cmid = idOf(args);
  const { module, room } = roomOf(cmid, context);
  const escapers = escapersOf(cmid, context);
  // Of the clues, only the titles are sent here, and `view_clue` gives a whole one by its
  // position. `isOpen` is about the user who asks, whereas `escapers` counts everybody who got
  // out. A room whose wall has no entry yet gets an empty list, so the template can rely on a
  // list.
  return {
    cmid,
    name: toHtml(module.name),
    description: module.description ?? '',
    clues: room.clues.map(({ title }) => title),
    isOpen: escapers.includes(context.user.username),
    escapers: escapers.length,
    wall: context.site.state(walls).get(cmid) ?? [],
  };
}

/** A plugin with an activity of its own. It also extends many other parts of the app. */
export const ESCAPE_ROOMS: SitePlugin = {
  component: 'mod_escaperoom',
  version: '2026011500',
  lang: {
    en: {
      pluginname: 'Escape room',
      rooms: 'Escape rooms',
      ranking: 'Who got out',
      hints: 'Hints in escape rooms',
      riddle: 'Riddle of the day',
      locked: 'Locked.',
      open: 'You are out!',
      clues: 'Look around',
      code: 'Code',
      trycode: 'Try the code',
      escaped: '{$a} got out so far',
      nobody: 'Nobody has got out yet.',
      onlyyou: 'Only you see this.',
      showhints: 'Show me a hint after ten minutes',
      answer: 'Answer',
      wall: 'On the wall',
      line: 'Your line',
      write: 'Write',
    },
    pt: { pluginname: 'Sala de fuga', rooms: 'Salas de fuga', locked: 'Fechada.', trycode: 'Experimentar o código' },
  },

  handlers: {
    room: {
      delegate: 'CoreCourseModuleDelegate',
      init: 'prepare',
      method: 'view_room',
      displaydata: { icon: '', class: 'mod-escaperoom' },
      styles: { url: FILE_PATH + ESCAPE_ROOM_STYLES.path, version: 1 },
      offlinefunctions: { view_room: [], view_clue_list: [] },
      supportedfeatures: { showdescription: true, grade_has_grade: false },
    },
    menu: {
      delegate: 'CoreMainMenuDelegate',
      method: 'view_list',
      displaydata: { title: 'rooms', icon: 'fas-key' },
      priority: 10,
    },
    home: { delegate: 'CoreMainMenuHomeDelegate', method: 'view_riddle', displaydata: { title: 'riddle' } },
    ranking: {
      delegate: 'CoreCourseOptionsDelegate',
      init: 'find_courses',
      method: 'view_ranking',
      displaydata: { title: 'ranking' },
      priority: 5,
    },
    person: { delegate: 'CoreUserDelegate', method: 'view_person', displaydata: { title: 'rooms', icon: 'fas-key' } },
    settings: {
      delegate: 'CoreSettingsDelegate',
      method: 'view_settings',
      displaydata: { title: 'hints', icon: 'fas-lightbulb' },
    },
    block: {
      delegate: 'CoreBlockDelegate',
      kestrocomponent: 'block_riddle',
      method: 'view_riddle',
      displaydata: { title: 'riddle' },
    },
    trail: { delegate: 'CoreCourseFormatDelegate', kestrocomponent: 'format_trail', method: 'view_trail' },
  },

  methods: {
    // All templates of the handler can use the result of this script.
    prepare: () => ({ javascript: '({ countClues: function(room) { return room.clues.length; } })' }),
    // The set removes repetitions, as a course appears once for each of its rooms: rooms in the
    // courses 5, 5 and 7 give 5 and 7. A user without rooms gets an empty list.
    find_courses: (_args, context) => ({
      restrict: { courses: [...new Set(roomsFor(context).map(({ course }) => course.id))] },
    }),

    view_room: (args, context) => ({
      templates: { main: ROOM },
      javascript: ROOM_SCRIPT,
      otherdata: { room: describeRoom(args, context) },
    }),
    // `number` is the position in the list of clues and counts from 0, in the order of the titles
    // from `describeRoom`. A position past the end gives no clue.
    view_clue: (args, context) => ({
      templates: { main: CLUE },
      otherdata: { clue: roomOf(idOf(args), context).room.clues[idOf(args, 'number')] },
    }),
    // Sends the clues whole and all at once, not just their titles. The `room` handler names this
    // method in `offlinefunctions`, next to `view_room`.
    view_clue_list: (args, context) => ({
      templates: { main: '' },
      otherdata: { clues: roomOf(idOf(args), context).room.clues },
    }),

    // Names of rooms and courses are plain text and go through `toHtml`, so that a character such
    // as `<` or `&` shows as itself.
    view_list: (_args, context) => ({
      templates: { main: LIST },
      otherdata: {
        rooms: roomsFor(context).map(({ course, module }) => ({
          cmid: module.id,
          name: toHtml(module.name),
          courseid: course.id,
          course: toHtml(course.fullname),
        })),
      },
    }),
    view_ranking: (args, context) => {
      // Starts from the rooms of the user who asks and keeps those of one course. Without a
      // `courseid` nothing matches, and the ranking is empty.
      const rooms = roomsFor(context).filter(({ course }) => course.id === idOf(args, 'courseid'));
      return {
        templates: { main: RANKING },
        otherdata: {
          rooms: rooms.map(({ module }) => ({
            name: toHtml(module.name),
            people: escapersOf(module.id, context).map((name) => fullName(context.site.user(name))),
          })),
        },
      };
    },
    view_person: (args, context) => {
      const person = context.site.user(idOf(args, 'userid'));
      // The context is copied with the other person as its user, so the rooms are those of the
      // person in the profile and not of the one who looks at it. Of these, only the rooms that
      // the person got out of remain.
      const rooms = roomsFor({ ...context, user: person }).filter(({ module }) =>
        escapersOf(module.id, context).includes(person.username),
      );
      return {
        templates: { main: PERSON },
        otherdata: { name: fullName(person), rooms: rooms.map(({ module }) => toHtml(module.name)) },
      };
    },
    view_settings: () => ({ templates: { main: SETTINGS } }),
    // Serves two handlers, `home` and `block`, so a change shows in both places.
    view_riddle: () => ({
      templates: { main: RIDDLE },
      otherdata: { riddle: 'The more you take, the more you leave behind. What are they?' },
    }),
    view_trail: () => ({ templates: { main: TRAIL } }),
  },
};
