/** What the app can do with a way into a course. Plugins of sites send these values, too. */
export enum CoreEnrolAction {
  /** The user enrols on the site, in a browser. */
  BROWSER = 'browser',
  /** The user looks in as a guest. */
  GUEST = 'guest',
  /** The user enrols in the app. */
  SELF = 'self',
  NOT_SUPPORTED = 'not_supported',
}
