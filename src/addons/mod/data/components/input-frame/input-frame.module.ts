import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModDataInputFrameComponent } from './input-frame';

/** What the modules of all types of fields import. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModDataInputFrameComponent],
  exports: [CoreSharedModule, AddonModDataInputFrameComponent],
})
export class AddonModDataInputFrameModule {}
