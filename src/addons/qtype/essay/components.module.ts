/*
 * Declares the essay question's component and exports it for other modules, together with the
 * shared, question and editor modules whose parts its template can use. The class itself is passed
 * on too.
 */
import { NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeEssayComponent } from './component/essay';

export { AddonQtypeEssayComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule, CoreEditorComponentsModule],
  declarations: [AddonQtypeEssayComponent],
  exports: [AddonQtypeEssayComponent],
})
export class AddonQtypeEssayComponentsModule {}
