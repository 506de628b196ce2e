/*
 * Runs lessons for the app: it tells the settings, plays a retake page by page, ends it and
 * reports on earlier ones. The shared state is the SiteRetake: processing a page changes its page,
 * views and attempts, and finishing sets its finished time. A student launches first, then gets
 * and processes pages in turn, then finishes; without a current retake, processing and finishing
 * are refused. Teachers use the same handlers without a retake, so these record nothing for them.
 * Playing goes through enter, while the reports start at lessonById, which doesn't look at
 * password or deadline.
 */
import { enterCourse, teaches } from '../course-access';
import { contentArea } from '../data/course-files';
import { groups } from '../data/groups';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { describeEnd, describeTeachersEnd } from '../lessons/ending';
import { noteFinish, noteUpdate } from '../lessons/effects';
import { gradeRetake, progressOf } from '../lessons/grades';
import { drawFeedback, drawPage } from '../lessons/html';
import { type Fields, judge } from '../lessons/judge';
import { findShownPage, followJump } from '../lessons/jumps';
import { findLesson, type SiteLesson } from '../lessons/lessons';
import { isQuestion, Jumps, type SiteLessonPage, Types } from '../lessons/pages';
import { describeOverview, describePage, describeRetake } from '../lessons/reports';
import {
  currentRetake,
  finishedRetakes,
  launchRetake,
  retakesOf,
  secondsOf,
  type SiteRetake,
} from '../lessons/retakes';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/**
 * One obstacle to entering. enter turns it into a refusal, while the access information sends the
 * whole list to the app.
 */
interface Reason {
  reason: string;
  message: string;
}

/** The settings that the app gets. */
const TOLD_RULES = [
  'custom',
  'minquestions',
  'grade',
  'maxattempts',
  'retake',
  'review',
  'feedback',
  'timelimit',
  'modattempts',
  'progressbar',
  'ongoing',
  'allowofflineattempts',
  'slideshow',
  'displayleft',
  'deadline',
] as const;

const lessonParams = { lessonid: int, password: optional(text) };
/**
 * A call that leaves out review plays the current retake, as the default is false.
 */
const playParams = { ...lessonParams, review: optional(flag, false) };

function lessonById(id: number, context: CallContext): SiteLesson {
  // The ids in these calls are those of the instance. Elsewhere findLesson is given a test on the
  // module id instead, so the two must not be mixed up.
  const lesson = findLesson(context.site, ({ instance }) => instance === id);
  enterCourse(lesson.courseid, context);
  return lesson;
}

const isTeacherOf = ({ courseid }: SiteLesson, context: CallContext): boolean =>
  teaches(context.user, enterCourse(courseid, context));

/** Why a user can't enter the lesson, if so. Teachers can always enter. */
function reasonsAgainst(lesson: SiteLesson, context: CallContext): Reason[] {
  const { site, user } = context;
  const { password, deadline, dependency, retake } = lesson;
  // Reasons are collected in a fixed order: closed, password, dependency, retake. enter reports
  // the first one that still stands, so the order decides which message the user sees.
  const reasons: Reason[] = [];
  if (isTeacherOf(lesson, context)) return [];
  // Deadlines are in seconds, hence the factor 1000 for Date. A deadline of 0 means none, and the
  // lesson is still open in the very second of the deadline.
  if (deadline && deadline < secondsOf(site))
    reasons.push({
      reason: 'lessonclosed',
      message: `This lesson closed on ${new Date(deadline * 1000).toDateString()}.`,
    });
  // This is listed for any lesson with a password, since nothing is known here about what the user
  // typed. enter drops it when the password matches.
  if (password)
    reasons.push({ reason: 'passwordprotectedlesson', message: `${toHtml(lesson.name)} is protected by a password.` });
  if (dependency) {
    // The dependency is a module id, not an instance. One finished retake of that lesson is enough
    // to meet it.
    const other = findLesson(site, ({ id }) => id === dependency);
    if (!finishedRetakes(site, other, user).length)
      reasons.push({
        reason: 'completethefollowingconditions',
        message: `Complete <b>${toHtml(other.name)}</b> first.`,
      });
  }
  // A retake that is begun but not finished doesn't count, so the user can go on with it.
  if (!retake && finishedRetakes(site, lesson, user).length)
    reasons.push({ reason: 'noretake', message: 'You can take this lesson only once.' });
  return reasons;
}

