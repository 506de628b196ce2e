import { Component } from '@angular/core';
import { CoreCourseModuleMainActivityPage } from '@/core/features/course/classes/main-activity-page';
import { AddonModForumIndexComponent } from '../../components/index/index';

/** The page of a forum. */
@Component({ selector: 'page-addon-mod-forum-index', templateUrl: './index.html', standalone: false })
export class AddonModForumIndexPage extends CoreCourseModuleMainActivityPage<AddonModForumIndexComponent> {}
