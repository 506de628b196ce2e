/*
 * Shows the question's text once `init` has had it taken from the HTML, and treats the icons after
 * the text has been rendered. Encapsulation is off so that the style reaches HTML from the site;
 * the selector in front keeps it to this question type.
 */
import { Component, NgModule, ViewEncapsulation } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

/** A text in which words are missing, each with the site's own list to choose from. */
@Component({
  selector: 'addon-qtype-gapselect',
  template: `
    @if (question && question.text !== undefined) {
      <core-question-text
        class="core-question-text"
        [text]="question.text"
        [owner]="this"
        (afterRender)="questionRendered()"
      ></core-question-text>
    }
  `,
  styles: 'addon-qtype-gapselect .core-question-text { line-height: 2.4; }',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonQtypeGapSelectComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeGapSelectComponent');
  }

  override init(): void {
    this.initOriginalTextComponent('.qtext');
  }

  /**
   * Called by the template's `afterRender`, not by `init`, because the icons are not on the page
   * before that.
   */
  questionRendered(): void {
    this.treatIcons();
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeGapSelectComponent],
})
export class AddonQtypeGapSelectComponentsModule {}
