/*
 * Passes an event on to the nested comments component, and invalidates the comments data of the
 * submission on request. The key has the course module id, the submission id and the two constants
 * that the prefetch of the handler uses as well, so both mean the same comments.
 */
import { Component, ViewChild } from '@angular/core';
import { CoreCommentsCommentsComponent } from '@/core/features/comments/components/comments/comments';
import { CoreComments } from '@/core/features/comments/services/comments';
import { AddonModAssignSubmissionPluginBaseComponent } from '../../classes/submission-plugin';
import { ASSIGN_COMMENTS_AREA, ASSIGN_COMMENTS_COMPONENT } from './constants';

/** How many comments a submission has, and the way to them. */
@Component({ selector: 'addon-mod-assign-submission-comments', templateUrl: './comments.html', standalone: false })
export class AddonModAssignSubmissionCommentsComponent extends AddonModAssignSubmissionPluginBaseComponent {
  readonly component = ASSIGN_COMMENTS_COMPONENT;
  readonly area = ASSIGN_COMMENTS_AREA;
  readonly isEnabled = !CoreComments.areCommentsDisabledInSite();

  /**
   * Undefined until the view exists or while the template doesn't render it; showComments then
   * does nothing.
   */
  @ViewChild(CoreCommentsCommentsComponent) private comments?: CoreCommentsCommentsComponent;

  override async invalidate(): Promise<void> {
    await CoreComments.invalidateCommentsData(
      'module',
      this.assign.cmid,
      this.component,
      this.submission.id,
      this.area,
    );
  }

  showComments(event: Event): void {
    void this.comments?.openComments(event);
  }
}
