/** What scanning a site's QR code is good for. */
export enum CoreSiteQRCodeType {
  QR_CODE_DISABLED = 0,
  QR_CODE_URL = 1,
  QR_CODE_LOGIN = 2,
}

/** Where a site takes its users after log-in. */
export enum CoreSiteHomePage {
  HOMEPAGE_SITE = 0,
  HOMEPAGE_MY = 1,
  HOMEPAGE_MYCOURSES = 3,
}

/** How a site logs its users in. */
export enum CoreSiteLoginType {
  APP = 1,
  BROWSER = 2,
  EMBEDDED = 3,
}

/** Which running calls a new one may join. */
export enum CoreSiteOngoingRequestType {
  STANDARD = 0,
  UPDATE_IN_BACKGROUND = 1,
}

/** How often data change; indexes the lives of cached answers. */
export enum CoreSiteUpdateFrequency {
  USUALLY = 0,
  OFTEN = 1,
  SOMETIMES = 2,
  RARELY = 3,
}
