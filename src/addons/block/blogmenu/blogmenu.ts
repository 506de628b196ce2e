/*
 * Shows the blog menu with the behaviour and template of the pre-rendered block. The class body is
 * empty, so whatever differs from other such blocks has to come from the styles.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** Links to blogs. */
@Component({
  selector: 'addon-block-blog-menu',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogmenu.scss',
  standalone: false,
})
export class AddonBlockBlogMenuComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogMenuComponent] })
export class AddonBlockBlogMenuComponentsModule {}
