/*
 * Draws the tags block with the template and the logic of the pre-rendered block; only the
 * selector and the styles are its own. The template lies in the block feature, so a change made
 * there shows here too.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** The tags of the site, the larger the more they are used. */
@Component({
  selector: 'addon-block-tags',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './tags.scss',
  standalone: false,
})
export class AddonBlockTagsComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockTagsComponent] })
export class AddonBlockTagsComponentsModule {}
