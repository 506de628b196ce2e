import { Component, Input } from '@angular/core';
import type { CoreQuestionTextInputModel } from '../../types';

/** The field for a short answer below a question, and whether the answer was right. */
@Component({
  selector: 'core-question-text-input',
  templateUrl: './text-input.html',
  styleUrl: './text-input.scss',
  standalone: false,
})
export class CoreQuestionTextInputComponent {
  @Input({ required: true }) input!: CoreQuestionTextInputModel;

  /** Key of what the mark of the answer means. */
  get correctness(): string {
    return this.input.correctClass.replace('core-question-', 'core.question.');
  }
}
