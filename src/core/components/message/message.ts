import { Component, EventEmitter, HostBinding, Input, type OnInit, Output } from '@angular/core';
import { CoreAnimations } from '@/core/classes/animations';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreMessageData, CoreMessageUser } from './types';

/** A message of a conversation. */
@Component({
  selector: 'core-message',
  templateUrl: './message.html',
  styleUrl: './message.scss',
  animations: [CoreAnimations.SLIDE_IN_OUT],
  standalone: false,
})
export class CoreMessageComponent implements OnInit {
  @Input() message?: CoreMessageData;
  /** The user who has sent the message. */
  @Input() user?: CoreMessageUser;
  /** The text. May contain HTML. */
  @Input() text = '';
  /** The time of the message, in milliseconds. */
  @Input() time = 0;
  /** Id of the context in which the site's filters are applied to the text. */
  @Input() instanceId = 0;
  @Input() courseId?: number;
  @Input() contextLevel = 'system';
  /** Whether the user can delete the message, and undo that. */
  @Input({ transform: isOn }) showDelete = false;

  @Output() readonly onDeleteMessage = new EventEmitter<void>();
  @Output() readonly onUndoDeleteMessage = new EventEmitter<void>();
  @Output() readonly afterRender = new EventEmitter<void>();

  @HostBinding('class.is-mine') isMine = false;

  @HostBinding('class.no-user') get hidesUser(): boolean {
    return !this.message?.showUserData;
  }

  get userName(): string | undefined {
    return this.user?.fullname ?? this.user?.userfullname;
  }

  ngOnInit(): void {
    this.isMine = (this.user?.userid ?? this.user?.id) === CoreSites.getCurrentSiteUserId();
  }

  delete(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.onDeleteMessage.emit();
  }

  undoDelete(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.onUndoDeleteMessage.emit();
  }

  async copyMessage(): Promise<void> {
    await CoreUtils.copyToClipboard(CoreTextUtils.cleanTags(this.text, { trim: true }));
  }
}
