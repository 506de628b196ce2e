/*
 * Gives the comments strategy a template of its own; everything else comes from the base
 * component.
 */
import { Component } from '@angular/core';
import { AddonModWorkshopAssessmentStrategyBaseComponent } from '../../classes/strategy-component';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-comments',
  templateUrl: './comments.html',
  standalone: false,
})
export class AddonModWorkshopAssessmentStrategyCommentsComponent extends AddonModWorkshopAssessmentStrategyBaseComponent {}
