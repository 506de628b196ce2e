/*
 * Shows headlines through the general component for pre-rendered blocks. Behaviour and template
 * are both taken from there, so a change to either reaches this block too, and just the selector
 * and the styles are its own.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** Headlines of other sites. */
@Component({
  selector: 'addon-block-rss-client',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './rssclient.scss',
  standalone: false,
})
export class AddonBlockRssClientComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockRssClientComponent] })
export class AddonBlockRssClientComponentsModule {}
