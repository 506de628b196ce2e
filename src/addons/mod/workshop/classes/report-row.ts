/*
 * Reshapes a row of the report into submission data. The reviewers in both directions go through
 * the same mapping, and details that are not taken from the row get empty or zero values. Counts
 * of done and expected assessments are added only in the assessment phase; in other phases those
 * keys are absent.
 */
import { AddonModWorkshopPhase } from '../constants';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopReportReviewer,
  AddonModWorkshopReportRow,
  AddonModWorkshopSubmissionData,
  AddonModWorkshopWorkshop,
} from '../types';

/** A row of the report in the shape of a submission, so that it can be shown as one. */
export function toReportRow(
  row: AddonModWorkshopReportRow,
  { id: workshopid, phase }: AddonModWorkshopWorkshop,
): AddonModWorkshopSubmissionData {
  // Either list may be undefined; an empty one then takes its place, so mapping gives an empty
  // list and counting gives 0.
  const { reviewedby = [], reviewerof = [] } = row;
  return {
    id: row.submissionid ?? 0,
    workshopid,
    example: false,
    authorid: row.userid,
    timecreated: row.submissionmodified ?? 0,
    timemodified: row.submissionmodified ?? 0,
    title: row.submissiontitle ?? '',
    content: '',
    contenttrust: 0,
    attachment: 0,
    late: 0,
    grade: row.submissiongrade,
    gradeover: row.submissiongradeover,
    gradeoverby: row.submissiongradeoverby,
    published: !!row.submissionpublished,
    gradinggrade: row.gradinggrade,
    reviewedby: reviewedby.map(toAssessment),
    reviewerof: reviewerof.map(toAssessment),
    ...(phase === AddonModWorkshopPhase.PHASE_ASSESSMENT && {
      reviewedbydone: countDone(reviewedby),
      reviewedbycount: reviewedby.length,
      reviewerofdone: countDone(reviewerof),
      reviewerofcount: reviewerof.length,
    }),
  };
}

/**
 * Grades can be texts, so they are converted first: '80.00' counts, while null, undefined, an
 * empty text and zero do not.
 */
const countDone = (reviewers: AddonModWorkshopReportReviewer[]): number =>
  reviewers.filter(({ grade }) => !!Number(grade)).length;

const toAssessment = ({
  assessmentid,
  userid,
  submissionid,
  grade,
  gradinggrade,
  gradinggradeover,
  weight,
}: AddonModWorkshopReportReviewer): AddonModWorkshopAssessment => ({
  id: assessmentid,
  reviewerid: userid,
  submissionid,
  grade,
  gradinggrade,
  gradinggradeover,
  weight,
  timecreated: 0,
  timemodified: 0,
  feedbackauthor: '',
  gradinggradeoverby: 0,
  feedbackattachmentfiles: [],
  feedbackcontentfiles: [],
});
