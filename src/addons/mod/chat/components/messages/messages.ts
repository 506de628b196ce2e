import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { ADDON_MOD_CHAT_BEEP_ALL } from '../../constants';
import type { AddonModChatFormattedMessage } from '../../types';

interface Notice {
  icon: string;
  color: string;
  /** Key of the text of the notice. Without it, the text of the message itself is shown. */
  text?: string;
  name?: string;
}

/** What was said in a chat, and who came and went. */
@Component({
  selector: 'addon-mod-chat-messages',
  templateUrl: './messages.html',
  styleUrl: './messages.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  standalone: false,
})
export class AddonModChatMessagesComponent {
  /** To be given as a new list whenever something has changed in it. */
  @Input({ required: true }) messages: AddonModChatFormattedMessage[] = [];
  @Input() cmId?: number;
  @Input() courseId?: number;
  /** Whether more come while one looks: then the list opens at its end, and screen readers tell what is new. */
  @Input({ transform: isOn }) live = false;

  /** The newest message has got its size. */
  @Output() readonly lastRendered = new EventEmitter<void>();

  private readonly currentUserId = CoreSites.getCurrentSiteUserId();

  rendered(message: AddonModChatFormattedMessage): void {
    if (message === this.messages.at(-1)) this.lastRendered.emit();
  }

  noticeOf({
    system,
    issystem,
    message,
    beep,
    userid,
    userfullname: name,
    beepWho,
  }: AddonModChatFormattedMessage): Notice {
    if (system || issystem) {
      return message === 'exit'
        ? { icon: 'fas-right-from-bracket', color: 'danger', text: 'addon.mod_chat.messageexit', name }
        : { icon: 'fas-right-to-bracket', color: 'success', text: 'addon.mod_chat.messageenter', name };
    }
    if (beep === ADDON_MOD_CHAT_BEEP_ALL)
      return { icon: 'fas-bell', color: 'primary', text: 'addon.mod_chat.messagebeepseveryone', name };
    if (beep && userid === this.currentUserId)
      return { icon: 'fas-bell', color: 'medium', text: 'addon.mod_chat.messageyoubeep', name: beepWho };
    if (beep === String(this.currentUserId))
      return { icon: 'fas-bell', color: 'primary', text: 'addon.mod_chat.messagebeepsyou', name };
    return { icon: 'fas-asterisk', color: 'info' };
  }
}
