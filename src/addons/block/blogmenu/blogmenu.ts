import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** Links to blogs. */
@Component({
  selector: 'addon-block-blog-menu',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './blogmenu.scss',
  standalone: false,
})
export class AddonBlockBlogMenuComponent extends CoreBlockPreRenderedComponent {}
