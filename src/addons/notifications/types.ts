import type { CorePushNotificationCustomData } from '@/core/features/pushnotifications/types';

/** A notification as sites send it. */
export interface AddonNotificationsRecord {
  id: number;
  useridfrom: number;
  userfromfullname: string;
  useridto: number;
  usertofullname?: string;
  subject: string;
  text: string;
  fullmessage: string;
  fullmessageformat?: number;
  fullmessagehtml: string;
  smallmessage: string;
  notification?: number;
  contexturl?: string | null;
  contexturlname?: string | null;
  /** In seconds. */
  timecreated: number;
  /** In seconds; 0 or null for an unread one. */
  timeread: number | null;
  /** The part of the site that it comes from. */
  component?: string;
  /** JSON. */
  customdata?: string;
  iconurl?: string;
  courseid?: number;
}

/** A notification with all that the app shows of it. */
export interface AddonNotificationsFormattedNotification extends Omit<AddonNotificationsRecord, 'customdata'> {
  customdata: CorePushNotificationCustomData;
  kestrocomponent?: string;
  notification: number;
  notif: number;
  read: boolean;
  /** The text, as HTML. */
  mobiletext: string;
  /** A picture that the notification brings. */
  imgUrl?: string;
  /** The picture of the sender. */
  profileimageurlfrom?: string;
}

/** Which notifications a user gets, and on which ways. */
export interface AddonNotificationsPreferences {
  disableall: boolean | number;
  processors: AddonNotificationsPreferencesProcessor[];
  components: AddonNotificationsPreferencesComponent[];
  /** Set by the page. */
  enableall?: boolean;
}

/** A way in which a site delivers notifications, such as email. */
export interface AddonNotificationsPreferencesProcessor {
  name: string;
  displayname: string;
  hassettings: boolean;
  /** Whether the app knows something about it. */
  supported?: boolean;
}

export interface AddonNotificationsPreferencesComponent {
  displayname: string;
  notifications: AddonNotificationsPreferencesNotification[];
}

/** A kind of notification. */
export interface AddonNotificationsPreferencesNotification {
  displayname: string;
  preferencekey: string;
  processors: AddonNotificationsPreferencesNotificationProcessor[];
  processorsByName?: Record<string, AddonNotificationsPreferencesNotificationProcessor>;
}

/** Whether a kind of notification comes on one of the ways. */
export interface AddonNotificationsPreferencesNotificationProcessor {
  name: string;
  /** Whether the site decides. */
  locked: boolean;
  enabled?: boolean;
  /** Sites older than 4.0 tell apart whether the user is there. */
  loggedin?: AddonNotificationsPreferencesState;
  loggedoff?: AddonNotificationsPreferencesState;
  /** Whether the user's choice is being sent. */
  updating?: boolean;
}

export interface AddonNotificationsPreferencesState {
  name: string;
  checked: boolean;
  updating?: boolean;
}
