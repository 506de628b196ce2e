/*
 * Opens a feedback activity at the tab and group that the route names. The template binds both
 * fields to the index component, and they are read once, during initialisation, after the base
 * class has done its own.
 */
import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModFeedbackIndexComponent } from '../../components/index/index';
import type { AddonModFeedbackTab } from '../../constants';

/** The page of a feedback. */
@Component({
  selector: 'page-addon-mod-feedback-index',
  template: activityPageTemplate('addon-mod-feedback-index', '[group]="selectedGroup" [tab]="selectedTab"'),
  standalone: false,
})
export class AddonModFeedbackIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModFeedbackIndexComponent>
  implements OnInit
{
  selectedTab?: AddonModFeedbackTab;
  selectedGroup = 0;

  override ngOnInit(): void {
    super.ngOnInit();
    this.selectedTab = CoreNavigator.getRouteParam('tab', { route: this.route });
    // A missing group becomes 0, while a missing tab is passed on as it is.
    this.selectedGroup = CoreNavigator.getRouteNumberParam('group', { route: this.route }) || 0;
  }
}
