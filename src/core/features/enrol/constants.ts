/** How the app supports a type of enrolment. Site plugins also use these values. */
export enum CoreEnrolAction {
  /** The user enrols on the site, in a browser. */
  BROWSER = 'browser',
  /** The user views the course as a guest. */
  GUEST = 'guest',
  /** The user enrols in the app. */
  SELF = 'self',
  NOT_SUPPORTED = 'not_supported',
}
