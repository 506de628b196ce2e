/** When users of a site are logged out automatically: the values of the site's setting "tool_mobile_autologout". */
export enum CoreAutoLogoutType {
  NEVER = 0,
  /** As soon as the user leaves the app. */
  INMEDIATE = 1,
  /** When the app was not used for some time. */
  CUSTOM = 2,
}
