import { Component, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { CoreQuestionComponent } from '@/core/features/question/components/question/question';
import type { CoreQuestionBehaviourButton } from '@/core/features/question/types';
import { questionElementId, type AddonModQuizQuestion } from '../../classes/questions';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../../types';

/** A question of an attempt, with its number, its state and its marks. */
@Component({
  selector: 'addon-mod-quiz-question-card',
  templateUrl: './question-card.html',
  styleUrl: './question-card.scss',
  standalone: false,
})
export class AddonModQuizQuestionCardComponent {
  @Input({ required: true }) question!: AddonModQuizQuestion;
  @Input({ required: true }) quiz!: AddonModQuizQuizWSData;
  @Input({ required: true }) attempt!: AddonModQuizAttemptWSData;
  @Input() courseId?: number;
  /** Whether there may be answers on the device that the site doesn't know. */
  @Input() offline = false;
  /** Whether the question can only be looked at. */
  @Input() review = false;
  /** Tells of a button with which the question asks the site for something, such as to check the answer. */
  @Output() readonly buttonClicked = new EventEmitter<CoreQuestionBehaviourButton>();
  /** Tells that the app can't show the question. */
  @Output() readonly aborted = new EventEmitter<void>();

  @ViewChild(CoreQuestionComponent) private questionComponent?: CoreQuestionComponent;

  readonly component = ADDON_MOD_QUIZ_COMPONENT;

  get elementId(): string {
    return questionElementId(this.question.slot);
  }

  updateSequenceCheck(sequenceChecks: Record<number, { name: string; value: string }>): void {
    this.questionComponent?.updateSequenceCheck(sequenceChecks);
  }
}
