import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModChatIndexComponent } from './index/index';
import { AddonModChatMessagesComponent } from './messages/messages';
import { AddonModChatUsersModalComponent } from './users-modal/users-modal';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModChatIndexComponent, AddonModChatMessagesComponent, AddonModChatUsersModalComponent],
  exports: [AddonModChatIndexComponent, AddonModChatMessagesComponent, AddonModChatUsersModalComponent],
})
export class AddonModChatComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModChatIndexComponent };
