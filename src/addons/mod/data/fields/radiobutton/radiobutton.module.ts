/*
 * Exports the radio button component to the templates of importing modules, and passes its class
 * on to code that needs it directly.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldRadiobuttonComponent } from './component/radiobutton';

export { AddonModDataFieldRadiobuttonComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldRadiobuttonComponent],
  exports: [AddonModDataFieldRadiobuttonComponent],
})
export class AddonModDataFieldRadiobuttonModule {}
