/*
 * Shows the site's own HTML, fields included, as one text. `init` has the text prepared, the
 * template draws it as soon as it is defined, and its `afterRender` leads back to
 * `questionRendered`. The styles are not encapsulated, so that they reach tables inside that HTML.
 */
import { Component, NgModule, ViewEncapsulation } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

/** A text with fields of all kinds in it, as the site has made them. */
@Component({
  selector: 'addon-qtype-multianswer',
  template: `
    @if (question && question.text !== undefined) {
      <div class="addon-qtype-multianswer-container">
        <core-question-text
          class="core-question-text"
          [text]="question.text"
          [owner]="this"
          (afterRender)="questionRendered()"
        ></core-question-text>
      </div>
    }
  `,
  styles:
    '.addon-qtype-multianswer-container table { width: 100%; } .addon-qtype-multianswer-container .core-question-text { line-height: 2.2; }',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonQtypeMultiAnswerComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeMultiAnswerComponent');
  }

  override init(): void {
    // Takes the whole `.formulation` block, not `.qtext` as for missing words.
    this.initOriginalTextComponent('.formulation');
  }

  /**
   * Must wait for the rendering, as the icons to treat are part of the text.
   */
  questionRendered(): void {
    this.treatIcons();
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMultiAnswerComponent],
})
export class AddonQtypeMultiAnswerComponentsModule {}
