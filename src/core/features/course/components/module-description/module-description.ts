import { Component, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** A card with the description of an activity, for the templates of sites. */
@Component({
  selector: 'core-course-module-description', templateUrl: './module-description.html', styles: ':host { display: block; }', standalone: false,
})
export class CoreCourseModuleDescriptionComponent {
  @Input() description?: string;
  /** Stands below the description. */
  @Input() note?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Whether to show all of it, however long it is. */
  @Input({ transform: isOn }) showFull = false;
}
