import { Component, NgModule } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

/** A number, with units beside it when they are to be chosen. */
@Component({
  selector: 'addon-qtype-calculated',
  templateUrl: './calculated.html',
  styleUrl: './calculated.scss',
  standalone: false,
})
export class AddonQtypeCalculatedComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQtypeCalculatedComponent');
  }

  /** Whether to show a choice of units beside the field. If the field stands within the text, the units do, too. */
  get hasUnitsBeside(): boolean {
    return !!this.question?.options?.length && !this.question.input?.isInline;
  }

  override init(): void {
    this.initCalculatedComponent();
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeCalculatedComponent],
})
export class AddonQtypeCalculatedComponentsModule {}
