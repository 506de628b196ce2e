/*
 * Declares the component for choice questions and exports it, so that templates of modules that
 * import this one can use it. The class itself is exported as well.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeMultichoiceComponent } from './component/multichoice';

export { AddonQtypeMultichoiceComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMultichoiceComponent],
  exports: [AddonQtypeMultichoiceComponent],
})
export class AddonQtypeMultichoiceComponentsModule {}
