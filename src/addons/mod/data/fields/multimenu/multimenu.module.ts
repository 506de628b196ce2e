/*
 * Declares the multimenu component together with the input frame it needs, and exports it for the
 * templates of other modules that import this one.
 */
import { NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldMultimenuComponent } from './component/multimenu';

export { AddonModDataFieldMultimenuComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule],
  declarations: [AddonModDataFieldMultimenuComponent],
  exports: [AddonModDataFieldMultimenuComponent],
})
export class AddonModDataFieldMultimenuModule {}
