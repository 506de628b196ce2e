/*
 * Declares the component for texts with several fields, together with the shared modules for its
 * template, and exports it to modules that import this one.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeMultiAnswerComponent } from './component/multianswer';

export { AddonQtypeMultiAnswerComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMultiAnswerComponent],
  exports: [AddonQtypeMultiAnswerComponent],
})
export class AddonQtypeMultiAnswerComponentsModule {}
