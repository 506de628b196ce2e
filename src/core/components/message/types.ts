/** The properties of a message that its bubble uses. */
export interface CoreMessageData {
  /** Whether the sender's name and picture are shown. */
  showUserData?: boolean;
  /** Whether the message waits on this device to be sent. */
  pending?: boolean;
  /** Whether the message is still to be deleted from the site. */
  deleted?: boolean;
  /** False when the user may not delete it. */
  delete?: boolean;
  /** Whether the bubble has a triangle that points to its sender. */
  showTail?: boolean;
}

/** The sender. Web services have different names for the same data. */
export interface CoreMessageUser {
  userid?: number;
  id?: number;
  fullname?: string;
  userfullname?: string;
}
