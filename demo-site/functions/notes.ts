/*
 * Lists, creates and deletes the notes that teachers write about the people in their courses. The
 * notes live in one array in the site's state, which is changed in place, so later calls see the
 * result. Stored notes refer to people by username, whereas callers use numeric ids, so ids are
 * translated on the way in and out. Before a note is listed, stored or removed, the caller has to
 * pass the check for the course in question.
 */
import type {
  AddonNotesCreateNoteResult,
  AddonNotesGetCourseNotesWSResponse,
  AddonNotesPublishState,
} from '@/addons/notes/types';
import { enterCourse, isEnrolled, teaches } from '../course-access';
import type { SiteCourse } from '../data/courses';
import { notes as initialNotes, type SiteNote } from '../data/notes';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/** Only teachers can use notes. */
function openNotebook(courseId: number, context: CallContext): SiteCourse {
  const course = enterCourse(courseId, context);
  if (!teaches(context.user, course))
    throw new SiteRefusal('nopermissions', 'Sorry, but you do not currently have permissions to do that (View notes).');
  // Handing back the course lets a caller check enrolment without looking it up again.
  return course;
}

/** An error message if the note can't be stored. */
function findMistake(userId: number, content: string, course: SiteCourse, { site }: CallContext): string | undefined {
  // An unknown id and a user from another course lead to the same message.
  const user = site.users.find(({ id }) => id === userId);
  if (!user || !isEnrolled(user, course)) return 'The user is not in this course.';
  // Content made up of nothing but spaces or line breaks counts as empty. The trimmed text is only
  // used for this test; the note is stored as it was sent.
  return content.trim() ? undefined : 'The note is empty.';
}

export const notes: SiteFunctions = {
  core_notes_get_course_notes: siteFunction(
    { courseid: int, userid: optional(int, 0) },
    ({ courseid, userid }, context) => {
      openNotebook(courseid, context);
      const { site, user } = context;
      // A userid of 0, which is also the default, means notes about everybody. Otherwise the id
      // becomes a username, because that is what stored notes contain.
      const about = userid ? site.user(userid).username : undefined;
      // The filter makes a new array, so sorting it newest first leaves the order in the site's
      // state alone.
      const listed = site
        .state(initialNotes)
        .filter((note) => !about || note.about === about)
        .sort((a, b) => b.time - a.time);
      // Translates a stored note for the app: usernames become ids, and the single stored time
      // serves as both creation and modification time.
      const describe = ({ id, time, content, author, ...note }: SiteNote) => ({
        id,
        courseid: note.courseid,
        userid: site.user(note.about).id,
        content,
        format: 1,
        created: time,
        lastmodified: time,
        usermodified: site.user(author).id,
        publishstate: note.publishstate,
      });
      // The state and the test must both match. Site notes are listed whichever course they were
      // written in, course notes only in their own course, and personal notes only there and for
      // their author.
      const select = (state: AddonNotesPublishState, isShown: (note: SiteNote) => boolean) =>
        listed.filter((note) => note.publishstate === state && isShown(note)).map(describe);
      const answer: AddonNotesGetCourseNotesWSResponse = {
        sitenotes: select('site', () => true),
        coursenotes: select('course', (note) => note.courseid === courseid),
        personalnotes: select('personal', (note) => note.courseid === courseid && note.author === user.username),
      };
      return { ...answer, warnings: [] };
    },
  ),

  core_notes_create_notes: siteFunction(
    {
      notes: listOf(
        recordOf({
          userid: int,
          publishstate: oneOf('personal', 'course', 'site'),
          courseid: int,
          text,
          format: oneOf('1'),
          clientnoteid: optional(text),
        }),
      ),
    },
    ({ notes: created }, context) =>
      created.map(({ userid, publishstate, courseid, text: content }): AddonNotesCreateNoteResult => {
        // The course is checked for each note, as one call can contain notes for several courses.
        // A missing permission ends the call, whereas a mistake found below only gives that note
        // the id -1 and a message.
        const course = openNotebook(courseid, context);
        const errormessage = findMistake(userid, content, course, context);
        if (errormessage) return { noteid: -1, errormessage };
        const { site, user } = context;
        // The id is drawn after the checks, so rejected notes don't use one up.
        const id = site.newId();
        site.state(initialNotes).push({
          id,
          courseid,
          about: site.user(userid).username,
          author: user.username,
          publishstate,
          content,
          time: Math.floor(site.now() / 1000),
        });
        return { noteid: id };
      }),
  ),

  core_notes_delete_notes: siteFunction({ notes: listOf(int) }, ({ notes: ids }, context) => {
    const all = context.site.state(initialNotes);
    for (const id of ids) {
      // The position is looked up again for each id, because every removal shifts the notes behind
      // it. An id that occurs twice is skipped the second time.
      const index = all.findIndex((note) => note.id === id);
      // another user has deleted it already
      if (index < 0) continue;
      // The call only contains note ids, so the course to check comes from the note itself. This
      // must happen before the note is removed.
      openNotebook(all[index].courseid, context);
      all.splice(index, 1);
    }
    return [];
  }),

  core_notes_view_notes: siteFunction({ courseid: int, userid: optional(int, 0) }, ({ courseid }, context) => {
    // Viewing changes nothing; the call succeeds if the user may open the notes.
    openNotebook(courseid, context);
    return { status: true, warnings: [] };
  }),
};
