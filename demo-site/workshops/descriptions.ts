/*
 * Turns the stored submissions and assessments of a workshop into the records that the app
 * receives. Calculated grades are worked out anew at each call from the answers and the phase,
 * while those set by teachers are passed along beside them. `describeSubmission` and
 * `describeAssessment` each handle one item together with its files; `describeRow` gathers what
 * one user has handed in, received and given. It gets both lists from `workAt`, which can create
 * the first submissions of a workshop when called.
 */
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopReportReviewer,
  AddonModWorkshopReportRow,
  AddonModWorkshopSubmission,
} from '@/addons/mod/workshop/types';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import type { SiteUser } from '../data/users';
import { toHtml } from '../escape';
import type { CallContext } from '../function';
import { gradeOf } from './criteria';
import {
  attachmentsArea,
  calculatedGrade,
  contentArea,
  feedbackArea,
  gradingGradeOf,
  type SiteAssessment,
  type SiteSubmission,
  workAt,
} from './work';
import { CLOSED, type SiteWorkshop } from './workshops';

/**
 * Files are tied to an item only by the path of their area, which contains its id. They show up
 * here only if they were added under exactly that path.
 */
const listFiles = (area: string, { site, fileUrl }: CallContext) =>
  site.files.list(area).map(({ path }) => site.files.describe(path, fileUrl));

/** A submission in the form that the app gets. Authors only see their grade when the workshop is closed. */
export function describeSubmission(
  submission: SiteSubmission,
  workshop: SiteWorkshop,
  isTeacher: boolean,
  context: CallContext,
): AddonModWorkshopSubmission {
  const {
    id,
    workshopid,
    authorid,
    title,
    content,
    timecreated,
    timemodified,
    published,
    gradeover,
    gradeoverby,
    feedbackauthor,
  } = submission;
  // Assessments that are still without answers are included, as `calculatedGrade` leaves them out
  // itself.
  const received = workAt(context.site, workshop).assessments.filter(({ submissionid }) => submissionid === id);
  const attachmentfiles = listFiles(attachmentsArea(submission), context);
  const isTold = isTeacher || workshop.phase === CLOSED;
  // Until the workshop is closed, authors get a record in which the grade fields are absent rather
  // than null, because spreading `false` adds nothing. In the content, the slash after the
  // placeholder is replaced too, since the path of the area ends with its own.
  return {
    id,
    workshopid,
    authorid,
    title: toHtml(title),
    timecreated,
    timemodified,
    published,
    example: false,
    contenttrust: 0,
    late: 0,
    attachment: attachmentfiles.length ? 1 : 0,
    content: content.replaceAll(`${AREA_FILES_PLACEHOLDER}/`, context.fileUrl(contentArea(submission))),
    contentfiles: listFiles(contentArea(submission), context),
    attachmentfiles,
    ...(isTold && {
      grade: calculatedGrade(workshop, received),
      gradeover: gradeover ?? null,
      gradeoverby: gradeoverby ?? null,
      feedbackauthor,
    }),
  };
}

/**
 * Both grades are in per cent here, unlike in `describeRow`. `grade` is there as soon as there are
 * answers, while `gradinggrade` stays null until the evaluation phase.
 */
export function describeAssessment(
  assessment: SiteAssessment,
  workshop: SiteWorkshop,
  context: CallContext,
): AddonModWorkshopAssessment {
  // The answers are taken out so that the spread below doesn't send them along.
  const { answers, gradinggradeover, gradinggradeoverby, ...record } = assessment;
  return {
    ...record,
    grade: answers ? gradeOf(workshop.strategy, answers) : null,
    gradinggrade: gradingGradeOf(workshop, assessment),
    gradinggradeover: gradinggradeover ?? null,
    gradinggradeoverby: gradinggradeoverby ?? null,
    feedbackattachmentfiles: listFiles(feedbackArea(assessment), context),
    feedbackcontentfiles: [],
  };
}

/** What a user has submitted and assessed, with the grades. Here, grades are in points. */
export function describeRow(
  { id }: SiteUser,
  workshop: SiteWorkshop,
  { site }: CallContext,
): AddonModWorkshopReportRow {
  const { submissions, assessments } = workAt(site, workshop);
  const submission = submissions.find(({ authorid }) => authorid === id);
  // A missing grade stays null, so that it can't be mistaken for 0 points. 80 per cent of a
  // maximum of 50 are 40 points.
  const toPoints = (percent: number | null | undefined, max: number): number | null =>
    percent === null || percent === undefined ? null : Math.round((percent * max) / 100);
  // `userid` is the person at the other end: the reviewer of a received assessment, but the author
  // of the work for a given one.
  const toReviewer = (userid: number, one: SiteAssessment): AddonModWorkshopReportReviewer => ({
    userid,
    assessmentid: one.id,
    submissionid: one.submissionid,
    weight: one.weight,
    grade: one.answers ? toPoints(gradeOf(workshop.strategy, one.answers), workshop.grade) : null,
    gradinggrade: toPoints(gradingGradeOf(workshop, one), workshop.gradinggrade),
    gradinggradeover: toPoints(one.gradinggradeover, workshop.gradinggrade),
  });
  // Without a submission, the ids are compared with undefined, so the list is empty.
  const received = assessments.filter(({ submissionid }) => submissionid === submission?.id);
  const given = assessments.filter(({ reviewerid }) => reviewerid === id);
  // A grade set by a teacher takes precedence over the calculated one. Nulls are dropped so that
  // unfinished assessments don't lower the average: 90, 70 and null give 80 per cent, which is 16
  // of 20 points.
  const qualities = given
    .map((one) => one.gradinggradeover ?? gradingGradeOf(workshop, one))
    .filter((quality) => quality !== null);
  // The grades of the submission are in points already and must not go through `toPoints`. The
  // author of assessed work is always found, because `workAt` only returns assessments whose
  // submission is in its other list.
  return {
    userid: id,
    submissionid: submission?.id ?? null,
    submissiontitle: submission ? toHtml(submission.title) : null,
    submissionmodified: submission?.timemodified ?? null,
    submissiongrade: calculatedGrade(workshop, received),
    submissiongradeover: submission?.gradeover ?? null,
    submissiongradeoverby: submission?.gradeoverby ?? null,
    submissionpublished: submission?.published ?? null,
    gradinggrade: qualities.length
      ? toPoints(qualities.reduce((sum, quality) => sum + quality, 0) / qualities.length, workshop.gradinggrade)
      : null,
    reviewedby: received.map((one) => toReviewer(one.reviewerid, one)),
    reviewerof: given.map((one) =>
      toReviewer(submissions.find(({ id: submissionId }) => submissionId === one.submissionid)!.authorid, one),
    ),
  };
}
