/*
 * Declares the marker component and exports it, so that a module importing this one can use it in
 * its templates; the class is exported again beside it.
 */
import { NgModule } from '@angular/core';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDdMarkerComponent } from './component/ddmarker';

export { AddonQtypeDdMarkerComponent };

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdMarkerComponent],
  exports: [AddonQtypeDdMarkerComponent],
})
export class AddonQtypeDdMarkerComponentsModule {}
