/*
 * Completes a notification in place with its Android looks and keeps what the feature has set. The
 * three forms of `led` become one object with a colour and two times.
 */
import { CoreConstants } from '@/core/constants';
import type { CoreLocalNotification, CoreLocalNotificationLed } from './types';

const LED_COLOR = 'FF9900';
const LED_TIME = 1000;

/** Adds the icon, the colours and the channel for Android. */
export function addAndroidPresentation(notification: CoreLocalNotification): void {
  notification.icon ??= 'res://icon';
  notification['smallIcon'] ??= 'res://smallicon';
  notification['color'] ??= CoreConstants.CONFIG.notificoncolor;
  // False must stay, as it switches the light off.
  if (notification.led !== false) notification.led = completeLed(notification.led);
}

function completeLed(led: Exclude<CoreLocalNotification['led'], false>): Required<CoreLocalNotificationLed> {
  const given =
    typeof led === 'string' ? { color: led } : Array.isArray(led) ? { color: led[0], on: led[1], off: led[2] } : led;

  // An empty colour or a time of 0 also gets the default.
  return { color: given?.color || LED_COLOR, on: given?.on || LED_TIME, off: given?.off || LED_TIME };
}
