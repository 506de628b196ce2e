/*
 * Offers the blog tags component to other modules, and passes on its class for direct imports.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogTagsComponent } from './blogtags';

export { AddonBlockBlogTagsComponent } from './blogtags';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockBlogTagsComponent],
  exports: [AddonBlockBlogTagsComponent],
})
export class AddonBlockBlogTagsComponentsModule {}
