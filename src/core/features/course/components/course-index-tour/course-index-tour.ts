import { Component } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';

/** Explains the button that opens the course index. */
@Component({
  selector: 'core-course-course-index-tour',
  templateUrl: './course-index-tour.html',
  styles: ':host { display: block; padding: 16px; } h1 { margin: 0; font-size: 1.25rem; } p { margin-block: 8px 16px; }',
  standalone: false,
})
export class CoreCourseCourseIndexTourComponent {
  async dismiss(): Promise<void> {
    await CoreUserTours.dismiss();
  }
}
