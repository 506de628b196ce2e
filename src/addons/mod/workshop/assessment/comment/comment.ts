/*
 * Holds the inputs for showing or editing one comment of a reviewer; the class has no logic, so
 * the behaviour is up to its template.
 */
import { Component, Input } from '@angular/core';
import type { AddonModWorkshopSelectedValue } from '../../types';

/** What a reviewer says to a criterion. */
@Component({
  selector: 'addon-mod-workshop-peer-comment',
  templateUrl: './comment.html',
  styleUrl: './comment.scss',
  standalone: false,
})
export class AddonModWorkshopPeerCommentComponent {
  /**
   * The object of the parent and not a copy, so a change to its members is seen there too.
   */
  @Input({ required: true }) value!: AddonModWorkshopSelectedValue;
  @Input() label = '';
  @Input() name = '';
  @Input() edit = false;
  @Input() required = false;
  @Input() error?: string;
  @Input() assessmentId?: number;
  @Input() moduleId = 0;
  @Input() courseId?: number;
}
