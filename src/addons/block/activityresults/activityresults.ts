/*
 * Draws the block with the logic and the template of the pre-rendered block, and adds only its own
 * styles. Angular doesn't inherit the settings of a component, so the template has to be named
 * again here.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** The results of an activity. */
@Component({
  selector: 'addon-block-activity-results',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './activityresults.scss',
  standalone: false,
})
export class AddonBlockActivityResultsComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockActivityResultsComponent] })
export class AddonBlockActivityResultsComponentsModule {}
