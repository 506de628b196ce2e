/*
 * Puts the dashboard page at the empty path of its own lazy module, so the route that loads the
 * module decides where the page appears.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCoursesDashboardPage } from './pages/dashboard/dashboard';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreBlockComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreCoursesDashboardPage }]),
  ],
  declarations: [CoreCoursesDashboardPage],
})
export class CoreCoursesDashboardLazyModule {}
