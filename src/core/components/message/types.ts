/** What a bubble needs to know of its message. */
export interface CoreMessageData {
  /** Whether to show who sent it. */
  showUserData?: boolean;
  /** Whether it waits on this device to be sent. */
  pending?: boolean;
  /** Whether its deletion waits on this device. */
  deleted?: boolean;
  /** False when the user may not delete it. */
  delete?: boolean;
  /** Whether the bubble points at its sender. */
  showTail?: boolean;
}

/** The sender, as the different web services describe a user. */
export interface CoreMessageUser {
  userid?: number;
  id?: number;
  fullname?: string;
  userfullname?: string;
}
