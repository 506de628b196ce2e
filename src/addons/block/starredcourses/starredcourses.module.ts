import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockStarredCoursesHandler } from './block-handler';
import { AddonBlockStarredCoursesComponent } from './starredcourses';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockStarredCoursesComponent],
  exports: [AddonBlockStarredCoursesComponent],
})
export class AddonBlockStarredCoursesComponentsModule {}

@NgModule({
  imports: [AddonBlockStarredCoursesComponentsModule],
  providers: [provideBlockHandler(AddonBlockStarredCoursesHandler)],
})
export class AddonBlockStarredCoursesModule {}
