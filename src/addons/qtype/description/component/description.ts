/*
 * Shows a text that asks for nothing, together with a hidden field that reports it as seen. The
 * field is taken from the parsed question in init as a name and a value, and the template draws it
 * anew beside the text.
 */
import { Component, NgModule } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import type { CoreQuestionHiddenInput } from '@/core/features/question/types';
import { CoreSharedModule } from '@/core/shared.module';

/** A text between the questions. */
@Component({
  selector: 'addon-qtype-description',
  template: `
    @if (question && question.text !== undefined) {
      @if (seenInput) {
        <input type="hidden" [name]="seenInput.name" [value]="seenInput.value" />
      }
      <core-question-text class="core-question-text" [text]="question.text" [owner]="this"></core-question-text>
    }
  `,
  standalone: false,
})
export class AddonQtypeDescriptionComponent extends CoreQuestionBaseComponent {
  /** Tells the site that the text was seen. Usually the behaviour has taken care of that already. */
  seenInput?: CoreQuestionHiddenInput;

  constructor() {
    super('AddonQtypeDescriptionComponent');
  }

  override init(): void {
    // Takes the first hidden field with "seen" anywhere in its name. If there is no element or no
    // such field, seenInput stays undefined and the template shows the text alone.
    const input = this.initComponent()?.querySelector<HTMLInputElement>('input[type="hidden"][name*=seen]');
    if (input) this.seenInput = { name: input.name, value: input.value };
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDescriptionComponent],
})
export class AddonQtypeDescriptionComponentsModule {}
