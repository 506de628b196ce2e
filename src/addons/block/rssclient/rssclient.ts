import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** Headlines of other sites. */
@Component({
  selector: 'addon-block-rss-client',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './rssclient.scss',
  standalone: false,
})
export class AddonBlockRssClientComponent extends CoreBlockPreRenderedComponent {}
