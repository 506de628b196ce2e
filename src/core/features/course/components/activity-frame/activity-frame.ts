import { Component, Input } from '@angular/core';
import { isNotOff } from '@/core/directives/flags';
import { CoreCourseModuleMainActivityComponent } from '../../classes/main-activity-component';
import type { CoreCourseModuleMainResourceComponent } from '../../classes/main-resource-component';

/**
 * What all activities have in common: the button for the summary, the header, and the way to the next activity. An activity puts
 * what is its own inside:
 *
 * ```html
 * <core-course-activity-frame [activity]="this">
 *   <p description>What follows the description.</p>
 *   The activity itself
 *   <ion-button footer>What can be done, above the way to the next activity</ion-button>
 * </core-course-activity-frame>
 * ```
 *
 * Further buttons of the page's header go into a `<core-navbar-buttons slot="end" prepend>` beside the frame.
 */
@Component({
  selector: 'core-course-activity-frame', templateUrl: './activity-frame.html', styleUrl: './activity-frame.scss', standalone: false,
})
export class CoreCourseActivityFrameComponent {
  /** The component whose template this is. */
  @Input({ required: true }) activity!: CoreCourseModuleMainResourceComponent;
  /** False on pages inside of the activity, such as those of a folder in a folder. */
  @Input({ transform: isNotOff }) isMainPage = true;
  /** Whether to tell that something waits to be sent. Default: what the activity says. */
  @Input() hasDataToSync?: boolean;
  /** Whether there is nothing to show. Default: after a first load that failed, but activities show what they have got. */
  @Input() isEmpty?: boolean;

  /** Whoever has read a text to its end goes on. Activities have more to do than to be read. */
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
