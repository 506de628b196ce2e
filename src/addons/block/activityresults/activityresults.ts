import { Component } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';

/** The results of an activity. */
@Component({
  selector: 'addon-block-activity-results',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './activityresults.scss',
  standalone: false,
})
export class AddonBlockActivityResultsComponent extends CoreBlockPreRenderedComponent {}
