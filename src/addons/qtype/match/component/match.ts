/*
 * Shows a matching question with the markup and styles in the files beside it. The component adds
 * no logic of its own: `init` hands the whole preparation to `initMatchComponent` in the base
 * class, so a change there shows here.
 */
import { Component, NgModule } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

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

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMatchComponent],
})
export class AddonQtypeMatchComponentsModule {}
