/*
 * Answers calls about workshops: reading them, handing in work, assessing it and evaluating it. A
 * typical handler finds a record by its id, enters the course to learn whether the user teaches
 * there, and then checks role, ownership and phase. Reading handlers pass what they found to the
 * describing functions. Writing handlers run their checks first and then change the record in
 * place; edits and evaluations of existing work also call touch. Uploaded files are taken last,
 * because their area is derived from the record. A refusal is thrown as a SiteRefusal, so code
 * after a check can rely on it.
 */
import { view } from '../activities';
import { enterCourse, teaches } from '../course-access';
import { groups } from '../data/groups';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { type Answers, criteriaOf, describeForm, isComplete } from '../workshops/criteria';
import { describeAssessment, describeRow, describeSubmission } from '../workshops/descriptions';
import { describePlan } from '../workshops/plan';
import * as work from '../workshops/work';
import {
  ASSESSMENT,
  CLOSED,
  describeWorkshop,
  EVALUATION,
  findWorkshop,
  type SiteWorkshop,
  SUBMISSION,
  workshopsOf,
} from '../workshops/workshops';

/**
 * Handlers that return more than this spread it into a new object, which leaves the shared one
 * unchanged.
 */
const DONE = { status: true, warnings: [] };

/**
 * The return type never lets this stand as one branch of a conditional expression, as in
 * openSubmission and readGrade, without widening the type of the result.
 */
const refuse = (message: string): never => {
  throw new SiteRefusal('nopermissions', message, 'required_capability_exception');
};

interface Entered {
  workshop: SiteWorkshop;
  isTeacher: boolean;
}

/**
 * The role is asked for the course that enterCourse returns, so entering has to come first. The
 * role holds for that course and not for the whole site.
 */
function enter(workshop: SiteWorkshop, context: CallContext): Entered {
  return { workshop, isTeacher: teaches(context.user, enterCourse(workshop.course.id, context)) };
}

/** Opens a submission. Fails if the user can't read it. */
function openSubmission(id: number, context: CallContext): Entered & { submission: work.SiteSubmission } {
  const { submission, workshop } = work.findSubmission(context.site, id);
  const entered = enter(workshop, context);
  // Being assigned as a reviewer is enough here, whatever the phase and whether or not the
  // assessment is filled in.
  const isReviewer = work
    .workAt(context.site, workshop)
    .assessments.some((one) => one.submissionid === id && one.reviewerid === context.user.id);
  // One of these reasons suffices. Published work opens to the other students only when the
  // workshop is closed; before that, published has no effect for them.
  const isOpen =
    entered.isTeacher ||
    isReviewer ||
    submission.authorid === context.user.id ||
    (workshop.phase === CLOSED && submission.published);
  return isOpen ? { ...entered, submission } : refuse('You may not read this submission.');
}

/** Opens an assessment. Fails if the user can't read it. */
function openAssessment(id: number, context: CallContext): Entered & { assessment: work.SiteAssessment } {
  const { assessment, submission, workshop } = work.findAssessment(context.site, id);
  const entered = enter(workshop, context);
  const { user } = context;
  // The author of the assessed work has to wait for the closed phase, while the reviewer and
  // teachers can read the assessment at any time.
  const isOpen =
    entered.isTeacher ||
    assessment.reviewerid === user.id ||
    (submission.authorid === user.id && workshop.phase === CLOSED);
  return isOpen ? { ...entered, assessment } : refuse('You may not read this assessment.');
}

/** Replaces the files by those that were uploaded. */
function takeFiles(area: string, itemId: number | undefined, { site, user }: CallContext): void {
  // Both undefined and 0 mean that nothing was uploaded, and then the files aren't touched. An
  // absent field in an assessment form arrives here as 0, since Number('') is 0.
  if (itemId) site.files.takeDraft(user, itemId, area);
}

/** Why something can't be submitted, if so. */
function checkSubmission({ phase, submissiontypefile }: SiteWorkshop, title: string, attachmentsid?: number): void {
  // The phase is checked for new and for changed submissions alike, so an author can't edit the
  // work once assessing has begun.
  if (phase !== SUBMISSION) refuse('Nobody can hand in now.');
  // A title of nothing but spaces counts as empty. This refusal and the next have error codes of
  // their own, so a caller can tell them from a missing permission.
  if (!title.trim()) throw new SiteRefusal('errorsubmissiontitle', 'A submission needs a title.');
  if (attachmentsid && !submissiontypefile) throw new SiteRefusal('errorfiles', 'This workshop takes no files.');
}

