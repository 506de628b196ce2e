/*
 * Puts the addon-mod-assign-index component on a page of its own through the shared activity
 * template, and leaves all page behaviour to the base class.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModAssignIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-assign-index',
  template: activityPageTemplate('addon-mod-assign-index'),
  standalone: false,
})
export class AddonModAssignIndexPage extends CoreCourseModuleMainActivityPage<AddonModAssignIndexComponent> {}
