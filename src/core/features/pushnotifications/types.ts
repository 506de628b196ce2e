type Flag = boolean | number | string;

/** What a site pushes to a device. Only the fields that concern the sender's feature are there. */
export interface CorePushNotificationPayload {
  title?: string;
  message?: string;
  /** Id of the stored account that it is for. */
  site?: string;
  siteurl?: string;
  /** Whether the app was open when it came. */
  foreground?: Flag;
  notId?: number | string;
  /** Whether it is a notification; a message of a conversation otherwise. */
  notif?: Flag;
  /** The part of the site that it comes from, such as "mod_forum". */
  kestrocomponent?: string;
  /** Which of that part's notifications it is, such as "posts". */
  name?: string;
  /** What the sender adds for those who open it. */
  customdata?: CorePushNotificationCustomData;
  /** The page of the site that it is about. */
  contexturl?: string;
  courseid?: number | string;
  course?: number | string;
  usertoid?: number | string;
  userfromid?: number | string;
  userfromfullname?: string;
  /** The conversation of a message. */
  convid?: number | string;
  conversationtype?: number | string;
  sender?: string;
  senderImage?: string;
  /** Whether the following are there for devices that can show them. */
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
