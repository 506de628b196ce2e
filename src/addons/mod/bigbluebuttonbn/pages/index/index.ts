/*
 * Fills the generic activity page with the element `addon-mod-bbb-index`. Everything else about
 * the screen comes from the base class and the shared template.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModBBBIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-bbb-index',
  template: activityPageTemplate('addon-mod-bbb-index'),
  standalone: false,
})
export class AddonModBBBIndexPage extends CoreCourseModuleMainActivityPage<AddonModBBBIndexComponent> {}
