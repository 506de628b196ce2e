/*
 * The entry page of a content package, which has no logic of its own and puts the index component
 * into the template shared by activity pages.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModImscpIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-imscp-index',
  template: activityPageTemplate('addon-mod-imscp-index'),
  standalone: false,
})
export class AddonModImscpIndexPage extends CoreCourseModuleMainActivityPage<AddonModImscpIndexComponent> {}
