/*
 * Displays a course's recent activity through the general component for pre-rendered blocks,
 * adding only a selector and styles of its own.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** What has happened in a course. */
@Component({
  selector: 'addon-block-recent-activity',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './recentactivity.scss',
  standalone: false,
})
export class AddonBlockRecentActivityComponent extends CoreBlockPreRenderedComponent {}

/**
 * As the component is not standalone, this module declares it and supplies what the shared
 * template uses.
 */
@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockRecentActivityComponent] })
export class AddonBlockRecentActivityComponentsModule {}
