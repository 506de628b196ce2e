/*
 * Declares the component for recently opened courses, with the block and course components its
 * template may use, and exports it for other modules. The class is re-exported as well, so both
 * have one import path.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentlyAccessedCoursesComponent } from './recentlyaccessedcourses';

export { AddonBlockRecentlyAccessedCoursesComponent } from './recentlyaccessedcourses';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockRecentlyAccessedCoursesComponent],
  exports: [AddonBlockRecentlyAccessedCoursesComponent],
})
export class AddonBlockRecentlyAccessedCoursesComponentsModule {}
