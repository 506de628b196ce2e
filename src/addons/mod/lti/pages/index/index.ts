/*
 * Defines the screen of an external tool as the shared activity page, with a template built for
 * the addon-mod-lti-index element and typed to that component.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModLtiIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-lti-index',
  template: activityPageTemplate('addon-mod-lti-index'),
  standalone: false,
})
export class AddonModLtiIndexPage extends CoreCourseModuleMainActivityPage<AddonModLtiIndexComponent> {}
