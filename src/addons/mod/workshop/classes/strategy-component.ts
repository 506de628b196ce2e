import { Directive, Input } from '@angular/core';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopDimension,
  AddonModWorkshopFieldErrors,
  AddonModWorkshopSelectedValue,
} from '../types';

/** A criterion with what is chosen for it. */
interface Row {
  dimension: AddonModWorkshopDimension;
  value: AddonModWorkshopSelectedValue;
  index: number;
}

/** Base of the forms of the ways of grading. They write what the user chooses into `selectedValues`. */
@Directive()
export class AddonModWorkshopAssessmentStrategyBaseComponent {
  @Input() workshopId = 0;
  /** With its `form`. */
  @Input() assessment?: AddonModWorkshopAssessment;
  @Input() edit = false;
  @Input() selectedValues: AddonModWorkshopSelectedValue[] = [];
  @Input() fieldErrors: AddonModWorkshopFieldErrors = {};
  @Input() strategy = '';
  @Input() moduleId = 0;
  @Input() courseId?: number;

  /** The criteria that count. */
  get rows(): Row[] {
    const { fields = [], dimenssionscount = 0 } = this.assessment?.form ?? {};
    const rows: Row[] = [];
    fields.forEach((dimension, index) => {
      const value = this.selectedValues[index];
      if (index < dimenssionscount && value) rows.push({ dimension, value, index });
    });
    return rows;
  }
}
