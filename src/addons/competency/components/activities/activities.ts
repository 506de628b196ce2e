import { Component, Input } from '@angular/core';
import type { AddonCompetencyCourseModule } from '../../types';

/** The activities in which a competency can be shown. */
@Component({
  selector: 'addon-competency-activities',
  templateUrl: './activities.html',
  styleUrl: './activities.scss',
  standalone: false,
})
export class AddonCompetencyActivitiesComponent {
  @Input() modules: AddonCompetencyCourseModule[] = [];
  @Input() courseId?: number;
}