/** The lesson, if the user can enter it. Fails otherwise. */
function enter(
  { lessonid, password, review = false }: { lessonid: number; password?: string; review?: boolean },
  context: CallContext,
): SiteLesson {
  const lesson = lessonById(lessonid, context);
  // The callback returns true for a reason that stands. A missing or wrong password stands; a
  // matching one is passed over and the search goes on. With review, noretake is passed over, so a
  // student who has used the only retake can still look back at it.
  const reason = reasonsAgainst(lesson, context).find((candidate) => {
    if (candidate.reason === 'passwordprotectedlesson') return password !== lesson.password;
    return !(review && candidate.reason === 'noretake');
  });
  if (reason) throw new SiteRefusal(reason.reason, reason.message);
  return lesson;
}

function pageOf({ pages }: SiteLesson, id: number): SiteLessonPage {
  const page = pages.find((candidate) => candidate.id === id);
  if (!page) throw new SiteRefusal('invalidpageid', 'There is no such page.');
  return page;
}

/** The retake that the user is working on, or that is shown for review. */
function playedRetake(lesson: SiteLesson, review: boolean, { site, user }: CallContext): SiteRetake | undefined {
  // Undefined when nothing is in progress; the callers decide whether that is a refusal.
  if (!review) return currentRetake(site, lesson, user);
  const last = finishedRetakes(site, lesson, user).at(-1);
  // Review needs both a finished retake and the modattempts setting, so with review the result is
  // never undefined.
  if (!last || !lesson.modattempts) throw new SiteRefusal('cannotreview', 'There is nothing to go through.');
  return last;
}

function describeLesson(lesson: SiteLesson, isOpen: boolean, { site, fileUrl }: CallContext) {
  const { id, cmid, courseid, name, intro, media, password } = lesson;
  const common = {
    id,
    coursemodule: cmid,
    course: courseid,
    name: toHtml(name),
    intro,
    introformat: 1,
    introfiles: [],
  };
  // Until the password is given, only the name, the intro and the ids go out.
  if (!isOpen) return common;
  // Picking by TOLD_RULES keeps other fields out of the answer. The password is one of these: just
  // whether there is one is told, as usepassword.
  const rules = Object.fromEntries(TOLD_RULES.map((rule) => [rule, lesson[rule]]));
  const mediafiles = media ? [site.files.describe(contentArea(site.module(cmid).module) + media, fileUrl)] : [];
  return { ...common, ...rules, usepassword: !!password, mediafiles, mediawidth: 640, mediaheight: 480 };
}

function ongoingScoreOf(lesson: SiteLesson, retake: SiteRetake | undefined): string {
  // Empty if the lesson doesn't show running scores, if there is no retake, as for teachers, or
  // before the first answer.
  if (!lesson.ongoing || !retake?.attempts.length) return '';
  const { earned, total, attempts } = gradeRetake(retake);
  return lesson.custom
    ? `You have earned ${earned} of ${total} points so far.`
    : `Correct answers: ${earned} of ${attempts}.`;
}

/**
 * A page that is no question records a view and follows its jump. A question is judged first; an
 * empty answer or one beyond the limit returns early, and any other is stored before the next page
 * is chosen. In review the same answers are given but the retake stays untouched.
 */
