/*
 * The page around the survey component. Its template is built from the selector
 * 'addon-mod-survey-index', so the two strings must stay equal.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModSurveyIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-survey-index',
  template: activityPageTemplate('addon-mod-survey-index'),
  standalone: false,
})
export class AddonModSurveyIndexPage extends CoreCourseModuleMainActivityPage<AddonModSurveyIndexComponent> {}
