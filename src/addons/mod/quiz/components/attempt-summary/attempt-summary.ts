import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { CoreQuestionRecord } from '@/core/features/question/types';

/** What an attempt consists of and how far it is, to be looked through before it is submitted. */
@Component({
  selector: 'addon-mod-quiz-attempt-summary',
  templateUrl: './attempt-summary.html',
  styleUrl: './attempt-summary.scss',
  standalone: false,
})
export class AddonModQuizAttemptSummaryComponent {
  /** Whether the user can go back to a question. */
  @Input() canReturn = false;
  @Input() dueDateWarning?: string;
  /** Why the attempt can't be submitted in the app. */
  @Input() preventSubmitMessages: string[] = [];
  @Output() readonly chosen = new EventEmitter<CoreQuestionRecord>();

  /** Those that are to be answered. */
  numbered: CoreQuestionRecord[] = [];

  @Input() set questions(questions: CoreQuestionRecord[]) {
    this.numbered = questions.filter(({ questionnumber, type }) => questionnumber && type !== 'description');
  }
}
