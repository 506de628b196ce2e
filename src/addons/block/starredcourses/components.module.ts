/*
 * Lets importing modules use the favourite courses component in their templates, and re-exports
 * its class. The imports bring the shared, block and course list components that its own template
 * can use.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockStarredCoursesComponent } from './starredcourses';

export { AddonBlockStarredCoursesComponent } from './starredcourses';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockStarredCoursesComponent],
  exports: [AddonBlockStarredCoursesComponent],
})
export class AddonBlockStarredCoursesComponentsModule {}
