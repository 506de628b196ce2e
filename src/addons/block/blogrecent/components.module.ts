/*
 * Offers the component for recent blog entries to other modules, and passes on its class for
 * direct imports.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogRecentComponent } from './blogrecent';

export { AddonBlockBlogRecentComponent } from './blogrecent';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockBlogRecentComponent],
  exports: [AddonBlockBlogRecentComponent],
})
export class AddonBlockBlogRecentComponentsModule {}
