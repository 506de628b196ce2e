import { Component } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';

/** A number, with units beside it when they are to be chosen. */
@Component({ selector: 'addon-qtype-calculated', templateUrl: './calculated.html', styleUrl: './calculated.scss', standalone: false })
export class AddonQtypeCalculatedComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeCalculatedComponent');
  }

  /** Whether there are units to choose outside the text. Where the field stands in the text, they do as well. */
  get hasUnitsBeside(): boolean {
    return !!this.question?.options?.length && !this.question.input?.isInline;
  }

  override init(): void {
    this.initCalculatedComponent();
  }
}
