/*
 * Declares the URL field component, gives its template the input frame, and exports it for the
 * templates of importing modules.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldUrlComponent } from './component/url';

export { AddonModDataFieldUrlComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldUrlComponent],
  exports: [AddonModDataFieldUrlComponent],
})
export class AddonModDataFieldUrlModule {}
