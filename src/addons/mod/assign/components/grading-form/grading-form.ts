import { Component, Input } from '@angular/core';
import type { AddonModAssignGradingForm } from '../../classes/grading-form';
import type { AddonModAssignGrade } from '../submission/grade';
import type { AddonModAssignSubmissionComponent } from '../submission/submission';

/** The grade and the feedback for a submission, and for teachers the fields to give them. */
@Component({
  selector: 'addon-mod-assign-grading-form',
  templateUrl: './grading-form.html',
  styleUrl: './grading-form.scss',
  standalone: false,
})
export class AddonModAssignGradingFormComponent {
  @Input({ required: true }) view!: AddonModAssignSubmissionComponent;

  get grade(): AddonModAssignGrade | undefined {
    return this.view.grade;
  }

  /** Only set for users who can grade. */
  get form(): AddonModAssignGradingForm | undefined {
    return this.view.grade?.form;
  }
}
