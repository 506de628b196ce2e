/*
 * Declares the date component with the input frame module in scope for its template, and exports
 * it to modules that import it.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldDateComponent } from './component/date';

export { AddonModDataFieldDateComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldDateComponent],
  exports: [AddonModDataFieldDateComponent],
})
export class AddonModDataFieldDateModule {}
