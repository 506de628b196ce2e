import { Component, Input } from '@angular/core';
import type { AddonNotificationsFormattedNotification } from '../../types';

/** Who or what a notification comes from. */
@Component({
  selector: 'addon-notifications-picture',
  templateUrl: './picture.html',
  styleUrl: './picture.scss',
  standalone: false,
})
export class AddonNotificationsPictureComponent {
  @Input({ required: true }) notification!: AddonNotificationsFormattedNotification;
  /** Whether a tap opens the profile of the sender. */
  @Input() linkProfile = false;
}
