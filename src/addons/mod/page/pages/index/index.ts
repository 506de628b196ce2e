/*
 * The screen that the route opens. Its template is generated around the `addon-mod-page-index`
 * element, and its behaviour comes from the base class.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModPageIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-page-index',
  template: activityPageTemplate('addon-mod-page-index'),
  standalone: false,
})
export class AddonModPageIndexPage extends CoreCourseModuleMainActivityPage<AddonModPageIndexComponent> {}
