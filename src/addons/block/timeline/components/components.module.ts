/*
 * Declares the timeline component and the events component, with the shared, block and search
 * modules for their templates. The timeline component is also re-exported as a class, because the
 * block handler imports this module dynamically and takes the component from it.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockTimelineEventsComponent } from './events/events';
import { AddonBlockTimelineComponent } from './timeline/timeline';

export { AddonBlockTimelineComponent } from './timeline/timeline';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreSearchComponentsModule],
  declarations: [AddonBlockTimelineComponent, AddonBlockTimelineEventsComponent],
  exports: [AddonBlockTimelineComponent, AddonBlockTimelineEventsComponent],
})
export class AddonBlockTimelineComponentsModule {}
