import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import type { CoreMessageUser } from '@/core/components/message/types';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import type { AddonMessagesListedMessage, AddonMessagesMessageList } from '../../classes/message-list';
import type { AddonMessagesOpenConversation } from '../../classes/open-conversation';

/**
 * The messages of a conversation. However many there are, they are looked at only when one of the inputs has changed:
 * not with each letter that the user types below them.
 */
@Component({
  selector: 'addon-messages-bubbles',
  templateUrl: './bubbles.html',
  styleUrl: './bubbles.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  standalone: false,
})
export class AddonMessagesBubblesComponent {
  @Input({ required: true }) list!: AddonMessagesMessageList;
  @Input({ required: true }) conversation!: AddonMessagesOpenConversation;
  /** The `version` of the message list: it changes whenever the messages do. */
  @Input({ required: true }) version!: number;
  /** Id of the first message that the user has not seen; 0 or less when there is none. */
  @Input() unreadMessageFrom = 0;
  @Input({ transform: isOn }) showDelete = false;

  @Output() readonly deleteMessage = new EventEmitter<AddonMessagesListedMessage>();
  /** The last message has got its size. */
  @Output() readonly lastRendered = new EventEmitter<void>();

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @ViewChild('log') private log?: ElementRef<HTMLElement>;
  private readonly currentUser: CoreMessageUser = { id: CoreSites.getCurrentSiteUserId() };

  /** The user is not among the members of a conversation that doesn't exist yet, nor on older sites. */
  senderOf({ useridfrom = 0 }: AddonMessagesListedMessage): CoreMessageUser | undefined {
    return this.conversation.members[useridfrom] ?? (useridfrom === this.currentUser.id ? this.currentUser : undefined);
  }

  rendered(message: AddonMessagesListedMessage): void {
    if (message === this.list.messages.at(-1)) this.lastRendered.emit();
  }

  /** The newest bubbles of others, the last one first. */
  getReceivedBubbles(count: number): HTMLElement[] {
    const bubbles: HTMLElement[] = [];
    for (
      let row = this.log?.nativeElement.lastElementChild;
      row && bubbles.length < count;
      row = row.previousElementSibling
    ) {
      const bubble = row.querySelector<HTMLElement>('core-message:not(.is-mine)');
      if (bubble) bubbles.push(bubble);
    }
    return bubbles;
  }
}
