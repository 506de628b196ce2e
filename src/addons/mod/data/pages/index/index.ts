/*
 * Takes the initial group from the route and binds it to the database component through the shared
 * activity page template. It is set before the base class initialises the page, and is 0 if the
 * route has no group.
 */
import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModDataIndexComponent } from '../../components/index/index';

/** The page of a database. */
@Component({
  selector: 'page-addon-mod-data-index',
  template: activityPageTemplate('addon-mod-data-index', '[group]="group"'),
  standalone: false,
})
export class AddonModDataIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModDataIndexComponent>
  implements OnInit
{
  /** Id of the group that is selected at first. */
  group = 0;

  override ngOnInit(): void {
    this.group = CoreNavigator.getRouteNumberParam('group', { route: this.route }) ?? 0;
    super.ngOnInit();
  }
}