/** The answers in the fields of a form, sorted by criterion. */
function readAnswers(strategy: string, data: { name: string; value: string }[]): Answers {
  // Fields belong to a criterion by its position, counted from 0, and the result has one answer
  // per criterion in that same order.
  return criteriaOf(strategy).map(({ id }, index) => {
    // The part before the first double underscore becomes the key: gradeid__idx_0 gives gradeid
    // for the first criterion. The double underscore in the suffix keeps position 1 apart from 11,
    // as a name ending in __idx_11 doesn't end in __idx_1.
    const own = data
      .filter(({ name }) => name.endsWith(`__idx_${index}`))
      .map(({ name, value }) => [name.split('__')[0], value]);
    // These two fields identify the criterion and are checked below. Whatever else was sent for
    // this position is the answer.
    const { dimensionid, gradeid, ...answer } = Object.fromEntries(own) as Record<string, string>;
    // A missing dimensionid becomes NaN, which equals no id, so it is refused as well. The gradeid
    // has to be present but may be empty.
    if (Number(dimensionid) !== id || gradeid === undefined)
      throw new SiteRefusal('invaliddimension', `Criterion ${index + 1} is another one.`);
    return answer;
  });
}

/** The grade with which a teacher overrides the calculated one. `undefined` if there is none. */
function readGrade(value: string, max: number): number | undefined {
  // Empty text has to be caught before the conversion, because Number('') is 0 and would turn "no
  // override" into a grade of zero.
  if (value === '') return undefined;
  // Both ends are allowed: with a maximum of 80, "80" passes and "81" is refused. Text that isn't
  // a number becomes NaN, fails both comparisons and is refused too.
  return Number(value) >= 0 && Number(value) <= max ? Number(value) : refuse(`The grade ${value} is not possible.`);
}

