import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** The tags of blogs, the larger the more they are used. */
@Component({
  selector: 'addon-block-blog-tags',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogtags.scss',
  standalone: false,
})
export class AddonBlockBlogTagsComponent extends CoreBlockPreRenderedComponent {}