function processPage(lesson: SiteLesson, page: SiteLessonPage, fields: Fields, review: boolean, context: CallContext) {
  const isTeacher = isTeacherOf(lesson, context);
  const retake = isTeacher ? undefined : playedRetake(lesson, review, context);
  const timeseen = secondsOf(context.site);
  // Jumps are resolved with the retake as it is at the moment of the call: before the new view is
  // added on a content page, but after the new attempt is added on a question.
  const go = (jump: number): number => followJump(lesson, page, jump, retake);
  const common = { messages: [], displaymenu: lesson.displayleft, warnings: [], reviewmode: review };
  // An undefined retake is normal for a teacher, so the role has to be asked too. In review,
  // playedRetake has already refused by itself.
  if (!isTeacher && !retake) throw new SiteRefusal('notstarted', 'You have not begun this lesson.');
  // Remembers where to resume; the access information tells it as lastpageseen. In review this is
  // skipped, as it would move the place in a finished retake.
  const moveOn = (newpageid: number): number => {
    if (retake && !review) retake.page = newpageid;
    return newpageid;
  };

  if (!isQuestion(page)) {
    // Content pages send the chosen button as jumpto. Without it, the user goes on to the next
    // page.
    const newpageid = go(Number(fields['jumpto'] ?? Jumps.next));
    if (retake && !review) {
      retake.views.push({ pageid: page.id, timeseen });
      noteUpdate(lesson, 'pagesviewed', context);
    }
    return {
      ...common,
      newpageid: moveOn(newpageid),
      inmediatejump: true,
      nodefaultresponse: false,
      feedback: '',
      ongoingscore: '',
    };
  }

  const verdict = judge(lesson, page, fields);
  const { isGiven, isCorrect, isEssay, answer, useranswer } = verdict;
  // Counts the earlier attempts at this page. It is taken before the new one is stored, which is
  // why made + 1 is used below.
  const made = retake?.attempts.filter(({ pageid }) => pageid === page.id).length ?? 0;
  const { maxattempts } = lesson;
  const answered = {
    ...common,
    inmediatejump: false,
    nodefaultresponse: false,
    noanswer: !isGiven,
    correctanswer: isCorrect,
    isessayquestion: isEssay,
  };
  // An empty answer keeps the user on the page and costs no attempt.
  if (!isGiven)
    return { ...answered, newpageid: page.id, feedback: 'You have not answered anything.', ongoingscore: '' };
  // A limit of 0 means no limit. With a limit of 3 and 3 attempts made, the new answer is not
  // stored and the user moves on.
  if (maxattempts && made >= maxattempts && !review) {
    return {
      ...answered,
      newpageid: moveOn(go(Jumps.next)),
      maxattemptsreached: true,
      feedback: 'There are no more attempts at this question.',
      ongoingscore: '',
    };
  }

  // Storing must come before the score is worked out below, or ongoingScoreOf would leave out this
  // answer.
  if (retake && !review) {
    retake.attempts.push({ pageid: page.id, answerid: answer?.id ?? 0, correct: isCorrect, useranswer, timeseen });
    noteUpdate(lesson, 'questionattempts', context);
  }
  // If the verdict names no answer, the user stays on the page.
  const jump = answer?.jumpto ?? Jumps.same;
  // A wrong answer that would keep the user here goes on instead once the attempts are used up.
  // With a limit of 2 and 1 made, 1 + 1 >= 2 holds, so the next page follows. An answer with a
  // jump elsewhere keeps that jump.
  const isLast = !isCorrect && jump === Jumps.same && maxattempts > 0 && made + 1 >= maxattempts;
  const feedback = drawFeedback(lesson, page, verdict, made + 1);
  // With a limit of 3, the first wrong answer leaves 3 - 0 - 1 = 2. It is 0 for a correct answer,
  // for a limit of 1 and without a limit, and then no notice is sent.
  const attemptsremaining = !isCorrect && maxattempts > 1 && !isLast ? maxattempts - made - 1 : 0;
  // A limit of 1 is not reported as reached, though the user is still moved on. Empty feedback
  // sets nodefaultresponse.
  return {
    ...answered,
    newpageid: moveOn(go(isLast ? Jumps.next : jump)),
    maxattemptsreached: isLast && maxattempts > 1,
    attemptsremaining,
    feedback,
    nodefaultresponse: !feedback,
    ongoingscore: ongoingScoreOf(lesson, retake),
    messages:
      attemptsremaining && lesson.review ? [{ message: `Attempts left: ${attemptsremaining}`, type: 'notice' }] : [],
  };
}

