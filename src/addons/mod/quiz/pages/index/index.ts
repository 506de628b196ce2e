/*
 * Mounts the quiz's main page: it joins the shared activity template and base page to the quiz's
 * index component, without logic of its own.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModQuizIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-quiz-index',
  template: activityPageTemplate('addon-mod-quiz-index'),
  standalone: false,
})
export class AddonModQuizIndexPage extends CoreCourseModuleMainActivityPage<AddonModQuizIndexComponent> {}
