import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSearchBoxComponent } from './search-box/search-box';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreSearchBoxComponent],
  exports: [CoreSearchBoxComponent],
})
export class CoreSearchComponentsModule {}
