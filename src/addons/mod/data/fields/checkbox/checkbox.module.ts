/*
 * Declares the check box component with the input frame module in scope for its template, and
 * exports it to modules that import this one.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldCheckboxComponent } from './component/checkbox';

export { AddonModDataFieldCheckboxComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldCheckboxComponent],
  exports: [AddonModDataFieldCheckboxComponent],
})
export class AddonModDataFieldCheckboxModule {}
