/*
 * Declares the page of a choice as an empty subclass: its behaviour is inherited, and its template
 * is built for the addon-mod-choice-index component.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModChoiceIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-choice-index',
  template: activityPageTemplate('addon-mod-choice-index'),
  standalone: false,
})
export class AddonModChoiceIndexPage extends CoreCourseModuleMainActivityPage<AddonModChoiceIndexComponent> {}
