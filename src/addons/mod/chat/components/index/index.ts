/*
 * Shows the start page of a chat, from which the user enters the room or looks at past sessions.
 * ngOnInit starts the loading, and fetchContent gets the chat and works out the time until the
 * next session. Until a chat has been fetched, the ways to both pages and the logging do nothing.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_MOD_CHAT_COMPONENT, ADDON_MOD_CHAT_PAGE_NAME } from '../../constants';
import { AddonModChat } from '../../services/chat';
import type { AddonModChatChat } from '../../types';

/** A chat: the way into the room, and to what was said before. */
@Component({
  selector: 'addon-mod-chat-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModChatIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = ADDON_MOD_CHAT_COMPONENT;
  protected override pluginName = 'chat';

  chat?: AddonModChatChat;
  /** How long it takes until the next session, in words. */
  chatTime?: string;

  override ngOnInit(): void {
    super.ngOnInit();
    // Angular does not wait for ngOnInit, so the promise is let go on purpose.
    void this.loadContent();
  }

  async enterChat(): Promise<void> {
    // A chat with an empty name is titled with the name of the module.
    if (this.chat) await this.open('chat', { title: this.chat.name || this.moduleName, chatId: this.chat.id });
  }

  async viewSessions(): Promise<void> {
    if (this.chat) await this.open('sessions', { chatId: this.chat.id });
  }

  protected override async fetchContent(): Promise<void> {
    const chat = (this.chat = await AddonModChat.getChat(this.courseId, this.module.id));
    const { schedule, chattime = 0 } = chat;
    // Measured by the site's clock, since chattime is the site's time: 1000 against a clock at 400
    // leaves 600 seconds.
    const span = chattime - CoreSiteClock.timestamp();
    this.description = chat.intro;
    // Undefined without a schedule or once the time has passed. A missing chattime counts as 0 and
    // so lies in the past.
    this.chatTime = schedule && span > 0 ? CoreTime.formatTime(span) : undefined;
    this.dataRetrieved.emit(chat);
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModChat.invalidateChats(this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.chat) return;
    await AddonModChat.logView(this.chat.id);
    await this.analyticsLogEvent('mod_chat_view_chat');
  }

  private async open(page: string, params: Record<string, unknown>): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_CHAT_PAGE_NAME}/${this.courseId}/${this.module.id}/${page}`, {
      params,
    });
  }
}
