/*
 * Bundles the overview component with the modules its template draws on, and passes on its class.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockMyOverviewComponent } from './myoverview/myoverview';

export { AddonBlockMyOverviewComponent } from './myoverview/myoverview';

/**
 * A component that the template uses has to be exported by one of these imports, or Angular won't
 * know its tag.
 */
@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockMyOverviewComponent],
  exports: [AddonBlockMyOverviewComponent],
})
export class AddonBlockMyOverviewComponentsModule {}
