/*
 * Shows the lesson's index component in the shared activity page and hands it the group and the
 * action from the route, so that a link can lead straight to the reports. Both are read once, when
 * the page starts.
 */
import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModLessonIndexComponent } from '../../components/index/index';

/** The page of a lesson. */
@Component({
  selector: 'page-addon-mod-lesson-index',
  template: activityPageTemplate('addon-mod-lesson-index', '[group]="group" [action]="action"'),
  standalone: false,
})
export class AddonModLessonIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModLessonIndexComponent>
  implements OnInit
{
  /** The group to show in the reports. */
  group = 0;
  /** "report" to begin with the reports. */
  action?: string;

  override ngOnInit(): void {
    super.ngOnInit();
    // Without a group in the route this falls back to 0, whereas `action` may stay undefined.
    this.group = CoreNavigator.getRouteNumberParam('group', { route: this.route }) || 0;
    this.action = CoreNavigator.getRouteParam('action', { route: this.route });
  }
}
