/*
 * Gathers the component for texts between questions in an Angular module that exports it, so
 * templates of importing modules can use its selector, and re-exports the class.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDescriptionComponent } from './component/description';

export { AddonQtypeDescriptionComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDescriptionComponent],
  exports: [AddonQtypeDescriptionComponent],
})
export class AddonQtypeDescriptionComponentsModule {}
