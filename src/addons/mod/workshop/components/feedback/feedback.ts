import { Component, Input } from '@angular/core';
import type { CoreUserProfile } from '@/core/features/user/types';

/** What a teacher says of a submission, or of an assessment. */
@Component({
  selector: 'addon-mod-workshop-feedback',
  templateUrl: './feedback.html',
  styleUrl: './feedback.scss',
  standalone: false,
})
export class AddonModWorkshopFeedbackComponent {
  @Input({ required: true }) text = '';
  @Input() author?: CoreUserProfile;
  @Input() moduleId?: number;
  @Input() courseId?: number;
}
