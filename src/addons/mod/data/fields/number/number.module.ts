/*
 * Provides the number component to modules that import this one, for use in their templates, and
 * re-exports its class for code.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldNumberComponent } from './component/number';

export { AddonModDataFieldNumberComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldNumberComponent],
  exports: [AddonModDataFieldNumberComponent],
})
export class AddonModDataFieldNumberModule {}
