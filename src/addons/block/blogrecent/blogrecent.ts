/*
 * Shows recent blog entries with the behaviour and template of the pre-rendered block. The
 * template path is relative to this folder, so it has to change if the component moves.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** Blog entries. */
@Component({
  selector: 'addon-block-blog-recent',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogrecent.scss',
  standalone: false,
})
export class AddonBlockBlogRecentComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogRecentComponent] })
export class AddonBlockBlogRecentComponentsModule {}
