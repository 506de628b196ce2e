/*
 * Turns a notification record from a site into what the app shows. The custom data is parsed
 * first; the icon and the sender are then looked up side by side, as neither needs the other. The
 * results are spread over the record with the sender last, so that a loaded profile replaces the
 * name that the site sent.
 */
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import type { CorePushNotificationCustomData } from '@/core/features/pushnotifications/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonNotificationsFormattedNotification, AddonNotificationsRecord } from '../../types';

/**
 * A link with course/view.php?id=12 gives "12".
 */
const COURSE_LINK = /course\/view\.php\?id=(\d+)/;
const MODULE_PREFIX = 'mod_';

/** Adds what the app shows of a notification. */
export async function formatNotification(
  record: AddonNotificationsRecord,
  siteId?: string,
): Promise<AddonNotificationsFormattedNotification> {
  const { component, fullmessagehtml, fullmessage, smallmessage, timeread } = record;
  const customdata = parseCustomData(record.customdata);
  const [iconurl, sender] = await Promise.all([findIcon(record), findSender(record, siteId)]);
  // A courseid that is 0 or no number falls through to the next source: custom data, record, then
  // the first course link in the HTML.
  return {
    ...record,
    customdata,
    iconurl,
    kestrocomponent: component,
    notification: 1,
    notif: 1,
    read: Number(timeread) > 0,
    mobiletext: fullmessagehtml || fullmessage || smallmessage || '',
    courseid:
      Number(customdata.courseid) || record.courseid || Number(COURSE_LINK.exec(fullmessagehtml)?.[1]) || undefined,
    imgUrl: toText(customdata.notificationpictureurl) ?? toText(customdata.notificationiconurl),
    ...sender,
  };
}

function parseCustomData(customdata?: string): CorePushNotificationCustomData {
  // Absent data and a JSON null become an empty object, so that fields can be read without a
  // check.
  return (customdata && CoreTextUtils.parseJSON<CorePushNotificationCustomData | null>(customdata, null)) || {};
}

/** The icon of a notification. Those of activities have the icon of the activity, whether the site sends one or not. */
async function findIcon({ iconurl, component }: AddonNotificationsRecord): Promise<string | undefined> {
  if (iconurl || !component?.startsWith(MODULE_PREFIX)) return iconurl;
  // For mod_forum the delegate is asked about "forum".
  return CoreCourseModuleDelegate.getModuleIconSrc(component.slice(MODULE_PREFIX.length));
}

/**
 * Spreading undefined adds nothing, so the name in the record stays.
 */
async function findSender(
  { useridfrom }: AddonNotificationsRecord,
  siteId?: string,
): Promise<Pick<AddonNotificationsFormattedNotification, 'profileimageurlfrom' | 'userfromfullname'> | undefined> {
  // Written as a negation so that a missing id counts as no sender too, like 0 and negative ones.
  if (!(useridfrom > 0)) return undefined;
  try {
    const { profileimageurl, fullname } = await CoreUser.getProfile(useridfrom, undefined, true, siteId);
    return { profileimageurlfrom: profileimageurl, userfromfullname: fullname };
  } catch {
    // without the profile, the name in the notification is shown
    return undefined;
  }
}

function toText(address: unknown): string | undefined {
  // An empty address becomes undefined, otherwise ?? would not go on to the next picture.
  return address ? String(address) : undefined;
}
