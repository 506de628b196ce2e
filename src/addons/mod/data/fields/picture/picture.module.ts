/*
 * Bundles the picture component with the input frame and exports it, so that modules importing
 * this one can use it in templates.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldPictureComponent } from './component/picture';

export { AddonModDataFieldPictureComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldPictureComponent],
  exports: [AddonModDataFieldPictureComponent],
})
export class AddonModDataFieldPictureModule {}
