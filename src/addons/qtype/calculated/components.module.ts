/*
 * Passes on the component for calculated questions and exports it from a module, together with the
 * shared and question components that its template can use.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeCalculatedComponent } from './component/calculated';

export { AddonQtypeCalculatedComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeCalculatedComponent],
  exports: [AddonQtypeCalculatedComponent],
})
export class AddonQtypeCalculatedComponentsModule {}
