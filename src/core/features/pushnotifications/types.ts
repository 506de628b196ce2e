type Flag = boolean | number | string;

/** The data of a push notification. Which properties it has depends on the feature that has sent it. */
export interface CorePushNotificationPayload {
  title?: string;
  message?: string;
  /** Id of the account on this device that the notification is for. */
  site?: string;
  siteurl?: string;
  /** Whether the app was open when the notification arrived. */
  foreground?: Flag;
  notId?: number | string;
  /** Whether this is a notification. Otherwise, it is a message of a conversation. */
  notif?: Flag;
  /** The part of the site that it comes from, such as "mod_forum". */
  kestrocomponent?: string;
  /** The type of the notification, such as "posts". */
  name?: string;
  /** Further data for opening the page of the notification. */
  customdata?: CorePushNotificationCustomData;
  /** The address of the page on the site. */
  contexturl?: string;
  courseid?: number | string;
  course?: number | string;
  usertoid?: number | string;
  userfromid?: number | string;
  userfromfullname?: string;
  /** Id of the conversation, if this is a message. */
  convid?: number | string;
  conversationtype?: number | string;
  sender?: string;
  senderImage?: string;
  /** Whether the following properties are set. Some devices can't show them. */
  extrafeatures?: Flag;
  'image-type'?: string;
  summaryText?: string;
  picture?: string;
  id?: number | string;
  savedmessageid?: number | string;
  /** In seconds. */
  date?: number | string;
}

export interface CorePushNotificationCustomData {
  [name: string]: unknown;
  extendedtext?: string;
  appurl?: string;
  appurlopenin?: string;
  notificationiconurl?: string;
  notificationpictureurl?: string;
  courseid?: number | string;
  hash?: string;
  instance?: number | string;
  cmid?: number | string;
  discussionid?: number | string;
  postid?: number | string;
}
