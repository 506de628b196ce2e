import { CoreError } from '@/core/classes/errors/error';
import type { CoreCourseModuleGradeInfo } from '@/core/features/course/types';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesFormattedItem, CoreGradesMenuItem } from '@/core/features/grades/types';
import { CoreLang } from '@/core/services/lang';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModAssignGradingStatuses as Grading } from '../constants';
import { AddonModAssign } from '../services/assign';
import { getWaitingGrade } from '../services/assign-sync/shared-grades';
import { readGradebook } from '../services/assign/gradebook';
import type { AddonModAssignAssign, AddonModAssignFeedback } from '../types';

/** The only grading method that the app supports. For all others, teachers need the site's own forms. */
const SIMPLE = 'simple';

/** An outcome, which is rated in addition to the grade. */
export interface AddonModAssignOutcome {
  id: string;
  name: string;
  /** Absent when there is no scale. */
  options?: CoreGradesMenuItem[];
  /** The value of the chosen option; 0 for none. */
  selectedId: number;
  /** Whether there was a value, on the site or on its way, so that the site has to hear of none. */
  isRated?: boolean;
  /** The result as the gradebook shows it. */
  selected: string;
  /** When the outcome was rated in the gradebook, in seconds. */
  modified: number;
  /** Number of its item in the gradebook. Only those with options have one. */
  itemNumber?: number;
}

/** The grade of a user, as a teacher sees and changes it. */
export class AddonModAssignGradingForm {
  method = SIMPLE;
  maxGrade?: number;
  /** The value of an option of the scale, or points as the user writes numbers. */
  grade?: string | number;
  scale?: CoreGradesMenuItem[];
  /** The grade as the gradebook shows it. */
  gradebookGrade?: string;
  /** The grade as the assignment shows it before it is released to the gradebook. */
  unreleasedGrade?: string;
  outcomes: AddonModAssignOutcome[] = [];
  areOutcomesDisabled = false;
  addAttempt = false;
  applyToAll = false;
  /** Whether the grade can't be changed here, as it is locked in the gradebook. */
  disabled = false;
  lang = '';
  /** Whether the grade in the form is stored on the device and not sent yet. */
  hasOfflineGrade = false;

  /** The grade that the site has. Absent when another one waits on the device, as that may have arrived already. */
  private siteGrade?: string;
  /** When the grade was changed in the gradebook, in seconds. */
  private modified = 0;
  /** The form's values when they were saved last: as long as they are the same, there is nothing to save. */
  private saved = '';

  /** Whether the app can save the grade. */
  get canSave(): boolean {
    return this.method === SIMPLE;
  }

  get hasChanged(): boolean {
    return this.saved !== this.describeState();
  }

  /**
   * Makes the form for a user's grade. Answers nothing when the site doesn't let the user grade, or the assignment has
   * no grade.
   */
  static async load(
    assign: AddonModAssignAssign,
    userId: number,
    feedback?: AddonModAssignFeedback,
    gradingStatus?: string,
    attempt = 0,
  ): Promise<AddonModAssignGradingForm | undefined> {
    const { info, items } = await readGradebook(assign, userId);
    if (!info) return undefined;

    const form = new AddonModAssignGradingForm();
    const isUnreleased = !!assign.markingworkflow && gradingStatus !== Grading.MARKING_WORKFLOW_STATE_RELEASED;
    const grades = isUnreleased
      ? await CoreUtils.ignoreErrors(AddonModAssign.getAssignmentGrades(assign.id, { cmId: assign.cmid }))
      : undefined;
    const isOfAttempt = (grade: { attemptnumber?: number }): boolean => (grade.attemptnumber ?? attempt) === attempt;
    const given = feedback?.grade && isOfAttempt(feedback.grade) ? feedback.grade : undefined;
    const listed = grades?.find((grade) => grade.userid === userId && isOfAttempt(grade));
    // one of them may not have been read since the last change
    const unreleased = listed && (given?.timemodified ?? 0) > listed.timemodified ? given : listed;
    form.setGrade(info, parseFloat(given?.grade ?? ''), parseFloat(unreleased?.grade ?? ''));
    form.setOutcomes(info);
    items.forEach((item) => form.readGradebookItem(item));
    form.outcomes = form.outcomes.filter(({ id }) => items.some(({ outcomeid }) => String(outcomeid) === id));
    form.applyToAll = !!assign.teamsubmission;
    if (form.canSave) await form.takeOfflineGrade(assign, userId, feedback);
    form.saved = form.describeState();
    return form;
  }

  /**
   * The grade as the site takes it, or -1 for none. Nothing when the teacher has left the grade as it was, and may only
   * have written a comment. Throws when the field holds no number.
   */
  getValue(): number | null {
    if (String(this.grade ?? '') === this.siteGrade) return null;
    if (this.scale ? Number(this.grade) === 0 : !String(this.grade ?? '')) return -1;
    // The keys for numbers may only have a comma where the language has a point. Before three digits, it may stand for
    // thousands.
    const typed = String(this.grade)
      .trim()
      .replace(/,(?=\d{1,2}$)/, '.');
    const value = CoreUtils.unformatFloat(typed, true);
    if (typeof value !== 'number') throw new CoreError(Translate.instant('core.grades.badgrade'));
    return value;
  }

