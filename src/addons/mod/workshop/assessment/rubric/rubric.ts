/*
 * Shows the rubric form; its rows, inputs and chosen values all come from the base component, so
 * only template and styles differ.
 */
import { Component } from '@angular/core';
import { AddonModWorkshopAssessmentStrategyBaseComponent } from '../../classes/strategy-component';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-rubric',
  templateUrl: './rubric.html',
  styleUrl: '../radios.scss',
  standalone: false,
})
export class AddonModWorkshopAssessmentStrategyRubricComponent extends AddonModWorkshopAssessmentStrategyBaseComponent {}
