/*
 * Shows blog tags with the behaviour and template of the pre-rendered block. No size is worked out
 * in this class, so the looks of the tags rest on the content and the styles.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** The tags of blogs, the larger the more they are used. */
@Component({
  selector: 'addon-block-blog-tags',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogtags.scss',
  standalone: false,
})
export class AddonBlockBlogTagsComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogTagsComponent] })
export class AddonBlockBlogTagsComponentsModule {}
