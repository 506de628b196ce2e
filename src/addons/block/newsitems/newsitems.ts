import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** Announcements. */
@Component({
  selector: 'addon-block-news-items',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './newsitems.scss',
  standalone: false,
})
export class AddonBlockNewsItemsComponent extends CoreBlockPreRenderedComponent {}
