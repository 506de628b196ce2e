import { Component, Input } from '@angular/core';
import { isNotOff } from '@/core/directives/flags';
import { CoreCourseModuleMainActivityComponent } from '../../classes/main-activity-component';
import type { CoreCourseModuleMainResourceComponent } from '../../classes/main-resource-component';

/**
 * The parts that all activities have in common: the button for the summary, the header, and the buttons for the
 * previous and next activity. An activity puts its own content inside:
 *
 * ```html
 * <core-course-activity-frame [activity]="this">
 *   <p description>What follows the description.</p>
 *   The activity itself
 *   <ion-button footer>What can be done, above the way to the next activity</ion-button>
 * </core-course-activity-frame>
 * ```
 *
 * Further buttons for the page's header go into a `<core-navbar-buttons slot="end" prepend>` beside the frame.
 */
@Component({
  selector: 'core-course-activity-frame',
  templateUrl: './activity-frame.html',
  styleUrl: './activity-frame.scss',
  standalone: false,
})
export class CoreCourseActivityFrameComponent {
  /** The component of the activity, in whose template this element is. */
  @Input({ required: true }) activity!: CoreCourseModuleMainResourceComponent;
  /** False on pages inside the activity, such as a folder in a folder. */
  @Input({ transform: isNotOff }) isMainPage = true;
  /** Whether to say that changes wait to be sent. By default, `hasOffline` of the activity. */
  @Input() hasDataToSync?: boolean;
  /**
   * Whether there is nothing to show. By default, after a first load that has failed. Activities show what they could
   * load all the same.
   */
  @Input() isEmpty?: boolean;

  /**
   * Whether the buttons for the next activity also appear at the end of the page. That is so for texts, as people who
   * have read to the end go on. In other activities there is more to do.
   */
  get appearOnBottom(): boolean {
    return this.isResource;
  }

  get hasFailed(): boolean {
    return this.activity.hasFailed && (this.isEmpty ?? this.isResource);
  }

  private get isResource(): boolean {
    return !(this.activity instanceof CoreCourseModuleMainActivityComponent);
  }
}
