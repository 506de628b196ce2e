import { Component } from '@angular/core';
import {
  CoreCourseModuleMainActivityPage,
  splitActivityPageTemplate,
} from '@/core/features/course/classes/main-activity-page';
import { AddonModForumIndexComponent } from '../../components/index/index';

/** The page of a forum. */
@Component({
  selector: 'page-addon-mod-forum-index',
  template: splitActivityPageTemplate('addon-mod-forum-index'),
  standalone: false,
})
export class AddonModForumIndexPage extends CoreCourseModuleMainActivityPage<AddonModForumIndexComponent> {}
