import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModDataInputFrameComponent } from './input-frame';

/** The imports that the modules of all field types need. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModDataInputFrameComponent],
  exports: [CoreSharedModule, AddonModDataInputFrameComponent],
})
export class AddonModDataInputFrameModule {}
