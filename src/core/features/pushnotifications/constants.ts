/** The component of the notifications that the app shows for messages which arrive while it is open. */
export const PUSH_NOTIFICATIONS_COMPONENT = 'CorePushNotificationsProvider';
/** The channel of these notifications, which Android lists in its settings. */
export const PUSH_CHANNEL = 'PushPluginChannel';
/** Takes the place of a counter's name for the sum of all counters of a site. */
export const SITE_COUNTER = 'site';
