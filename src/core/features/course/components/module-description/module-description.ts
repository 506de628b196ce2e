import { Component, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** A card with the description of an activity. It is only used by templates of site plugins. */
@Component({
  selector: 'core-course-module-description',
  templateUrl: './module-description.html',
  styles: ':host { display: block; }',
  standalone: false,
})
export class CoreCourseModuleDescriptionComponent {
  @Input() description?: string;
  /** A text below the description. */
  @Input() note?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Whether the whole description is shown, even if it is long. */
  @Input({ transform: isOn }) showFull = false;
}
