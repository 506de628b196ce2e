// When the site has taken a change, these functions put it into all its stored answers about the workshop.
import { updateStored, updateStoredStartingWith } from '@/core/classes/site/invalidate';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentData,
  AddonModWorkshopFormField,
  AddonModWorkshopReport,
  AddonModWorkshopSubmission,
  AddonModWorkshopWork,
} from '../../types';
import { toSentFiles } from '../helper/files';
import { getAssessmentFormDataCacheKey, getWorkshopDataPrefixCacheKey } from './cache-keys';

/** An answer has some of these. */
interface Answer {
  submission?: AddonModWorkshopSubmission;
  submissions?: AddonModWorkshopSubmission[];
  assessment?: AddonModWorkshopAssessment;
  assessments?: AddonModWorkshopAssessment[];
  report?: AddonModWorkshopReport;
}

/**
 * Applies a change to the stored answers whose keys begin with the workshop's prefix. The callback
 * returns nothing, so it has to alter the answer it gets in place. The colon closes the prefix:
 * without it, a key that merely goes on with more digits would match too.
 */
const updateAnswers = (workshopId: number, change: (answer: Answer) => void, siteId?: string): Promise<void> =>
  updateStoredStartingWith(`${getWorkshopDataPrefixCacheKey(workshopId)}:`, change, siteId);

const getTime = async (siteId?: string): Promise<number> => CoreSiteClock.timestamp(await CoreSites.getSite(siteId));

/**
 * The three members are written even where they are undefined, which would wipe what is stored, so
 * a caller has to pass them together.
 */
export async function storeEvaluation(
  workshopId: number,
  submissionId: number,
  { feedbackauthor, published, gradeover }: Partial<AddonModWorkshopSubmission>,
  siteId?: string,
): Promise<void> {
  // Read once before the answers are gone through, so that they get the same time.
  const timemodified = await getTime(siteId);
  const change = (answer: Answer): void => {
    // An answer may hold the submission alone, in a list, or not at all. A missing one gives
    // undefined here, which the optional chaining below passes over.
    for (const submission of [answer.submission, ...(answer.submissions ?? [])])
      if (submission?.id === submissionId)
        Object.assign(submission, { feedbackauthor, published, gradeover, timemodified });
    // Rows of the report name the same values differently, so they can't share the assignment
    // above.
    const row = answer.report?.grades?.find(({ submissionid }) => submissionid === submissionId);
    if (!row) return;
    row.submissiongradeover = gradeover;
    row.submissionpublished = published;
  };
  await updateAnswers(workshopId, change, siteId);
}

/** What the user has handed in, or changed. */
export async function storeWork(
  workshopId: number,
  submissionId: number,
  { title, content = '', files }: AddonModWorkshopWork,
  siteId: string,
): Promise<void> {
  const timemodified = await getTime(siteId);
  const authorid = (await CoreSites.getSite(siteId)).getUserId();
  // What a new submission and a changed one have in common. The content is not in it, because its
  // file addresses depend on the submission that is already known.
  const work = {
    title: CoreTextUtils.escapeHTML(title), // sites send titles as HTML
    attachmentfiles: toSentFiles(files),
    attachment: files.length ? 1 : 0,
    timemodified,
  };
  const create = (): AddonModWorkshopSubmission => ({
    ...{ id: submissionId, workshopid: workshopId, authorid, timecreated: timemodified, example: false },
    ...{ ...work, content, contenttrust: 0 },
  });
  const change = ({ submission, submissions }: Answer): void => {
    // An answer with a list gets the submission when it isn't there yet. This has to come before
    // the loop, which spreads the list and so visits the new one too.
    if (submissions && !submissions.some(({ id }) => id === submissionId)) submissions.push(create());
    for (const known of [submission, ...(submissions ?? [])]) {
      if (known?.id === submissionId)
        Object.assign(known, { ...work, content: CoreTextUtils.replacePluginfileUrls(content, known.contentfiles) });
    }
  };
  await updateAnswers(workshopId, change, siteId);
}

export async function forgetSubmission(workshopId: number, submissionId: number, siteId?: string): Promise<void> {
  const change = (answer: Answer): void => {
    // The filtered list is a new array, so it has to be assigned to the answer itself. Taking
    // `submissions` out of the parameter, as the other functions do, would leave the answer as it
    // was.
    if (answer.submissions) answer.submissions = answer.submissions.filter(({ id }) => id !== submissionId);
  };
  await updateAnswers(workshopId, change, siteId);
}

/** @param changes What is different now. Its texts have placeholders for the addresses of their files. */
export async function storeAssessment(
  workshopId: number,
  assessmentId: number,
  changes: Partial<AddonModWorkshopAssessment>,
  siteId?: string,
): Promise<void> {
  const timemodified = await getTime(siteId);
  const change = ({ assessment, assessments = [] }: Answer): void => {
    for (const known of [assessment, ...assessments]) {
      if (known?.id !== assessmentId) continue;
      // The changes go in first, so that the next step works on the new feedback if there is one,
      // and on the known feedback otherwise.
      Object.assign(known, { ...changes, timemodified });
      known.feedbackauthor = CoreTextUtils.replacePluginfileUrls(
        known.feedbackauthor ?? '',
        known.feedbackcontentfiles,
      );
    }
  };
  await updateAnswers(workshopId, change, siteId);
}

/** What a reviewer has filled in. */
export async function storeFilledIn(
  workshopId: number,
  assessmentId: number,
  data: AddonModWorkshopAssessmentData,
  files: CoreFileEntry[],
  siteId: string,
): Promise<void> {
  // The weight is passed on only when the reviewer's data has one. As an undefined member it would
  // overwrite the stored weight.
  const { feedbackauthor = '', weight } = data;
  const changes = {
    isSent: true,
    feedbackauthor: String(feedbackauthor),
    feedbackattachmentfiles: toSentFiles(files),
    ...(weight !== undefined && { weight: Number(weight) }),
  };
  await storeAssessment(workshopId, assessmentId, changes, siteId);
  const current = Object.entries(data).map(([name, value]) => ({ name, value: String(value) }));
  // Only `current` is replaced; the criteria and the rest of the stored form stay.
  await updateStored<{ current: AddonModWorkshopFormField[] }>(
    getAssessmentFormDataCacheKey(workshopId, assessmentId),
    (form) => ({ ...form, current }),
    siteId,
  );
}
