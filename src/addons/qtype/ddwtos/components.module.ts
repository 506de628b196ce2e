/*
 * Gathers the component for gap texts in an Angular module that exports it, so templates of
 * importing modules can use its selector, and re-exports the class.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDdwtosComponent } from './component/ddwtos';

export { AddonQtypeDdwtosComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdwtosComponent],
  exports: [AddonQtypeDdwtosComponent],
})
export class AddonQtypeDdwtosComponentsModule {}
