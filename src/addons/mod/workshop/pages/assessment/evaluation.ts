import { FormControl, FormGroup } from '@angular/forms';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesMenuItem } from '@/core/features/grades/types';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { WEIGHTS } from '../../classes/weights';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import type { AddonModWorkshopAccess, AddonModWorkshopAssessment, AddonModWorkshopWorkshop } from '../../types';

/** Stands for the calculated grade. */
const NOT_OVERRIDDEN = -1;

interface Values {
  weight: number;
  /** One of the whole grades that can be chosen. */
  grade: number;
  text: string;
}

/**
 * What a teacher says of an assessment, with the form for it. What the teacher can't change goes back to the site as it
 * came.
 */
export class AssessmentEvaluation {
  /** Empty for those who don't say who assesses what. */
  readonly weights: readonly number[];
  /** The grades that can be given in place of the calculated one. */
  grades: CoreGradesMenuItem[] = [];
  readonly form = new FormGroup({
    weight: new FormControl(1, { nonNullable: true }),
    grade: new FormControl(NOT_OVERRIDDEN, { nonNullable: true }),
    text: new FormControl<string | null>(null),
  });

  private before: Values = { weight: 1, grade: NOT_OVERRIDDEN, text: '' };
  /** The grade before, which may lie between two that can be chosen. */
  private gradeBefore = '';

  /** Whether the form may have begun with what the site's filters have made of the text. */
  private isFiltered = false;

  constructor(
    private readonly workshop: AddonModWorkshopWorkshop,
    private readonly access: AddonModWorkshopAccess,
  ) {
    this.weights = access.canallocate ? WEIGHTS : [];
  }

  /** Fills in what waits on the device, or else what the site has. */
  async load({ id, weight = 1, feedbackreviewer, gradinggradeover }: AddonModWorkshopAssessment): Promise<void> {
    const { workshop, access } = this;
    const label = Translate.instant('addon.mod_workshop.notoverridden');
    const readingStrategy = CoreSitesReadingStrategy.AS_WRITTEN;
    const [grades, stored, written] = await Promise.all([
      access.canoverridegrades
        ? CoreGradesHelper.makeGradesMenu(workshop.gradinggrade, undefined, label, NOT_OVERRIDDEN)
        : [],
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getEvaluateAssessment(workshop.id, id)),
      feedbackreviewer
        ? CoreUtils.ignoreErrors(AddonModWorkshop.getAssessment(workshop.id, id, { readingStrategy }))
        : undefined,
    ]);
    this.grades = grades;
    // what the user is writing must not be replaced
    if (this.hasChanged()) return;
    this.isFiltered = !!feedbackreviewer && (!!stored || !written);
    this.gradeBefore = stored ? (stored.gradinggradeover ?? '') : String(CoreUtils.unformatFloat(gradinggradeover));
    const grade = parseInt(this.gradeBefore, 10);
    this.before = {
      weight: stored?.weight ?? weight,
      grade: isNaN(grade) ? NOT_OVERRIDDEN : grade,
      text: stored?.feedbacktext ?? (written ?? { feedbackreviewer }).feedbackreviewer ?? '',
    };
    this.form.setValue(this.before);
  }

  hasChanged(): boolean {
    const { before, values } = this;
    return values.weight !== before.weight || values.grade !== before.grade || !isSameText(before.text, values.text);
  }

  /** Answers whether the site has it. */
  async send(assessmentId: number, courseId: number): Promise<boolean> {
    const {
      values: { weight, grade, text },
      before,
      gradeBefore,
      workshop: { id },
    } = this;
    const gradeOver = grade === before.grade ? gradeBefore : grade < 0 ? '' : String(grade);
    const change = [id, assessmentId, courseId, CoreTextUtils.formatHtmlLines(text), weight, gradeOver] as const;
    if (!this.isFiltered) return AddonModWorkshop.evaluateAssessment(...change);
    await AddonModWorkshopOffline.saveEvaluateAssessment(...change); // the sync that follows sends what was written
    return false;
  }

  private get values(): Values {
    const { text, ...others } = this.form.getRawValue();
    return { ...others, text: text ?? '' };
  }
}
