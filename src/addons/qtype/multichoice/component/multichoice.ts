/*
 * Shows the answers of a choice question and lets the user take a choice back. The base class
 * prepares the question when init is called, and a single choice sits in
 * question.singleChoiceModel, which clear empties.
 */
import { Component, NgModule } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

const COLORS = ['danger', 'success'];

/** Answers to choose from, also those of questions that ask whether something is true. */
@Component({
  selector: 'addon-qtype-multichoice',
  templateUrl: './multichoice.html',
  styleUrl: './multichoice.scss',
  standalone: false,
})
export class AddonQtypeMultichoiceComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeMultichoiceComponent');
  }

  override init(): void {
    this.initMultichoiceComponent();
  }

  /** Takes the choice back. */
  clear(): void {
    if (this.question) this.question.singleChoiceModel = undefined;
  }

  /**
   * 0 gives 'danger' and 1 gives 'success'; undefined, or a number that is no index of COLORS,
   * such as 0.5, gives no colour.
   */
  colorOf(isCorrect?: number): string | undefined {
    return isCorrect === undefined ? undefined : COLORS[isCorrect];
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMultichoiceComponent],
})
export class AddonQtypeMultichoiceComponentsModule {}
