import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** The tags of the site, the larger the more they are used. */
@Component({
  selector: 'addon-block-tags',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './tags.scss',
  standalone: false,
})
export class AddonBlockTagsComponent extends CoreBlockPreRenderedComponent {}
