/*
 * Runs quizzes from the first look to the review: access information, attempts, answers, grades
 * and feedback. Quiz ids are resolved by one helper that also enters the course, and calls on a
 * running attempt go through another that finds the caller's own attempt and checks the password
 * and confirmation again. Attempts are shared objects that change as answers are processed and
 * pages viewed. The order is start, then view, save and process, then review, and calls that come
 * too early or too late are refused.
 */
import { enterCourse, teaches } from '../course-access';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, float, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { BANK } from '../questions/bank';
import {
  attemptsAt,
  endOf,
  findAttempt,
  gradeOf,
  isOver,
  now,
  processAnswers,
  saveAnswers,
  type SiteAttempt,
  slotsByPage,
  startAttempt,
} from '../quizzes/attempts';
import { describeAttempt, describeQuestions, describeQuiz } from '../quizzes/descriptions';
import { noteAttempt, noteView } from '../quizzes/effects';
import { accessRules, findQuiz, type SiteQuiz } from '../quizzes/quizzes';
import { SiteRefusal } from '../refusal';

/**
 * The shared answer of calls that have nothing to report but success.
 */
const DONE = { status: true, warnings: [] };
/** What users can see of finished attempts: everything, including marks. */
const REVIEW_OPTIONS = [
  { name: 'marks', value: 2 },
  { name: 'overallfeedback', value: 1 },
  { name: 'correctness', value: 1 },
];

/**
 * Answers and preflight data arrive as lists of name and value pairs. The same parser also
 * supplies the type for the helpers below.
 */
const pairs = listOf(recordOf({ name: text, value: text }));
/**
 * The parameters shared by the calls on a running attempt. Preflight data may be missing, which is
 * fine for quizzes that ask for neither a password nor a confirmation.
 */
const attemptParams = { attemptid: int, preflightdata: optional(pairs, []) };
/**
 * If a name occurs twice, the last value wins.
 */
const toRecord = (list: ReturnType<typeof pairs>): Record<string, string> =>
  Object.fromEntries(list.map(({ name, value }) => [name, value]));

/**
 * Callers pass the number of the quiz, which is the module's instance and not its id. Entering the
 * course here means that functions using this helper needn't do it themselves.
 */
function quizById(id: number, context: CallContext): SiteQuiz {
  const quiz = findQuiz(context.site, ({ instance }) => instance === id);
  enterCourse(quiz.courseid, context);
  return quiz;
}

/**
 * Decides between preview and real attempt, and whether somebody else's attempts may be seen.
 */
const isTeacherOf = (quiz: SiteQuiz, context: CallContext): boolean =>
  teaches(context.user, enterCourse(quiz.courseid, context));

/** The attempts of a user. Fails if the caller can't see them. */
function attemptsOfUser(quizId: number, userId: number, context: CallContext): SiteAttempt[] {
  // A userId of 0 means the caller. Asking for one's own attempts needs no further permission;
  // those of anybody else are for teachers of the course.
  const quiz = quizById(quizId, context);
  if (userId && userId !== context.user.id && !isTeacherOf(quiz, context))
    throw new SiteRefusal('nopermission', 'You may not see this.');
  return attemptsAt(context.site, quiz, userId ? context.site.user(userId) : context.user);
}

/** The attempt that the caller is working on. Fails if an access rule forbids it. */
function playedAttempt(
  { attemptid, preflightdata }: { attemptid: number; preflightdata: ReturnType<typeof pairs> },
  context: CallContext,
): SiteAttempt {
  // The condition limits this to the caller's own attempts, for teachers as well. Looking at the
  // finished attempts of others is left to the review functions.
  const attempt = findAttempt(context.site, attemptid, ({ user }) => user.id === context.user.id);
  checkPreflight(attempt.quiz, preflightdata);
  return attempt;
}

/**
 * Both checks can apply to the same quiz. They run on each call for an attempt and not just at the
 * start, so the app has to send the data every time. The confirmation must be exactly the string
 * "1".
 */
function checkPreflight({ password, allowofflineattempts }: SiteQuiz, preflightdata: ReturnType<typeof pairs>): void {
  const { quizpassword, confirmdatasaved } = toRecord(preflightdata);
  if (password && quizpassword !== password)
    throw new SiteRefusal('passworderror', 'The password entered was incorrect.');
  if (allowofflineattempts && confirmdatasaved !== '1')
    throw new SiteRefusal('datasavednotconfirmed', 'Please confirm that your work is saved.');
}

