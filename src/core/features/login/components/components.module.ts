import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';

/** What several login pages show. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [],
  exports: [],
})
export class CoreLoginComponentsModule {}
