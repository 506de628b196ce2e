import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentlyAccessedCoursesHandler } from './block-handler';
import { AddonBlockRecentlyAccessedCoursesComponent } from './recentlyaccessedcourses';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockRecentlyAccessedCoursesComponent],
  exports: [AddonBlockRecentlyAccessedCoursesComponent],
})
export class AddonBlockRecentlyAccessedCoursesComponentsModule {}

@NgModule({
  imports: [AddonBlockRecentlyAccessedCoursesComponentsModule],
  providers: [provideBlockHandler(AddonBlockRecentlyAccessedCoursesHandler)],
})
export class AddonBlockRecentlyAccessedCoursesModule {}
