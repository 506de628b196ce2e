/*
 * Shows the workshop's main component within the shared template for activity pages and hands it
 * the group from the route, or 0 when the route has none.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModWorkshopIndexComponent } from '../../components/index/index';

/**
 * The template names selectedGroup in a string, so the two have to be renamed together.
 */
@Component({
  selector: 'page-addon-mod-workshop-index',
  template: activityPageTemplate('addon-mod-workshop-index', '[group]="selectedGroup"'),
  standalone: false,
})
export class AddonModWorkshopIndexPage extends CoreCourseModuleMainActivityPage<AddonModWorkshopIndexComponent> {
  /** The group that the page was opened for. */
  readonly selectedGroup = CoreNavigator.getRouteNumberParam('group', { route: this.route }) ?? 0;
}
