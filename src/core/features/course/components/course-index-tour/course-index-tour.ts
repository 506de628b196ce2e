import { Component } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';

/** Explains the button that opens the course index. */
@Component({
  selector: 'core-course-course-index-tour',
  templateUrl: './course-index-tour.html',
  standalone: false,
})
export class CoreCourseCourseIndexTourComponent {
  async dismiss(): Promise<void> {
    await CoreUserTours.dismiss();
  }
}
