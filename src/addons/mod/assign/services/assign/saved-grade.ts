/*
 * Brings stored answers of the site in line with a grade that the site has just taken. One
 * exported function changes the submission status and the list of grades, the other changes the
 * items of the gradebook. Both stamp the change with the site's clock and hand updateStored a
 * callback that edits the stored object in place. AddonModAssignWrites runs them once its write
 * has gone through without warnings and ignores their errors, so a failure here never undoes a
 * sent grade.
 */
import { updateStored } from '@/core/classes/site/invalidate';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreGrades, type CoreGradesItemRecord } from '@/core/features/grades/services/grades';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { FEEDBACK_COMMENT_FIELD } from '../../feedback/comments/constants';
import type {
  AddonModAssignAssign,
  AddonModAssignEditorData,
  AddonModAssignGrade,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmissionStatus,
} from '../../types';
import { getGradesCacheKey, getSubmissionStatusCacheKey } from './cache-keys';

/** A grade that the site has taken. */
export interface AddonModAssignSavedGrade {
  userId: number;
  /** Below 0 for none. */
  grade: number;
  /** -1 for the current one. */
  attemptNumber: number;
  /**
   * Positions in a scale, counted from 1, under the item number of each outcome.
   */
  outcomes: Record<number, number>;
  pluginData: AddonModAssignPluginData;
}

/** Puts a grade into what the device has stored of the assignment. */
export async function updateStoredFeedback(
  assignId: number,
  { userId, grade, attemptNumber, pluginData }: AddonModAssignSavedGrade,
  siteId?: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  const now = CoreSiteClock.timestamp(site);
  const given = { userid: userId, grade: String(grade), grader: site.getUserId(), timemodified: now };
  // With -1 the number is left out, so the spread in `change` keeps the attempt number already
  // stored.
  const attempt = attemptNumber >= 0 ? { attemptnumber: attemptNumber } : {};
  const change = (status: AddonModAssignSubmissionStatus): void => {
    const { feedback } = status;
    const plugins = putComment(feedback?.plugins, pluginData);
    const more = { grade: { ...feedback?.grade, ...given, ...attempt }, gradeddate: now, plugins };
    // Later spreads win: the empty text only fills in when no feedback is stored, and the new
    // grade, date and plugins replace the old ones.
    status.feedback = { gradefordisplay: '', ...feedback, ...more };
  };
  // Each way of reading has its own cache key, so both are changed.
  for (const isBlind of [false, true])
    await updateStored(getSubmissionStatusCacheKey(assignId, userId, 0, isBlind), change, siteId);
  // until a grade is released, forms take it from here
  await updateStored<{ assignments: { grades: AddonModAssignGrade[] }[] }>(
    getGradesCacheKey(assignId),
    ({ assignments: [list] }) => {
      // Picks the entries to keep. For attempt 1, the user's entry for attempt 0 stays and the one
      // for 1 is replaced; with -1, all entries of this user make way for the new one.
      const isOther = (one: AddonModAssignGrade): boolean =>
        one.userid !== userId || (attemptNumber >= 0 && one.attemptnumber !== attemptNumber);
      list.grades = [...list.grades.filter(isOther), { ...given, ...attempt }];
    },
    siteId,
  );
}

/** Puts a grade into what the device has stored of the gradebook. */
export async function updateStoredGradebook(
  { cmid, course }: AddonModAssignAssign,
  { userId, grade, outcomes }: AddonModAssignSavedGrade,
  siteId?: string,
): Promise<void> {
  const info = await CoreCourse.getModuleBasicGradeInfo(cmid, siteId);
  const now = CoreSiteClock.timestamp(await CoreSites.getSite(siteId));
  // Values count from 1: 2 in "Poor, Fair, Good" gives "Fair". For 0, a negative value or one past
  // the end there is no label, hence "-".
  const labelOf = (scale = '', value = 0): string => scale.split(',')[value - 1]?.trim() || '-';
  const describe = ({ outcomeid, itemnumber, gradeformatted }: CoreGradesItemRecord): string | undefined => {
    const number = Number(itemnumber);
    // An item without an outcome holds the grade itself, which is either a place in a scale or a
    // number.
    if (!outcomeid) return info?.scale ? labelOf(info.scale, grade) : grade < 0 ? '-' : CoreUtils.formatFloat(grade);
    const { scale } = info?.outcomes?.find(({ id }) => String(id) === String(outcomeid)) ?? {};
    // An outcome that the form didn't contain keeps its text.
    return number in outcomes ? labelOf(scale, outcomes[number]) : gradeformatted;
  };
  await updateStored<{ usergrades?: { gradeitems: CoreGradesItemRecord[] }[] }>(
    CoreGrades.getCourseGradesItemsCacheKey(course, userId),
    ({ usergrades }) => {
      const items = usergrades?.[0]?.gradeitems.filter((item) => Number(item.cmid) === cmid) ?? [];
      for (const item of items) Object.assign(item, { gradeformatted: describe(item), gradedategraded: now });
    },
    siteId,
  );
}

/** The feedback as the site will answer it, once it has the comment in the data of a grade. */
function putComment(
  plugins: AddonModAssignPlugin[] | undefined,
  pluginData: AddonModAssignPluginData,
): AddonModAssignPlugin[] | undefined {
  const comment = pluginData[FEEDBACK_COMMENT_FIELD] as AddonModAssignEditorData | undefined;
  if (!comment) return plugins;
  const { text, format } = comment;
  const plugin = { type: 'comments', name: '', ...plugins?.find(({ type }) => type === 'comments') };
  const field = { name: 'comments', description: '', format, ...plugin.editorfields?.[0], text };
  // The comment moves to the front with a single field, and the other plugins keep their order.
  return [{ ...plugin, editorfields: [field] }, ...(plugins ?? []).filter(({ type }) => type !== 'comments')];
}
