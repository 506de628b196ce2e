// When the answer to a change was lost, the change looks as if somebody else had made it. These functions compare it
// with what the site has now.
import { askSite, hasSameLine, hasSameWords, isSameVersion, namesOf } from '@/core/classes/arrived';
import { CoreFile } from '@/core/services/file';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopDimension,
  AddonModWorkshopSubmission,
  AddonModWorkshopWork,
  AddonModWorkshopWorkshop,
} from '../../types';
import { AddonModWorkshopHelper } from '../workshop-helper';
import type {
  AddonModWorkshopOfflineAssessment,
  AddonModWorkshopOfflineEvaluateAssessment,
  AddonModWorkshopOfflineEvaluateSubmission,
} from '../workshop-offline';
import { parseFields } from '../workshop/form-fields';

const isSameGrade = (first?: string | number | null, second?: string | number | null): boolean =>
  toGrade(first) === toGrade(second);
const toGrade = (grade?: string | number | null): number | undefined =>
  grade === undefined || grade === null || grade === '' ? undefined : Number(grade);

/** The work in a form that can be stored: files of the device would lose their names. */
export const describeWork = ({ title, content, files }: AddonModWorkshopWork): AddonModWorkshopWork => ({
  title,
  content,
  files: files.map((file) => ({ filename: CoreFile.getFileName(file) })),
});

export const isSubmissionOnSite = (
  submission: AddonModWorkshopSubmission,
  { title, content, files }: AddonModWorkshopWork,
): boolean =>
  hasSameLine(submission.title, title) &&
  hasSameWords(submission.content, content) &&
  namesOf(submission.attachmentfiles) === namesOf(files);

/**
 * Whether the site has the latest version of a work. A version with the same words but another link can't be told from
 * it: then this answers false, and the work is sent again.
 */
export const isLatestOnSite = (
  submission: AddonModWorkshopSubmission,
  work: AddonModWorkshopWork,
  versions: AddonModWorkshopWork[],
): boolean =>
  isSubmissionOnSite(submission, work) &&
  versions.every((version) => isSameVersion(version, describeWork(work)) || !isSubmissionOnSite(submission, version));

/**
 * The submission that the site has of the user, if it is one of these works. Nobody can hand in twice, so the site
 * refuses what comes again. Rejects when the site can't be asked.
 */
export async function findHandedIn(
  { id, coursemodule }: AddonModWorkshopWorkshop,
  works: AddonModWorkshopWork[],
  siteId: string,
): Promise<AddonModWorkshopSubmission | undefined> {
  const options = { cmId: coursemodule, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN, siteId };
  const own = await askSite(async () => [await AddonModWorkshopHelper.getUserSubmission(id, options)]);
  return own.find((submission) => submission && works.some((work) => isSubmissionOnSite(submission, work)));
}

/** @param assessment With its form. */
export function isAssessmentOnSite(
  { form, feedbackauthor }: AddonModWorkshopAssessment,
  { inputdata }: AddonModWorkshopOfflineAssessment,
): boolean {
  const sent = parseFields(Object.entries(inputdata).map(([name, value]) => ({ name, value: String(value) })));
  const isSame = ({ grade, peercomment, chosenlevelid }: AddonModWorkshopDimension, index: number): boolean => {
    const saved = form?.current[index];
    return (
      !!saved &&
      isSameGrade(grade, saved.grade) &&
      hasSameWords(peercomment, saved.peercomment) &&
      isSameGrade(chosenlevelid, saved.chosenlevelid)
    );
  };
  return hasSameWords(feedbackauthor, String(inputdata['feedbackauthor'] ?? '')) && sent.every(isSame);
}

export const isSubmissionEvaluationOnSite = (
  { feedbackauthor, published, gradeover }: AddonModWorkshopSubmission,
  offline: AddonModWorkshopOfflineEvaluateSubmission,
): boolean =>
  hasSameWords(feedbackauthor, offline.feedbacktext) &&
  !!published === offline.published &&
  isSameGrade(gradeover, offline.gradeover);

export function isAssessmentEvaluationOnSite(
  workshop: AddonModWorkshopWorkshop,
  assessment: AddonModWorkshopAssessment,
  offline: AddonModWorkshopOfflineEvaluateAssessment,
): boolean {
  const { gradinggradeover } = AddonModWorkshopHelper.realGradeValue(workshop, { ...assessment });
  return (
    hasSameWords(assessment.feedbackreviewer, offline.feedbacktext) &&
    assessment.weight === offline.weight &&
    isSameGrade(gradinggradeover, offline.gradinggradeover)
  );
}
