/*
 * Shows the form of the numerrors strategy with the rows and inputs of the base component, adding
 * the two answer constants that its template needs.
 */
import { Component } from '@angular/core';
import { AddonModWorkshopAssessmentStrategyBaseComponent } from '../../classes/strategy-component';
import { NO, YES } from './handler';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-numerrors',
  templateUrl: './numerrors.html',
  styleUrls: ['../radios.scss', './numerrors.scss'],
  standalone: false,
})
export class AddonModWorkshopAssessmentStrategyNumErrorsComponent extends AddonModWorkshopAssessmentStrategyBaseComponent {
  /**
   * Templates can't see imported constants, so both are repeated as fields.
   */
  readonly NO = NO;
  readonly YES = YES;
}
