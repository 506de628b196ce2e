/*
 * Wraps the activity's component in a page. The shared template and the base class do the work;
 * only the component's selector and type are given here.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModUrlIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-url-index',
  template: activityPageTemplate('addon-mod-url-index'),
  standalone: false,
})
export class AddonModUrlIndexPage extends CoreCourseModuleMainActivityPage<AddonModUrlIndexComponent> {}
