/*
 * Declares the front page and gives it the empty path, so it appears directly at the path under
 * which a parent route loads this module. The page's template can use the components of the
 * imported modules.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSiteHomeIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreBlockComponentsModule,
    CoreCourseComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreSiteHomeIndexPage }]),
  ],
  declarations: [CoreSiteHomeIndexPage],
})
export class CoreSiteHomeLazyModule {}
