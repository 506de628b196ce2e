/*
 * Lets templates of importing modules show the modal with the members of a conversation, and
 * passes on the component's class as well.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonMessagesConversationInfoComponent } from './conversation-info';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonMessagesConversationInfoComponent],
  exports: [AddonMessagesConversationInfoComponent],
})
export class AddonMessagesConversationInfoComponentModule {}

export { AddonMessagesConversationInfoComponent };
