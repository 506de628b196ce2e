import { Component, Input } from '@angular/core';
import type { AddonModAssignSubmissionComponent } from '../submission/submission';

/** The grade and the feedback for a submission, and for teachers the fields to give them. */
@Component({ selector: 'addon-mod-assign-grading-form', templateUrl: './grading-form.html', styleUrl: './grading-form.scss', standalone: false })
export class AddonModAssignGradingFormComponent {
  @Input({ required: true }) view!: AddonModAssignSubmissionComponent;

  /** What the gradebook says of a grade in points or on a scale. */
  get gradebookGrade(): string {
    return this.view.grading?.gradebookGrade || '-';
  }
}
