/*
 * Declares the file component with the input frame module in scope for its template, and exports
 * it to modules that import it.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldFileComponent } from './component/file';

export { AddonModDataFieldFileComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldFileComponent],
  exports: [AddonModDataFieldFileComponent],
})
export class AddonModDataFieldFileModule {}
