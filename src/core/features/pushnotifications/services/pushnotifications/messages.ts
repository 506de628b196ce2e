/*
 * Turns a push message into a payload tied to an account on this device, and shows such a payload
 * as a local notification. The payload travels along as the notification's data, so its account id
 * and parsed custom data are still there for whoever handles the notification later.
 */
import { CoreLocalNotifications, type CoreLocalNotification } from '@/core/services/local-notifications';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { PushMessage } from '@/device';
import { PUSH_CHANNEL, PUSH_NOTIFICATIONS_COMPONENT } from '../../constants';
import type { CorePushNotificationPayload } from '../../types';

/** The data of a push message, with the account that it is for. Rejects when that account isn't on this device. */
export async function readPayload({
  title,
  message,
  additionalData = {},
}: PushMessage): Promise<CorePushNotificationPayload> {
  // Title and message come last, so they win over properties of the same name in the additional
  // data.
  const payload = { ...additionalData, title, message } as CorePushNotificationPayload;
  const customdata: unknown = payload.customdata;
  // Custom data may arrive as JSON text. The text "null" parses to null, which the last fallback
  // turns into an empty object.
  if (typeof customdata === 'string') payload.customdata = CoreTextUtils.parseJSON(customdata, {}) ?? {};

  const { site: siteId, siteurl } = payload;
  // Cleared first, so that it only ever holds the id of an account that was found; it stays
  // undefined if the message names neither id nor address.
  payload.site = undefined;
  if (siteId) payload.site = (await CoreSites.getSite(siteId)).getId();
  else if (siteurl) payload.site = (await CoreSites.getSiteByUrl(siteurl)).getId();
  return payload;
}

/** Shows a notification for a message that has arrived while the app is open. */
export async function showPushedMessage({ image }: PushMessage, payload: CorePushNotificationPayload): Promise<void> {
  // A notId of "42" gives the id 42; one that is missing, 0 or not a number gives 1.
  const notification: CoreLocalNotification = {
    id: Number(payload.notId) || 1,
    title: payload.title,
    text: payload.message,
    data: payload,
    channel: PUSH_CHANNEL,
  };
  if (CorePlatform.isAndroid() && CoreUtils.isTrueOrOne(payload.extrafeatures))
    addAndroidFeatures(notification, payload, image);
  await CoreLocalNotifications.schedule(notification, PUSH_NOTIFICATIONS_COMPONENT, payload.site ?? '', true);
}

function addAndroidFeatures(
  notification: CoreLocalNotification,
  payload: CorePushNotificationPayload,
  image?: string,
): void {
  const {
    notif,
    conversationtype,
    message = '',
    sender,
    senderImage,
    userfromfullname = '',
    summaryText,
    picture,
  } = payload;
  if (!CoreUtils.isTrueOrOne(notif)) {
    // Compared as text, since the type may come as 2 or "2". Without a sender, only a group falls
    // back to the full name of the user.
    const isGroup = String(conversationtype) === '2';
    notification.text = [{ message, person: sender || (isGroup ? userfromfullname : ''), personIcon: senderImage }];
  }
  Object.assign(notification, { icon: image, iconType: payload['image-type'], summary: summaryText });
  if (picture) notification.attachments = [picture];
}
