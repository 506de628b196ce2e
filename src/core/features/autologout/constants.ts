/** When a site wants its users logged out: the values of its setting "tool_mobile_autologout". */
export enum CoreAutoLogoutType {
  NEVER = 0,
  /** As soon as the app is left. */
  INMEDIATE = 1,
  /** After a time without use. */
  CUSTOM = 2,
}
