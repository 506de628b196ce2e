import { Component, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/** Somebody, or a group, in a list of conversations or of what was found, with the last message. */
@Component({ selector: 'addon-messages-row', templateUrl: './row.html', styleUrl: './row.scss', standalone: false })
export class AddonMessagesRowComponent {
  @Input({ required: true }) name = '';
  /** Whose picture to show. */
  @Input() user?: object;
  @Input({ transform: isOn }) checkOnline = false;
  /** The picture of a group, in place of the user's. */
  @Input() picture?: string | null;
  @Input({ transform: isOn }) isGroup = false;
  @Input() subname?: string | null;
  /** The last message. */
  @Input() message?: string;
  /** Whose it is. */
  @Input() sender?: string;
  /** When it was written, in seconds. */
  @Input() date?: number;
  /** Number of unread messages, or true when it isn't known. */
  @Input() unread?: number | boolean | null;
  @Input({ transform: isOn }) isBlocked = false;
  @Input({ transform: isOn }) isMuted = false;
  /** Whether it is open beside the list. */
  @Input({ transform: isOn }) isCurrent = false;
  @Input() highlightName?: string;
  @Input() highlightMessage?: string;

  readonly groupPicture = 'assets/img/group-avatar.svg';

  /** What screen readers say in place of all that the row holds. */
  get label(): string {
    // the site answers names of groups as HTML
    const name = this.isGroup ? CoreTextUtils.cleanTags(this.name) : this.name;
    if (!this.unread) return name;
    const $a = this.unread === true ? '' : this.unread;
    return `${name}, ${Translate.instant('addon.messages.unreadmessages', { $a })}`;
  }
}