  /** The chosen options, by the numbers of their items in the gradebook. */
  getOutcomes(): Record<number, number> {
    return Object.fromEntries(
      this.outcomes
        .filter(({ itemNumber, selectedId, isRated }) => itemNumber && (selectedId || isRated))
        .map(({ itemNumber, selectedId }) => [itemNumber, selectedId]),
    );
  }

  private setGrade(
    { advancedgrading, grade, scale }: CoreCourseModuleGradeInfo,
    given: number,
    unreleased: number,
  ): void {
    this.method = advancedgrading?.[0]?.method || SIMPLE;
    this.maxGrade = grade;
    const isUnreleased = Number.isFinite(unreleased) && unreleased >= 0;
    const current = isUnreleased ? unreleased : given;
    if (scale) {
      this.scale = CoreUtils.makeMenuFromList(CoreTextUtils.decodeHTML(scale), Translate.instant('core.nograde'));
      const option = this.scale.find(({ value }) => value === current);
      this.grade = option?.value ?? 0;
      this.unreleasedGrade = isUnreleased ? option?.label : undefined;
    } else {
      this.grade = current >= 0 ? CoreUtils.formatFloat(current) : '';
      this.unreleasedGrade = isUnreleased ? CoreUtils.formatFloat(unreleased) : undefined;
      void CoreLang.getCurrentLanguage().then((lang) => (this.lang = lang));
    }
    this.siteGrade = String(this.grade);
    if (given >= 0)
      this.gradebookGrade = this.scale
        ? this.scale.find(({ value }) => value === given)?.label
        : CoreUtils.formatFloat(given);
  }

  private setOutcomes({ outcomes = [] }: CoreCourseModuleGradeInfo): void {
    const noOutcome = Translate.instant('core.grades.nooutcome');
    this.outcomes = outcomes.map(({ id, name, scale }) => ({
      id: String(id),
      name: CoreTextUtils.cleanTags(name, { singleLine: true }),
      options: scale ? CoreUtils.makeMenuFromList(CoreTextUtils.decodeHTML(scale), noOutcome) : undefined,
      selectedId: 0,
      selected: '',
      modified: 0,
    }));
  }

  private readGradebookItem(item: CoreGradesFormattedItem): void {
    const text = CoreTextUtils.cleanTags(item.gradeformatted).trim();
    const modified = Number(item['gradedategraded'] ?? 0);
    const isLocked = !!item['gradeislocked'] || !!item['gradeisoverridden'];
    if (item.outcomeid || item.scaleid) {
      this.areOutcomesDisabled = isLocked;
      const outcome = this.outcomes.find(({ id }) => id === String(item.outcomeid));
      if (!outcome) return;
      Object.assign(outcome, { selected: text, modified });
      if (!outcome.options) return;
      outcome.selectedId = CoreGradesHelper.getGradeValueFromLabel(outcome.options, text);
      outcome.isRated = outcome.selectedId > 0;
      outcome.itemNumber = Number(item['itemnumber']);
      return;
    }

    const points = CoreUtils.unformatFloat(text, true);
    if (this.scale) this.gradebookGrade = this.scale.find(({ label, value }) => value && label === text)?.label;
    else this.gradebookGrade = typeof points === 'number' ? CoreUtils.formatFloat(points) : undefined;
    this.disabled = isLocked;
    this.modified = modified;
  }

  /** Puts a grade that waits on the device into the form, unless the site has something newer. */
  private async takeOfflineGrade(
    { id }: AddonModAssignAssign,
    userId: number,
    feedback?: AddonModAssignFeedback,
  ): Promise<void> {
    const offline = await CoreUtils.ignoreErrors(getWaitingGrade(id, userId));
    if (!offline) return;
    // those of the site come from the gradebook, which may be older than the feedback
    for (const outcome of this.outcomes) {
      const value = outcome.itemNumber ? offline.outcomes[outcome.itemNumber] : undefined;
      if (value) outcome.isRated = true;
      if (value !== undefined && outcome.modified < offline.timemodified) outcome.selectedId = value;
    }
    if ((feedback?.gradeddate || 0) >= offline.timemodified) return;

    const { grade } = offline;
    // it may have arrived without an answer
    const isInGradebook =
      grade !== null &&
      this.gradebookGrade ===
        (this.scale ? this.scale.find(({ value }) => value === grade)?.label : CoreUtils.formatFloat(grade));
    if (this.modified < offline.timemodified || isInGradebook) {
      this.hasOfflineGrade = true;
      if (grade !== null) this.siteGrade = undefined;
      if (this.scale) this.grade = Math.max(grade ?? Number(this.grade), 0);
      else if (grade !== null) this.grade = grade < 0 ? '' : CoreUtils.formatFloat(grade);
    }
    this.applyToAll = !!offline.applytoall;
    this.addAttempt = !!offline.addattempt;
  }

  private describeState(): string {
    const { grade, addAttempt, applyToAll, outcomes } = this;
    return JSON.stringify([
      String(grade ?? ''),
      addAttempt,
      applyToAll,
      outcomes.map(({ selectedId }) => Number(selectedId)),
    ]);
  }
}