export const workshop: SiteFunctions = {
  mod_workshop_get_workshops_by_courses: siteFunction({ courseids: listOf(int) }, ({ courseids }, context) => ({
    workshops: courseids
      .flatMap((id) => workshopsOf(context.site, enterCourse(id, context)))
      .map((one) => describeWorkshop(one, context.site.module(one.cmid).module, context.fileUrl)),
    warnings: [],
  })),

  mod_workshop_get_workshop_access_information: siteFunction({ workshopid: int }, ({ workshopid }, context) => {
    const {
      workshop: { phase },
      isTeacher,
    } = enter(findWorkshop(context.site, workshopid), context);
    // Unlike cansubmit, which depends on the role alone, this also needs the submission phase. A
    // student in the assessment phase gets cansubmit true but creatingsubmissionallowed false.
    const isSubmitting = !isTeacher && phase === SUBMISSION;
    return {
      cansubmit: !isTeacher,
      canviewallsubmissions: isTeacher,
      canviewpublishedsubmissions: true,
      canpublishsubmissions: isTeacher,
      canviewallassessments: isTeacher,
      canswitchphase: isTeacher,
      canmanageexamples: isTeacher,
      canallocate: isTeacher,
      canoverridegrades: isTeacher,
      candeletesubmissions: isTeacher,
      creatingsubmissionallowed: isSubmitting,
      modifyingsubmissionallowed: isSubmitting,
      assessingallowed: phase === ASSESSMENT,
      warnings: [],
    };
  }),

  mod_workshop_get_user_plan: siteFunction({ workshopid: int }, ({ workshopid }, context) => {
    const { workshop, isTeacher } = enter(findWorkshop(context.site, workshopid), context);
    return { userplan: describePlan(context.site, workshop, context.user, isTeacher), warnings: [] };
  }),

  mod_workshop_get_submissions: siteFunction(
    { workshopid: int, userid: int, groupid: int },
    ({ workshopid, userid, groupid }, context) => {
      const { workshop, isTeacher } = enter(findWorkshop(context.site, workshopid), context);
      const { site, user } = context;
      const { submissions, assessments } = work.workAt(site, workshop);
      // If no group has this id, members is undefined and the list isn't narrowed by group.
      const members = site.state(groups).find(({ id }) => id === groupid)?.members;
      // Collects the submissions that this user reviews, so that the filter below needs one lookup
      // for each submission instead of a search through the assessments.
      const judged = new Set(
        assessments.filter(({ reviewerid }) => reviewerid === user.id).map(({ submissionid }) => submissionid),
      );
      // This is the same rule as in openSubmission. The two have to change together, or the list
      // would show work that can't be opened, or hide work that can.
      const seen = submissions.filter(
        (one) =>
          isTeacher || one.authorid === user.id || judged.has(one.id) || (workshop.phase === CLOSED && one.published),
      );
      // The filters by user and group apply to what the caller may see, so they can narrow the
      // list but never widen it. A userid of 0 asks for everybody. Groups list usernames, hence
      // the lookup of the author.
      const asked = seen.filter(
        ({ authorid }) =>
          (!userid || authorid === userid) && (!members || members.includes(site.user(authorid).username)),
      );
      return {
        submissions: asked.map((one) => describeSubmission(one, workshop, isTeacher, context)),
        totalcount: asked.length,
        warnings: [],
      };
    },
  ),

  mod_workshop_get_submission: siteFunction({ submissionid: int }, ({ submissionid }, context) => {
    const { submission, workshop, isTeacher } = openSubmission(submissionid, context);
    return { submission: describeSubmission(submission, workshop, isTeacher, context), warnings: [] };
  }),

  mod_workshop_get_grades: siteFunction({ workshopid: int }, ({ workshopid }, context) => {
    const { workshop } = enter(findWorkshop(context.site, workshopid), context);
    const { grade, gradinggrade, phase } = workshop;
    const row = describeRow(context.user, workshop, context);
    // An override replaces the calculated grade even if it is 0, since ?? passes over null and
    // undefined only.
    const own = row.submissiongradeover ?? row.submissiongrade;
    // A grade of 60 out of 80 reads "60 / 80". Without a number the text is empty.
    const describe = (points: unknown, max: number): string => (typeof points === 'number' ? `${points} / ${max}` : '');
    // Before the workshop is closed, the two grades are left out of the answer altogether rather
    // than sent as empty text.
    if (phase !== CLOSED) return { warnings: [] };
    return {
      submissionlongstrgrade: describe(own, grade),
      assessmentlongstrgrade: describe(row.gradinggrade, gradinggrade),
      warnings: [],
    };
  }),

  mod_workshop_get_grades_report: siteFunction(
    { workshopid: int, groupid: optional(int, 0), page: int, perpage: int },
    ({ workshopid, groupid, page, perpage }, context) => {
      const { workshop, isTeacher } = enter(findWorkshop(context.site, workshopid), context);
      const { site } = context;
      if (!isTeacher) refuse('You may not see what everybody got.');
      const members = site.state(groups).find(({ id }) => id === groupid)?.members;
      // The group is applied before paging, so each page is filled from the members of the group.
      const students = workshop.course.students
        .filter((username) => !members || members.includes(username))
        .map((username) => site.user(username));
      // Pages count from 0: page 1 with 10 per page takes the students at positions 10 to 19. A
      // page past the end gives an empty list.
      const rows = students
        .slice(page * perpage, (page + 1) * perpage)
        .map((student) => describeRow(student, workshop, context));
      // The total counts the students before paging, which lets a caller work out how many pages
      // there are.
      return { report: { grades: rows, totalcount: students.length }, warnings: [] };
    },
  ),

  mod_workshop_get_submission_assessments: siteFunction({ submissionid: int }, ({ submissionid }, context) => {
    const { submission, workshop, isTeacher } = openSubmission(submissionid, context);
    const isAuthor = submission.authorid === context.user.id;
    // openSubmission also admits reviewers and, for published work, other students. They may read
    // the work but not its assessments, so this narrower check is needed on top.
    if (!isTeacher && !(isAuthor && workshop.phase === CLOSED)) refuse('You may not see what others say.');
    const received = work.workAt(context.site, workshop).assessments.filter((one) => one.submissionid === submissionid);
    return { assessments: received.map((one) => describeAssessment(one, workshop, context)), warnings: [] };
  }),

  mod_workshop_get_reviewer_assessments: siteFunction(
    { workshopid: int, userid: optional(int, 0) },
    ({ workshopid, userid }, context) => {
      const { workshop, isTeacher } = enter(findWorkshop(context.site, workshopid), context);
      // A userid of 0, which is also the default, stands for the caller. Students can ask for no
      // one else.
      const reviewerId = userid || context.user.id;
      if (!isTeacher && reviewerId !== context.user.id) refuse('You may not see what others say.');
      const given = work
        .workAt(context.site, workshop)
        .assessments.filter(({ reviewerid }) => reviewerid === reviewerId);
      return { assessments: given.map((one) => describeAssessment(one, workshop, context)), warnings: [] };
    },
  ),

  mod_workshop_get_assessment: siteFunction({ assessmentid: int }, ({ assessmentid }, context) => {
    const { assessment, workshop, isTeacher } = openAssessment(assessmentid, context);
    // as some sites only show assessments to their reviewers in the list, the app has to cope without this
    const isOwn = assessment.reviewerid === context.user.id;
    // Teachers are exempt, even for assessments of their own. With another strategy, reviewers can
    // read theirs here.
    if (!isTeacher && workshop.strategy === 'comments' && isOwn) refuse('You may not read this assessment by itself.');
    return { assessment: describeAssessment(assessment, workshop, context), warnings: [] };
  }),

  mod_workshop_get_assessment_form_definition: siteFunction(
    { assessmentid: int, mode: oneOf('assessment', 'preview') },
    ({ assessmentid }, context) => {
      const { assessment, workshop } = openAssessment(assessmentid, context);
      return describeForm(workshop.strategy, assessment.answers);
    },
  ),

  mod_workshop_add_submission: siteFunction(
    { workshopid: int, title: text, content: optional(text, ''), attachmentsid: optional(int) },
    ({ workshopid, title, content, attachmentsid }, context) => {
      const { workshop, isTeacher } = enter(findWorkshop(context.site, workshopid), context);
      const { site, user } = context;
      if (isTeacher) refuse('Only students hand in.');
      checkSubmission(workshop, title, attachmentsid);
      // Each author has at most one submission in a workshop; later changes go through the update
      // function.
      if (work.workAt(site, workshop).submissions.some(({ authorid }) => authorid === user.id))
        refuse('You have handed in already.');
      // The submission has to exist before the files are taken, because attachmentsArea needs it.
      const submission = work.addSubmission(site, workshop, user, title, content);
      takeFiles(work.attachmentsArea(submission), attachmentsid, context);
      return { ...DONE, submissionid: submission.id };
    },
  ),

  mod_workshop_update_submission: siteFunction(
    { submissionid: int, title: text, content: optional(text, ''), attachmentsid: optional(int) },
    ({ submissionid, title, content, attachmentsid }, context) => {
      const { submission, workshop } = openSubmission(submissionid, context);
      // Opening succeeds for teachers and reviewers too, so authorship is checked separately
      // before anything is changed.
      if (submission.authorid !== context.user.id) refuse('This is the work of somebody else.');
      checkSubmission(workshop, title, attachmentsid);
      // Title and content are both replaced. As content defaults to empty text, a call that leaves
      // it out clears the old content.
      Object.assign(submission, { title, content });
      takeFiles(work.attachmentsArea(submission), attachmentsid, context);
      work.touch(submission);
      return DONE;
    },
  ),

  mod_workshop_delete_submission: siteFunction({ submissionid: int }, ({ submissionid }, context) => {
    const { submission, workshop, isTeacher } = openSubmission(submissionid, context);
    if (!isTeacher) refuse('Only teachers delete submissions.');
    // Deleting is refused as soon as one assessment refers to the submission, so no assessment is
    // left pointing at deleted work.
    if (work.workAt(context.site, workshop).assessments.some((one) => one.submissionid === submissionid))
      refuse('Somebody has to assess it.');
    // the submission stays in the list, so that its id isn't used for another one
    submission.workshopid = 0;
    return DONE;
  }),

  mod_workshop_update_assessment: siteFunction(
    { assessmentid: int, data: listOf(recordOf({ name: text, value: text })) },
    ({ assessmentid, data }, context) => {
      const { assessment, workshop, isTeacher } = openAssessment(assessmentid, context);
      const { strategy, phase, overallfeedbackmode } = workshop;
      // Teachers and authors get past openAssessment as well, but writing is reserved for the
      // assigned reviewer.
      if (phase !== ASSESSMENT || assessment.reviewerid !== context.user.id) refuse('You can’t assess this now.');
      const answers = readAnswers(strategy, data);
      // A field that wasn't sent reads as empty text, and if a name occurs twice, the first one
      // counts.
      const valueOf = (wanted: string): string => data.find(({ name }) => name === wanted)?.value ?? '';
      // The form states its own number of criteria in nodims. With three criteria it has to be
      // "3"; a missing field counts as 0 and makes the form incomplete.
      const isWhole = isComplete(strategy, answers) && Number(valueOf('nodims')) === answers.length;
      if (!isWhole) throw new SiteRefusal('incomplete', 'Please fill in the whole form.');
      // In mode 2 the overall feedback is required. In other modes it may stay empty and is stored
      // that way.
      if (overallfeedbackmode === 2 && !valueOf('feedbackauthor'))
        throw new SiteRefusal('incomplete', 'Please say something about the work as a whole.');

      Object.assign(assessment, { answers, feedbackauthor: valueOf('feedbackauthor') });
      // The weight is taken from teachers alone. Empty text keeps the old weight, while "0" is
      // text with content and is stored as 0.
      if (isTeacher && valueOf('weight')) assessment.weight = Number(valueOf('weight'));
      takeFiles(work.feedbackArea(assessment), Number(valueOf('feedbackauthorattachmentsid')), context);
      work.touch(assessment);
      // The grade is described after the new answers are stored, so it belongs to them and not to
      // the previous ones.
      return { ...DONE, rawgrade: describeAssessment(assessment, workshop, context).grade };
    },
  ),

  mod_workshop_evaluate_submission: siteFunction(
    { submissionid: int, feedbacktext: text, feedbackformat: int, published: flag, gradeover: text },
    ({ submissionid, feedbacktext, published, gradeover }, context) => {
      const { submission, workshop, isTeacher } = openSubmission(submissionid, context);
      if (!isTeacher || workshop.phase !== EVALUATION) refuse('You can’t evaluate this now.');
      const given = readGrade(gradeover, workshop.grade);
      // The teacher is recorded only along with an override. Without one, both fields are set to
      // undefined, which also removes an earlier override.
      const gradeoverby = given === undefined ? undefined : context.user.id;
      Object.assign(submission, { feedbackauthor: feedbacktext, published, gradeover: given, gradeoverby });
      work.touch(submission);
      return DONE;
    },
  ),

  mod_workshop_evaluate_assessment: siteFunction(
    { assessmentid: int, feedbacktext: text, feedbackformat: int, weight: int, gradinggradeover: text },
    ({ assessmentid, feedbacktext, weight, gradinggradeover }, context) => {
      const { assessment, workshop, isTeacher } = openAssessment(assessmentid, context);
      const given = readGrade(gradinggradeover, workshop.gradinggrade);
      if (!isTeacher) refuse('Only teachers evaluate assessments.');
      // The override is entered in points of the workshop but stored as a percentage: 15 points
      // with a maximum of 20 become 75. Code that reads the field has to scale it back.
      Object.assign(assessment, {
        feedbackreviewer: feedbacktext,
        weight,
        gradinggradeover: given === undefined ? undefined : (given / workshop.gradinggrade) * 100,
        gradinggradeoverby: given === undefined ? undefined : context.user.id,
      });
      work.touch(assessment);
      return DONE;
    },
  ),

  mod_workshop_view_workshop: view('workshop', 'workshopid'),

  mod_workshop_view_submission: siteFunction({ submissionid: int }, ({ submissionid }, context) => {
    // Called for its check alone: viewing fails for the same users as reading does, and the result
    // isn't needed.
    openSubmission(submissionid, context);
    return DONE;
  }),
};
