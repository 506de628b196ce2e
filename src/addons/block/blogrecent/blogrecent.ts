import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** Blog entries. */
@Component({
  selector: 'addon-block-blog-recent',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogrecent.scss',
  standalone: false,
})
export class AddonBlockBlogRecentComponent extends CoreBlockPreRenderedComponent {}
