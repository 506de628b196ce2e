import { NgModule } from '@angular/core';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockSiteMainMenuComponent } from './sitemainmenu';

export { AddonBlockSiteMainMenuComponent } from './sitemainmenu';

/** Loaded with the first block that needs it, as it comes with all that shows activities. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [AddonBlockSiteMainMenuComponent],
  exports: [AddonBlockSiteMainMenuComponent],
})
export class AddonBlockSiteMainMenuComponentsModule {}
