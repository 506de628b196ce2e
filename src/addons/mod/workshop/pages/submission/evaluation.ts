import { FormControl, FormGroup } from '@angular/forms';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesMenuItem } from '@/core/features/grades/types';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import type { AddonModWorkshopSubmissionData, AddonModWorkshopWorkshop } from '../../types';

/** Stands for the calculated grade. */
const NOT_OVERRIDDEN = -1;

interface Values {
  published: boolean;
  grade: number;
  text: string;
}

/** What a teacher says of a submission, with the form for it. */
export class SubmissionEvaluation {
  /** The grades that can be given in place of the calculated one. */
  grades: CoreGradesMenuItem[] = [];
  readonly form = new FormGroup({
    published: new FormControl(false, { nonNullable: true }),
    grade: new FormControl(NOT_OVERRIDDEN, { nonNullable: true }),
    text: new FormControl<string | null>(null),
  });

  private before: Values = { published: false, grade: NOT_OVERRIDDEN, text: '' };

  /** Whether the form may have begun with what the site's filters have made of the text. */
  private isFiltered = false;

  constructor(
    private readonly workshop: AddonModWorkshopWorkshop,
    private readonly submissionId: number,
  ) {}

  /** Fills in what waits on the device, or else what the site has. */
  async load({ published, feedbackauthor, gradeover }: AddonModWorkshopSubmissionData): Promise<void> {
    const { id, grade } = this.workshop;
    const label = Translate.instant('addon.mod_workshop.notoverridden');
    const readingStrategy = CoreSitesReadingStrategy.AS_WRITTEN;
    const [grades, stored, written] = await Promise.all([
      CoreGradesHelper.makeGradesMenu(grade, undefined, label, NOT_OVERRIDDEN),
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getEvaluateSubmission(id, this.submissionId)),
      feedbackauthor
        ? CoreUtils.ignoreErrors(AddonModWorkshop.getSubmission(id, this.submissionId, { readingStrategy }))
        : undefined,
    ]);
    this.grades = grades;
    // what the user is writing must not be replaced
    if (this.hasChanged()) return;
    this.isFiltered = !!feedbackauthor && (!!stored || !written);
    this.before = stored
      ? { published: stored.published, text: stored.feedbacktext, grade: toChoice(stored.gradeover) }
      : {
          published: !!published,
          text: (written ?? { feedbackauthor }).feedbackauthor ?? '',
          grade: toChoice(gradeover),
        };
    this.form.setValue(this.before);
  }

  hasChanged(): boolean {
    const { before, values } = this;
    return (
      values.published !== before.published || values.grade !== before.grade || !isSameText(before.text, values.text)
    );
  }

  /** Answers whether the site has it. */
  async send(courseId: number): Promise<boolean> {
    const {
      values: { published, text, grade },
      workshop: { id },
    } = this;
    const feedback = CoreTextUtils.formatHtmlLines(text);
    const change = [id, this.submissionId, courseId, feedback, published, grade < 0 ? '' : String(grade)] as const;
    if (!this.isFiltered) return AddonModWorkshop.evaluateSubmission(...change);
    await AddonModWorkshopOffline.saveEvaluateSubmission(...change); // the sync that follows sends what was written
    return false;
  }

  private get values(): Values {
    const { text, ...others } = this.form.getRawValue();
    return { ...others, text: text ?? '' };
  }
}

const toChoice = (grade?: string | number | null): number =>
  grade === undefined || grade === null || grade === '' || isNaN(Number(grade)) ? NOT_OVERRIDDEN : Number(grade);