export const lesson: SiteFunctions = {
  mod_lesson_get_lessons_by_courses: siteFunction(
    { courseids: optional(listOf(int), []) },
    ({ courseids }, context) => ({
      lessons: courseids
        .flatMap((id) => enterCourse(id, context).sections)
        .flatMap(({ modules }) => modules)
        .filter(({ modname }) => modname === 'lesson')
        .map(({ id }) =>
          describeLesson(
            findLesson(context.site, (module) => module.id === id),
            true,
            context,
          ),
        ),
      warnings: [],
    }),
  ),

  mod_lesson_get_lesson: siteFunction(lessonParams, ({ lessonid, password }, context) => {
    const found = lessonById(lessonid, context);
    // A wrong password is no refusal here: the app still gets the short description. Teachers need
    // no password.
    const isOpen = !found.password || password === found.password || isTeacherOf(found, context);
    return { lesson: describeLesson(found, isOpen, context), warnings: [] };
  }),

  mod_lesson_get_lesson_access_information: siteFunction({ lessonid: int }, ({ lessonid }, context) => {
    const found = lessonById(lessonid, context);
    const isTeacher = isTeacherOf(found, context);
    const current = currentRetake(context.site, found, context.user);
    // attemptscount covers finished retakes only, while leftduringtimedsession turns true once the
    // current one has a view or an answer. The lesson needs at least one page, since firstpageid
    // reads the first without a check.
    return {
      canmanage: isTeacher,
      cangrade: isTeacher,
      canviewreports: isTeacher,
      reviewmode: false,
      attemptscount: finishedRetakes(context.site, found, context.user).length,
      lastpageseen: current?.page ?? 0,
      leftduringtimedsession: !!current && current.views.length + current.attempts.length > 0,
      firstpageid: found.pages[0].id,
      preventaccessreasons: reasonsAgainst(found, context).map((reason) => ({ ...reason, data: '' })),
      warnings: [],
    };
  }),

  mod_lesson_view_lesson: siteFunction(lessonParams, (params, context) => {
    // Passing review lifts just the noretake reason, so a student who has finished can still open
    // the lesson. Password, deadline and dependency still count.
    enter({ ...params, review: true }, context);
    return { status: true, warnings: [] };
  }),

  mod_lesson_get_pages: siteFunction(lessonParams, (params, context) => {
    const found = enter({ ...params, review: true }, context);
    // answerids and jumps are taken from the same list, so equal positions belong to the same
    // answer.
    const pages = found.pages.map((page) => ({
      page: describePage(found, page),
      answerids: page.answers.map(({ id }) => id),
      jumps: page.answers.map(({ jumpto }) => jumpto),
      filescount: 0,
      filessizetotal: 0,
    }));
    return { pages, warnings: [] };
  }),

  mod_lesson_get_pages_possible_jumps: siteFunction({ lessonid: int }, ({ lessonid }, context) => {
    const found = lessonById(lessonid, context);
    const retake = currentRetake(context.site, found, context.user);
    // The Set drops repeated jumps: answers that lead to the next page and to page 12 give three
    // entries, for same, next and 12. The calculated jump depends on the current retake, so it can
    // differ between calls.
    const jumps = found.pages.flatMap((page) =>
      [...new Set([Jumps.same, Jumps.next, ...page.answers.map(({ jumpto }) => jumpto)])].map((jumpto) => ({
        pageid: page.id,
        answerid: 0,
        jumpto,
        calculatedjump: followJump(found, page, jumpto, retake),
      })),
    );
    return { jumps, warnings: [] };
  }),

  mod_lesson_launch_attempt: siteFunction({ ...playParams, pageid: optional(int, 0) }, (params, context) => {
    const found = enter(params, context);
    const { site, user } = context;
    // Teachers get no retake, so they return before launchRetake.
    if (isTeacherOf(found, context)) {
      const hasCluster = found.pages.some(({ qtype }) => qtype === Types.cluster);
      return {
        messages: hasCluster
          ? [{ message: 'Clusters work otherwise for students. Try the lesson as one.', type: 'warning' }]
          : [],
        warnings: [],
      };
    }
    // This has to return before launchRetake, as looking back at a finished retake must not launch
    // another.
    if (params.review) return { messages: [], warnings: [] };
    const retake = launchRetake(site, found, user);
    // The clock is set only when a timed lesson is launched without a page. With a pageid, as when
    // going on, the start stays as launchRetake gave it.
    if (!params.pageid && found.timelimit) retake.started = secondsOf(site);
    return { messages: found.timelimit ? [{ message: 'The clock is running.', type: 'notice' }] : [], warnings: [] };
  }),

  mod_lesson_get_page_data: siteFunction(
    { ...playParams, pageid: int, returncontents: optional(flag, false) },
    (params, context) => {
      const found = enter(params, context);
      const retake = isTeacherOf(found, context) ? undefined : playedRetake(found, params.review, context);
      // The result is dropped: the call is there to refuse an unknown id before findShownPage
      // looks for the page to show, which can be another one.
      pageOf(found, params.pageid);
      const page = findShownPage(found, params.pageid, retake);
      const common = {
        ongoingscore: params.review ? '' : ongoingScoreOf(found, retake),
        progress: retake ? progressOf(retake) : 0,
        displaymenu: found.displayleft,
        messages: [],
        contentfiles: [],
        warnings: [],
      };
      // No page to show means the end of the lesson, and the app learns it from newpageid.
      if (!page) return { ...common, newpageid: Jumps.end, answers: [] };
      // In review the last answer given on this page is drawn with it. While playing, no earlier
      // answer is passed on.
      const attempt = params.review ? retake?.attempts.findLast(({ pageid }) => pageid === page.id) : undefined;
      return {
        ...common,
        page: describePage(found, page),
        newpageid: page.id,
        ...(params.returncontents && { pagecontent: drawPage(page, attempt) }),
        answers: page.answers.map((answer) => ({
          ...answer,
          answerfiles: [],
          responsefiles: [],
          grade: 0,
          flags: 0,
          answerformat: 1,
          responseformat: 1,
        })),
      };
    },
  ),

  mod_lesson_process_page: siteFunction(
    { ...playParams, pageid: int, data: listOf(recordOf({ name: text, value: text })) },
    (params, context) => {
      const found = enter(params, context);
      // Turns the list of pairs into an object for judge; if a name comes twice, the last value
      // wins.
      const fields = Object.fromEntries(params.data.map(({ name, value }) => [name, value]));
      return processPage(found, pageOf(found, params.pageid), fields, params.review, context);
    },
  ),

  mod_lesson_finish_attempt: siteFunction({ ...playParams, outoftime: optional(flag, false) }, (params, context) => {
    const found = enter(params, context);
    const { site } = context;
    if (isTeacherOf(found, context)) return { data: describeTeachersEnd(found), messages: [], warnings: [] };
    const retake = playedRetake(found, params.review, context);
    if (!retake) throw new SiteRefusal('notstarted', 'You have not begun this lesson.');
    // The finish time is set before noteFinish and describeEnd, as both are given the retake. In
    // review the original time is kept.
    if (!params.review) {
      retake.finished = secondsOf(site);
      noteFinish(retake, context);
    }
    return { ...describeEnd(retake, params.outoftime, params.review, context), warnings: [] };
  }),

  mod_lesson_get_content_pages_viewed: siteFunction(
    { lessonid: int, lessonattempt: int, userid: optional(int, 0) },
    ({ lessonid, lessonattempt }, context) => {
      const found = lessonById(lessonid, context);
      const own = retakesOf(context.site, found).filter(({ user }) => user.id === context.user.id);
      // An unknown number gives an empty list and no refusal.
      const views = own.find(({ number }) => number === lessonattempt)?.views ?? [];
      return {
        pages: views.map((view, id) => ({
          id,
          lessonid,
          userid: context.user.id,
          retry: lessonattempt,
          nextpageid: 0,
          ...view,
        })),
        warnings: [],
      };
    },
  ),

  mod_lesson_get_questions_attempts: siteFunction(
    {
      lessonid: int,
      attempt: int,
      correct: optional(flag, false),
      pageid: optional(int, 0),
      userid: optional(int, 0),
    },
    ({ lessonid, attempt, correct, pageid, userid }, context) => {
      const found = lessonById(lessonid, context);
      // A userid of 0 stands for the caller.
      const of = userid || context.user.id;
      if (of !== context.user.id && !isTeacherOf(found, context))
        throw new SiteRefusal('nopermission', 'You may not see this.');
      const made =
        retakesOf(context.site, found).find(({ user, number }) => user.id === of && number === attempt)?.attempts ?? [];
      // Both filters are off by default: correct as false lets right and wrong answers through,
      // and pageid 0 means all pages.
      const attempts = made.filter((one) => (!correct || one.correct) && (!pageid || one.pageid === pageid));
      return {
        attempts: attempts.map((one, id) => ({ id, lessonid, userid: of, retry: attempt, ...one })),
        warnings: [],
      };
    },
  ),

  mod_lesson_get_user_timers: siteFunction(
    { lessonid: int, userid: optional(int, 0) },
    ({ lessonid, userid }, context) => {
      const found = lessonById(lessonid, context);
      const of = userid || context.user.id;
      // A retake that is not finished repeats its start: started 100 and finished 0 give
      // lessontime 100 and completed false.
      const timers = retakesOf(context.site, found)
        .filter(({ user }) => user.id === of)
        .map(({ started, finished }, id) => ({
          id,
          lessonid,
          userid: of,
          starttime: started,
          lessontime: finished || started,
          completed: !!finished,
          timemodifiedoffline: 0,
        }));
      return { timers, warnings: [] };
    },
  ),

  mod_lesson_get_attempts_overview: siteFunction(
    { lessonid: int, groupid: optional(int, 0) },
    ({ lessonid, groupid }, context) => {
      const found = lessonById(lessonid, context);
      const { site } = context;
      if (!isTeacherOf(found, context)) throw new SiteRefusal('nopermission', 'You may not see this.');
      // If no group has the given id, members is undefined and the filter below lets every retake
      // through. Members are usernames, not ids.
      const members = site.state(groups).find(({ id }) => id === groupid)?.members;
      const retakes = retakesOf(site, found).filter(({ user }) => !members || members.includes(user.username));
      const data = describeOverview(retakes, ({ user }) => fullName(user));
      return { ...(data && { data }), warnings: [] };
    },
  ),

  mod_lesson_get_user_attempt: siteFunction(
    { lessonid: int, userid: int, lessonattempt: int },
    ({ lessonid, userid, lessonattempt }, context) => {
      const found = lessonById(lessonid, context);
      const retakes = retakesOf(context.site, found);
      // Checked before the search, so a student gets the same refusal whether or not the other
      // user has such an attempt.
      if (userid !== context.user.id && !isTeacherOf(found, context))
        throw new SiteRefusal('nopermission', 'You may not see this.');
      const retake = retakes.find(({ user, number }) => user.id === userid && number === lessonattempt);
      if (!retake) throw new SiteRefusal('cannotfindattempt', 'There is no such attempt.');
      return describeRetake(retake, retakes);
    },
  ),
};
