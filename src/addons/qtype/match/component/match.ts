import { Component } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';

/** Things to be matched, each with a list to choose from. */
@Component({ selector: 'addon-qtype-match', templateUrl: './match.html', styleUrl: './match.scss', standalone: false })
export class AddonQtypeMatchComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeMatchComponent');
  }

  override init(): void {
    this.initMatchComponent();
  }
}
