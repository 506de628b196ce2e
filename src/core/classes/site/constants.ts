/** What people can do by scanning the QR code of a site. */
export enum CoreSiteQRCodeType {
  QR_CODE_DISABLED = 0,
  QR_CODE_URL = 1,
  QR_CODE_LOGIN = 2,
}

/** The page that a site shows to its users after the login. */
export enum CoreSiteHomePage {
  HOMEPAGE_SITE = 0,
  HOMEPAGE_MY = 1,
  HOMEPAGE_MYCOURSES = 3,
}

/** How users log in on a site. */
export enum CoreSiteLoginType {
  APP = 1,
  BROWSER = 2,
  EMBEDDED = 3,
}

/** Calls are only shared with running ones of the same type. */
export enum CoreSiteOngoingRequestType {
  STANDARD = 0,
  UPDATE_IN_BACKGROUND = 1,
}

/** How often data change. Each number is the index of the time for which stored answers are fresh. */
export enum CoreSiteUpdateFrequency {
  USUALLY = 0,
  OFTEN = 1,
  SOMETIMES = 2,
  RARELY = 3,
}
