/*
 * Declares the matching question's component and exports it, with the shared and question modules
 * at hand for its template to use.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeMatchComponent } from './component/match';

export { AddonQtypeMatchComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeMatchComponent],
  exports: [AddonQtypeMatchComponent],
})
export class AddonQtypeMatchComponentsModule {}
