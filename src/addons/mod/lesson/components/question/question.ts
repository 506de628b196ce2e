import { Component, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { CoreTextUtils } from '@/core/services/text-utils';
import { ADDON_MOD_LESSON_COMPONENT } from '../../constants';
import type { AddonModLessonPageQuestion } from '../../services/lesson-helper';

/** A question with the fields for its answer. */
@Component({
  selector: 'addon-mod-lesson-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  standalone: false,
})
export class AddonModLessonQuestionComponent {
  @Input({ required: true }) question!: AddonModLessonPageQuestion;
  /** What the fields belong to. */
  @Input({ required: true }) form!: FormGroup;
  /** What is asked, as HTML. */
  @Input() contents = '';
  @Input() pageId = 0;
  @Input() cmId = 0;
  @Input() courseId = 0;

  readonly component = ADDON_MOD_LESSON_COMPONENT;

  /** For headings that can hold no HTML. */
  toText(html: string): string {
    return CoreTextUtils.cleanTags(html, { singleLine: true });
  }
}
