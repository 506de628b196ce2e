/** Under which the app shows what sites push to it while it is open. */
export const PUSH_NOTIFICATIONS_COMPONENT = 'CorePushNotificationsProvider';
/** The channel of these notifications, which Android lists in its settings. */
export const PUSH_CHANNEL = 'PushPluginChannel';
/** Stands for the sum of a site's counters. */
export const SITE_COUNTER = 'site';
