/*
 * Puts the index component of books into the page shared by activities; its template and behaviour
 * come from the imported helper and base class.
 */
import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { AddonModBookIndexComponent } from '../../components/index/index';

@Component({
  selector: 'page-addon-mod-book-index',
  template: activityPageTemplate('addon-mod-book-index'),
  standalone: false,
})
export class AddonModBookIndexPage extends CoreCourseModuleMainActivityPage<AddonModBookIndexComponent> {}
