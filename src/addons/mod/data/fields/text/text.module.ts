/*
 * Makes the text component usable in the templates of modules that import this one, and re-exports
 * its class.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldTextComponent } from './component/text';

export { AddonModDataFieldTextComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldTextComponent],
  exports: [AddonModDataFieldTextComponent],
})
export class AddonModDataFieldTextModule {}
