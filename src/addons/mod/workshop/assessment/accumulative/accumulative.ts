/*
 * Shows the form of the accumulative strategy, adding to the base component only the lookup of a
 * grade's label.
 */
import { Component } from '@angular/core';
import { AddonModWorkshopAssessmentStrategyBaseComponent } from '../../classes/strategy-component';
import type { AddonModWorkshopDimension, AddonModWorkshopSelectedValue } from '../../types';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-accumulative',
  templateUrl: './accumulative.html',
  styleUrl: './accumulative.scss',
  standalone: false,
})
export class AddonModWorkshopAssessmentStrategyAccumulativeComponent extends AddonModWorkshopAssessmentStrategyBaseComponent {
  /** The given grade, in words. */
  getLabel({ grades }: AddonModWorkshopDimension, { grade }: AddonModWorkshopSelectedValue): string {
    // The comparison is strict, so `value` and `grade` must have the same type. Without options or
    // a match the label is empty.
    return grades?.find(({ value }) => value === grade)?.label ?? '';
  }
}
