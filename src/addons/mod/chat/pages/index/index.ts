import { Component } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { AddonModChatIndexComponent } from '../../components/index/index';

/** The page of a chat. */
@Component({
  selector: 'page-addon-mod-chat-index',
  template: activityPageTemplate('addon-mod-chat-index'),
  standalone: false,
})
export class AddonModChatIndexPage extends CoreCourseModuleMainActivityPage<AddonModChatIndexComponent> {}
