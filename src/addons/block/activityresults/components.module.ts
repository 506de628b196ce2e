/*
 * Offers the activity results component to other modules, and passes on its class for those who
 * import it directly.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockActivityResultsComponent } from './activityresults';

export { AddonBlockActivityResultsComponent } from './activityresults';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockActivityResultsComponent],
  exports: [AddonBlockActivityResultsComponent],
})
export class AddonBlockActivityResultsComponentsModule {}
