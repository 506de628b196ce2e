import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** Badges side by side. */
@Component({
  selector: 'addon-block-badges',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './badges.scss',
  standalone: false,
})
export class AddonBlockBadgesComponent extends CoreBlockPreRenderedComponent {}
