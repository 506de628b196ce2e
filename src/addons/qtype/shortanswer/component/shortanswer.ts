/*
 * Shows the text of a question and a field for a short answer. Nothing is drawn while
 * question.text is undefined. A field marked isInline is not drawn below the text, as its place is
 * in the text itself, which gets this component as its owner.
 */
import { Component, NgModule } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

/** A word or two to write, below the question or in it. */
@Component({
  selector: 'addon-qtype-shortanswer',
  template: `
    @if (question && question.text !== undefined) {
      <core-question-text class="core-question-text" [text]="question.text" [owner]="this"></core-question-text>
      @if (question.input && !question.input.isInline) {
        <core-question-text-input
          class="addon-qtype-shortanswer-input"
          [input]="question.input"
        ></core-question-text-input>
      }
    }
  `,
  styles: 'core-question-text-input { padding: 0 16px 4px; }',
  standalone: false,
})
export class AddonQtypeShortAnswerComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeShortAnswerComponent');
  }

  /**
   * The base class prepares the question for a text field; the template then reads question.text
   * and question.input.
   */
  override init(): void {
    this.initInputTextComponent();
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeShortAnswerComponent],
})
export class AddonQtypeShortAnswerComponentsModule {}
