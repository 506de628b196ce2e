/*
 * Declares the component for short answers and exports it for the templates of modules that import
 * this one. The class can be imported from here, too.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeShortAnswerComponent } from './component/shortanswer';

export { AddonQtypeShortAnswerComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeShortAnswerComponent],
  exports: [AddonQtypeShortAnswerComponent],
})
export class AddonQtypeShortAnswerComponentsModule {}
