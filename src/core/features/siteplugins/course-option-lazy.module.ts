/*
 * Maps the empty child path to the course option page, so that the page shows at whatever path
 * this module is loaded under. `CanLeaveGuard` is asked before the router leaves it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSitePluginsComponentsModule } from './components/components.module';
import { CoreSitePluginsCourseOptionPage } from './pages/course-option/course-option';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreSitePluginsComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreSitePluginsCourseOptionPage, canDeactivate: [CanLeaveGuard] }]),
  ],
  declarations: [CoreSitePluginsCourseOptionPage],
})
export class CoreSitePluginsCourseOptionLazyModule {}
