import { NgModule } from '@angular/core';
import { AddonBlockMyOverviewModule } from './myoverview/myoverview.module';
import { AddonBlockTimelineModule } from './timeline/timeline.module';

/** The types of blocks that the app can show. */
@NgModule({
  imports: [
    AddonBlockMyOverviewModule,
    AddonBlockTimelineModule,
  ],
})
export class AddonBlockModule {}
