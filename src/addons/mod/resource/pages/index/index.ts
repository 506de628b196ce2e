import { Component } from '@angular/core';
import { activityPageTemplate, CoreCourseModuleMainActivityPage } from '@/core/features/course/classes/main-activity-page';
import type { AddonModResourceIndexComponent } from '../../components/index/index';

@Component({ selector: 'page-addon-mod-resource-index', template: activityPageTemplate('addon-mod-resource-index'), standalone: false })
export class AddonModResourceIndexPage extends CoreCourseModuleMainActivityPage<AddonModResourceIndexComponent> {
  /** A page in a frame scrolls by itself: who pulls it down wants to go up. */
  override get canRefresh(): boolean {
    return super.canRefresh && this.activityComponent?.mode !== 'iframe';
  }
}
