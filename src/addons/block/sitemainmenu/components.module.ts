import { NgModule } from '@angular/core';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockSiteMainMenuComponent } from './sitemainmenu';

export { AddonBlockSiteMainMenuComponent } from './sitemainmenu';

/** This module comes with everything that shows activities, so it is only loaded with the first block that needs it. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [AddonBlockSiteMainMenuComponent],
  exports: [AddonBlockSiteMainMenuComponent],
})
export class AddonBlockSiteMainMenuComponentsModule {}
