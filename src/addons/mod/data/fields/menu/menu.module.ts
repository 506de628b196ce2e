/*
 * Offers the menu component to the templates of importing modules. The component class can be
 * imported from here as well.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldMenuComponent } from './component/menu';

export { AddonModDataFieldMenuComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldMenuComponent],
  exports: [AddonModDataFieldMenuComponent],
})
export class AddonModDataFieldMenuModule {}
