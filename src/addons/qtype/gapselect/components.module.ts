/*
 * Declares the component for texts with missing words and exports it, with the shared and question
 * modules that its template can use.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeGapSelectComponent } from './component/gapselect';

export { AddonQtypeGapSelectComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeGapSelectComponent],
  exports: [AddonQtypeGapSelectComponent],
})
export class AddonQtypeGapSelectComponentsModule {}
