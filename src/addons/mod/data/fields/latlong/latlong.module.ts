/*
 * Makes the component for positions available to the templates of modules that import this one,
 * and passes on its class for direct imports.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldLatlongComponent } from './component/latlong';

export { AddonModDataFieldLatlongComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldLatlongComponent],
  exports: [AddonModDataFieldLatlongComponent],
})
export class AddonModDataFieldLatlongModule {}
