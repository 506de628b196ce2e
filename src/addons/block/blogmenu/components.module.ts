/*
 * Offers the blog menu component to other modules, and passes on its class for direct imports.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogMenuComponent } from './blogmenu';

export { AddonBlockBlogMenuComponent } from './blogmenu';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockBlogMenuComponent],
  exports: [AddonBlockBlogMenuComponent],
})
export class AddonBlockBlogMenuComponentsModule {}
