/*
 * Displays announcements through the general component for pre-rendered blocks, adding only a
 * selector and styles of its own.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** Announcements. */
@Component({
  selector: 'addon-block-news-items',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './newsitems.scss',
  standalone: false,
})
export class AddonBlockNewsItemsComponent extends CoreBlockPreRenderedComponent {}

/**
 * A component that is not standalone needs a declaring module, which supplies what its template
 * uses.
 */
@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockNewsItemsComponent] })
export class AddonBlockNewsItemsComponentsModule {}
