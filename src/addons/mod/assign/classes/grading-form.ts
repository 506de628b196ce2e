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
import { AddonModAssignOffline } from '../services/assign-offline';
import { readGradebook } from '../services/assign/gradebook';
import type { AddonModAssignAssign, AddonModAssignFeedback } from '../types';

/** A way of grading that the app offers. Others have forms of their own on the site. */
const SIMPLE = 'simple';

/** Something that is judged beside the grade. */
export interface AddonModAssignOutcome {
  id: string;
  name: string;
  /** Absent when there is no scale. */
  options?: CoreGradesMenuItem[];
  /** The value of the chosen option; 0 for none. */
  selectedId: number;
  /** What the gradebook says. */
  selected: string;
  /** When it was judged in the gradebook, in seconds. */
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
  /** What the gradebook says. */
  gradebookGrade?: string;
  /** What the assignment says before the grade is released. */
  unreleasedGrade?: string;
  outcomes: AddonModAssignOutcome[] = [];
  areOutcomesDisabled = false;
  addAttempt = false;
  applyToAll = false;
  /** Whether the gradebook allows no change. */
  disabled = false;
  lang = '';
  /** Whether the grade in the form is one that waits on the device. */
  hasOfflineGrade = false;

  /** Whether what waits on the device is a comment without a grade. */
  private waitsWithoutGrade = false;
  /** When the grade was changed in the gradebook, in seconds. */
  private modified = 0;
  /** The state that needs no saving. */
  private saved = '';

  /** Whether the app can save the grade. */
  get canSave(): boolean {
    return this.method === SIMPLE;
  }

  get hasChanged(): boolean {
    return this.saved !== this.describeState();
  }

  /** The form for a user's grade. Nothing when the site doesn't let one grade, or there is no grade. */
  static async load(
    assign: AddonModAssignAssign, userId: number, feedback?: AddonModAssignFeedback, gradingStatus?: string,
  ): Promise<AddonModAssignGradingForm | undefined> {
    const { info, items } = await readGradebook(assign, userId);
    if (!info) return undefined;

    const form = new AddonModAssignGradingForm();
    const isUnreleased = !!assign.markingworkflow && gradingStatus !== Grading.MARKING_WORKFLOW_STATE_RELEASED;
    const grades = isUnreleased
      ? await CoreUtils.ignoreErrors(AddonModAssign.getAssignmentGrades(assign.id, { cmId: assign.cmid }))
      : undefined;
    const unreleased = parseFloat(grades?.find(({ userid }) => userid === userId)?.grade ?? '');
    form.setGrade(info, parseFloat(feedback?.grade?.grade ?? ''), unreleased);
    form.setOutcomes(info);
    items.forEach((item) => form.readGradebookItem(item));
    form.outcomes = form.outcomes.filter(({ id }) => items.some(({ outcomeid }) => String(outcomeid) === id));
    form.applyToAll = !!assign.teamsubmission;
    if (form.canSave) await form.takeOfflineGrade(assign, userId, feedback);
    form.saved = form.describeState();
    return form;
  }

  /** The grade as the site takes it, -1 for none. Throws when there is no number. */
  getValue(): number {
    if (this.scale && Number(this.grade) === 0) return -1;
    // nobody can enter one, or nobody has done so: a comment still counts
    if ((this.disabled || this.waitsWithoutGrade) && !this.grade) return -1;
    const value = CoreUtils.unformatFloat(this.grade, true);
    // no points are not 0 points: the teacher may only have written a comment
    if (typeof value !== 'number') throw new CoreError(Translate.instant('core.grades.badgrade'));
    return value;
  }

  /** The chosen options by the numbers of their grade items. */
  getOutcomes(): Record<number, number> {
    return Object.fromEntries(this.outcomes.filter(({ itemNumber, selectedId }) => itemNumber && selectedId)
      .map(({ itemNumber, selectedId }) => [itemNumber, selectedId]));
  }

  private setGrade({ advancedgrading, grade, scale }: CoreCourseModuleGradeInfo, given: number, unreleased: number): void {
    this.method = advancedgrading?.[0]?.method || SIMPLE;
    this.maxGrade = grade;
    const isUnreleased = Number.isFinite(unreleased) && unreleased >= 0;
    const current = isUnreleased ? unreleased : given;
    if (scale) {
      this.scale = CoreUtils.makeMenuFromList(scale, Translate.instant('core.nograde'));
      const option = this.scale.find(({ value }) => value === current);
      this.grade = option?.value ?? 0;
      this.unreleasedGrade = isUnreleased ? option?.label : undefined;
    } else {
      this.grade = current >= 0 ? CoreUtils.formatFloat(current) : '';
      this.unreleasedGrade = isUnreleased ? CoreUtils.formatFloat(unreleased) : undefined;
      void CoreLang.getCurrentLanguage().then((lang) => this.lang = lang);
    }
    if (given >= 0) this.gradebookGrade = this.scale ? this.scale.find(({ value }) => value === given)?.label : CoreUtils.formatFloat(given);
  }

  private setOutcomes({ outcomes = [] }: CoreCourseModuleGradeInfo): void {
    const noOutcome = Translate.instant('core.grades.nooutcome');
    this.outcomes = outcomes.map(({ id, name, scale }) => (
      { id: String(id), name, options: scale ? CoreUtils.makeMenuFromList(scale, noOutcome) : undefined, selectedId: 0, selected: '', modified: 0 }
    ));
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
      outcome.itemNumber = Number(item['itemnumber']);
      return;
    }

    const points = CoreUtils.unformatFloat(text, true);
    if (this.scale) this.gradebookGrade = this.scale.find(({ label, value }) => value && label === text)?.label;
    else this.gradebookGrade = typeof points === 'number' ? CoreUtils.formatFloat(points) : undefined;
    this.disabled = isLocked;
    this.modified = modified;
  }

  /** Shows what waits on the device, unless the site has something newer. */
  private async takeOfflineGrade({ id }: AddonModAssignAssign, userId: number, feedback?: AddonModAssignFeedback): Promise<void> {
    const offline = await CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmissionGrade(id, userId));
    if (!offline || (feedback?.gradeddate || 0) >= offline.timemodified) return;

    if (this.modified < offline.timemodified) {
      this.hasOfflineGrade = true;
      this.waitsWithoutGrade = offline.grade < 0;
      this.grade = this.scale ? Math.max(offline.grade, 0) : this.waitsWithoutGrade ? '' : CoreUtils.formatFloat(offline.grade);
    }
    this.applyToAll = !!offline.applytoall;
    this.addAttempt = !!offline.addattempt;
    for (const outcome of this.outcomes) {
      const value = outcome.itemNumber && offline.outcomes[outcome.itemNumber];
      if (value !== undefined && value !== 0 && outcome.modified < offline.timemodified) outcome.selectedId = value;
    }
  }

  private describeState(): string {
    const { grade, addAttempt, applyToAll, outcomes } = this;
    return JSON.stringify([String(grade ?? ''), addAttempt, applyToAll, outcomes.map(({ selectedId }) => Number(selectedId))]);
  }
}
