import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModResourceIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-resource-index',
  template: activityPageTemplate('addon-mod-resource-index'),
  standalone: false,
})
export class AddonModResourceIndexPage extends CoreCourseModuleMainActivityPage<AddonModResourceIndexComponent> {
  /** Not while a frame is shown: it scrolls by itself, and pulling it down is meant to scroll up. */
  override get canRefresh(): boolean {
    return super.canRefresh && this.activityComponent?.mode !== 'iframe';
  }
}
