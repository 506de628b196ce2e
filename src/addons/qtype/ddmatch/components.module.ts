/*
 * Gathers the matching component in an Angular module that exports it, so templates of importing
 * modules can use its selector, and passes the class on too.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDdmatchComponent } from './component/ddmatch';

export { AddonQtypeDdmatchComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdmatchComponent],
  exports: [AddonQtypeDdmatchComponent],
})
export class AddonQtypeDdmatchComponentsModule {}
