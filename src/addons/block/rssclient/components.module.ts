/*
 * Lets importing modules use the headlines component in their templates, and re-exports its class
 * from the same path.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRssClientComponent } from './rssclient';

export { AddonBlockRssClientComponent } from './rssclient';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockRssClientComponent],
  exports: [AddonBlockRssClientComponent],
})
export class AddonBlockRssClientComponentsModule {}