/** Why the user can't start another attempt now. */
function reasonsAgainst({ attempts, delay }: SiteQuiz, made: SiteAttempt[]): string[] {
  // Takes the last element as the latest attempt, so the list has to be in the order in which
  // attempts were made.
  const last = made.at(-1);
  // A limit of 0 means any number of attempts. Once the limit is reached, waiting is no longer
  // mentioned, as it wouldn't help.
  if (attempts && made.length >= attempts) return ['No more attempts are allowed.'];
  // The delay counts from the end of the last attempt: finished at 1000 with a delay of 600, the
  // next one can start from 1600 on.
  return last && now() < last.finished + delay ? ['You have to wait before you can attempt this quiz again.'] : [];
}

/** Why no user can attempt the quiz now. */
const reasonsForAll = ({ timeopen, timeclose }: SiteQuiz): string[] =>
  [timeopen > now() && 'This quiz is not open yet.', timeclose && timeclose < now() && 'This quiz is closed.'].filter(
    (reason) => typeof reason === 'string',
  );

/**
 * Previews by teachers don't count, nor do attempts whose grade is still null. Without any grade
 * the result is undefined, because Math.max of nothing would be -Infinity.
 */
const bestGradeOf = (attempts: SiteAttempt[]): number | undefined => {
  const grades = attempts
    .filter(({ isPreview }) => !isPreview)
    .map(gradeOf)
    .filter((grade) => grade !== null);
  return grades.length ? Math.max(...grades) : undefined;
};

/**
 * Expects a share of the maximum grade, not a grade. The limits belong to the better text: 5 of 10
 * gives 0.5 and the middle one, 8 of 10 gives 0.8 and the best one.
 */
function feedbackFor(share: number): string {
  if (share < 0.5) return '<p>Read the chapter once more, then try again.</p>';
  return share < 0.8 ? '<p>Well on the way.</p>' : '<p><b>Splendid.</b> Nothing to add.</p>';
}

export const quiz: SiteFunctions = {
  mod_quiz_get_quizzes_by_courses: siteFunction({ courseids: optional(listOf(int), []) }, ({ courseids }, context) => ({
    quizzes: courseids
      .flatMap((id) => enterCourse(id, context).sections)
      .flatMap(({ modules }) => modules)
      .filter(({ modname }) => modname === 'quiz')
      .map(({ id }) => describeQuiz(findQuiz(context.site, (module) => module.id === id))),
    warnings: [],
  })),

  mod_quiz_get_quiz_access_information: siteFunction({ quizid: int }, ({ quizid }, context) => {
    const found = quizById(quizid, context);
    const rules = accessRules(found);
    // Teachers preview and students attempt, so canattempt and canpreview exclude each other.
    const isTeacher = isTeacherOf(found, context);
    // Rules without a text are named but not described. The reasons here are those that hold for
    // everyone; the personal ones, such as the number of attempts, come from the function for
    // attempt access.
    return {
      canattempt: !isTeacher,
      canmanage: isTeacher,
      canpreview: isTeacher,
      canreviewmyattempts: true,
      canviewreports: isTeacher,
      accessrules: rules.flatMap(({ text: told }) => told ?? []),
      activerulenames: rules.map(({ name }) => name),
      preventaccessreasons: reasonsForAll(found),
      warnings: [],
    };
  }),

  mod_quiz_get_attempt_access_information: siteFunction(
    { quizid: int, attemptid: optional(int, 0) },
    ({ quizid, attemptid }, context) => {
      const found = quizById(quizid, context);
      const made = attemptsAt(context.site, found, context.user);
      // With the default id of 0, or one that isn't among the caller's attempts, nothing is found
      // and endtime becomes null.
      const attempt = made.find(({ id }) => id === attemptid);
      const reasons = reasonsAgainst(found, made);
      const last = made.at(-1);
      // The quiz is finished for this user only if there is a limit, it is used up and the last
      // attempt is over. With a limit of 2 and the second attempt still running, isfinished is
      // false although no new attempt is possible.
      return {
        endtime: attempt && endOf(attempt) ? endOf(attempt) : null,
        isfinished: !!found.attempts && made.length >= found.attempts && !!last && isOver(last),
        preventnewattemptreasons: reasons,
        warnings: [],
      };
    },
  ),

  mod_quiz_get_quiz_required_qtypes: siteFunction({ quizid: int }, ({ quizid }, context) => ({
    questiontypes: [
      ...new Set(
        quizById(quizid, context)
          .pages.flat()
          .flatMap((name) => BANK[name]?.type ?? []),
      ),
    ],
    warnings: [],
  })),

  mod_quiz_get_user_attempts: siteFunction(
    {
      quizid: int,
      userid: optional(int, 0),
      status: optional(oneOf('all', 'finished', 'unfinished'), 'finished'),
      includepreviews: optional(flag, false),
    },
    ({ quizid, userid, status, includepreviews }, context) => ({
      attempts: attemptsOfUser(quizid, userid, context)
        .filter(
          (attempt) =>
            (includepreviews || !attempt.isPreview) &&
            (status === 'all' || isOver(attempt) === (status === 'finished')),
        )
        .map(describeAttempt),
      warnings: [],
    }),
  ),

  mod_quiz_get_user_best_grade: siteFunction(
    { quizid: int, userid: optional(int, 0) },
    ({ quizid, userid }, context) => {
      const grade = bestGradeOf(attemptsOfUser(quizid, userid, context));
      // The comparison with undefined matters, because a grade of 0 is a grade too. Without one,
      // the property is left out altogether. Half of the maximum is enough to pass.
      return {
        hasgrade: grade !== undefined,
        ...(grade !== undefined && { grade }),
        gradetopass: quizById(quizid, context).grade / 2,
        warnings: [],
      };
    },
  ),

  mod_quiz_get_combined_review_options: siteFunction(
    { quizid: int, userid: optional(int, 0) },
    ({ quizid, userid }, context) => {
      // The attempts aren't needed, but the call refuses users who may not see them.
      attemptsOfUser(quizid, userid, context);
      return { someoptions: REVIEW_OPTIONS, alloptions: REVIEW_OPTIONS, warnings: [] };
    },
  ),

  mod_quiz_get_quiz_feedback_for_grade: siteFunction({ quizid: int, grade: float }, ({ quizid, grade }, context) => ({
    feedbacktext: feedbackFor(grade / quizById(quizid, context).grade),
    feedbacktextformat: 1,
    feedbackinlinefiles: [],
    warnings: [],
  })),

  mod_quiz_start_attempt: siteFunction(
    { quizid: int, preflightdata: optional(pairs, []), forcenew: optional(flag, false) },
    (params, context) => {
      const found = quizById(params.quizid, context);
      const isPreview = isTeacherOf(found, context);
      const made = attemptsAt(context.site, found, context.user);
      const last = made.at(-1);
      // Only the first reason is reported, with those for everyone before the personal ones.
      // Teachers get none, so they can preview a closed quiz or one whose attempts they have used
      // up.
      const [reason] = isPreview ? [] : [...reasonsForAll(found), ...reasonsAgainst(found, made)];
      // Comes before the other reasons: with a limit of one and that attempt still running, the
      // user learns about the running attempt and not that no more are allowed. It applies to
      // previews as well.
      if (last && !isOver(last))
        throw new SiteRefusal('attemptstillinprogress', 'You already have an attempt in progress.');
      if (reason) throw new SiteRefusal('attempterror', reason);
      checkPreflight(found, params.preflightdata);
      // Nothing is created until all checks have passed, so a refused start doesn't cost an
      // attempt.
      const attempt = startAttempt(context.site, found, context.user, isPreview);
      noteAttempt(attempt, context);
      return { attempt: describeAttempt(attempt), warnings: [] };
    },
  ),

  mod_quiz_get_attempt_data: siteFunction({ ...attemptParams, page: int }, (params, context) => {
    const attempt = playedAttempt(params, context);
    const { page } = params;
    const pages = attempt.quiz.pages.length;
    // Finished and overdue are separate states. An overdue attempt is still open, but its
    // questions can't be fetched page by page any more.
    if (isOver(attempt)) throw new SiteRefusal('attemptalreadyclosed', 'This attempt has already been finished.');
    if (attempt.state === 'overdue')
      throw new SiteRefusal('attemptoverdue', 'The time for this attempt is over. It can only be submitted.');
    // Pages count from 0, so a quiz with 3 pages accepts 0 to 2.
    if (page < 0 || page >= pages) throw new SiteRefusal('Invalid page number', 'Invalid page number');
    // In sequential quizzes, pages before the one last recorded by mod_quiz_view_attempt are
    // refused. The recorded page itself can be loaded again.
    if (attempt.quiz.navmethod === 'sequential' && page < attempt.page)
      throw new SiteRefusal('Out of sequence access', "This page can't be seen again.");
    // The value -1 tells the app that this was the last page: with 3 pages, page 0 leads to 1 and
    // page 2 to -1.
    return {
      attempt: describeAttempt(attempt),
      messages: [],
      nextpage: page + 1 < pages ? page + 1 : -1,
      questions: describeQuestions(attempt, page, false),
      warnings: [],
    };
  }),

  mod_quiz_get_attempt_summary: siteFunction(attemptParams, (params, context) => {
    const attempt = playedAttempt(params, context);
    // Unlike single pages, the summary is also available for overdue attempts, which still have to
    // be submitted.
    if (isOver(attempt)) throw new SiteRefusal('attemptalreadyclosed', 'This attempt has already been finished.');
    return { questions: describeQuestions(attempt, -1, false), warnings: [] };
  }),

  mod_quiz_save_attempt: siteFunction({ ...attemptParams, data: pairs }, (params, context) => {
    // The caller's right to the attempt is checked first, as playedAttempt throws before anything
    // is saved.
    saveAnswers(playedAttempt(params, context), toRecord(params.data));
    return DONE;
  }),

  mod_quiz_process_attempt: siteFunction(
    {
      ...attemptParams,
      data: optional(pairs, []),
      finishattempt: optional(flag, false),
      timeup: optional(flag, false),
    },
    (params, context) => {
      const attempt = playedAttempt(params, context);
      processAnswers(attempt, toRecord(params.data), params.finishattempt, params.timeup);
      noteAttempt(attempt, context);
      // The state is read after processing, so the app learns whether the attempt is now finished.
      return { state: attempt.state, warnings: [] };
    },
  ),

  mod_quiz_get_attempt_review: siteFunction(
    { attemptid: int, page: optional(int, -1) },
    ({ attemptid, page }, context) => {
      // Owners and teachers of the course may look. This doesn't use playedAttempt, so no password
      // or confirmation is needed for a review.
      const attempt = findAttempt(
        context.site,
        attemptid,
        ({ user, quiz: of }) => user.id === context.user.id || isTeacherOf(of, context),
      );
      if (!isOver(attempt)) throw new SiteRefusal('attemptclosed', 'This attempt has not been finished yet.');
      if (!attempt.quiz.hasReview) throw new SiteRefusal('noreview', 'You are not allowed to review this attempt.');
      // A grade of null gives an empty string and no feedback, while 0 is sent as "0" and does get
      // feedback. That's why the comparisons are with null.
      const grade = gradeOf(attempt);
      return {
        grade: grade === null ? '' : String(grade),
        attempt: describeAttempt(attempt),
        additionaldata:
          grade === null
            ? []
            : [{ id: 'feedback', title: 'Feedback', content: feedbackFor(grade / attempt.quiz.grade) }],
        questions: describeQuestions(attempt, page, true),
        warnings: [],
      };
    },
  ),

  mod_quiz_view_quiz: siteFunction({ quizid: int }, ({ quizid }, context) => {
    noteView(quizById(quizid, context), context);
    return DONE;
  }),

  mod_quiz_view_attempt: siteFunction({ ...attemptParams, page: int }, (params, context) => {
    const attempt = playedAttempt(params, context);
    const { page } = params;
    // Remembers the page, at most the last one. Sequential quizzes only move forward: if page 2 is
    // recorded, viewing page 1 changes nothing, whereas in other quizzes 1 is recorded. The check
    // in mod_quiz_get_attempt_data depends on this.
    if (attempt.quiz.navmethod !== 'sequential' || page >= attempt.page)
      attempt.page = Math.min(page, slotsByPage(attempt.quiz).length - 1);
    return DONE;
  }),

  mod_quiz_view_attempt_summary: siteFunction(attemptParams, (params, context) => {
    // Only the access checks matter here; the summary isn't recorded as a page.
    playedAttempt(params, context);
    return DONE;
  }),

  mod_quiz_view_attempt_review: siteFunction({ attemptid: int }, ({ attemptid }, context) => {
    // The attempt itself isn't used: the search just applies the same condition as the review,
    // owner or teacher.
    findAttempt(
      context.site,
      attemptid,
      ({ user, quiz: of }) => user.id === context.user.id || isTeacherOf(of, context),
    );
    return DONE;
  }),
};
