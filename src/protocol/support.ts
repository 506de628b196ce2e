/** Whom a site lets write to its support. */
export enum SupportAvailability {
  NOBODY = 0,
  LOGGED_IN_USERS = 1,
  EVERYBODY = 2,
}

/** How the support of a site is reached; members of its public configuration. */
export interface SupportConfiguration {
  /** Absent means everybody. */
  supportavailability?: SupportAvailability;
  /** A page of the site's own choice instead of its contact form. */
  supportpage?: string;
  /** Language in which that page is written. */
  supportpagelang?: string;
}

/** The site's contact form, below its address. */
export const SUPPORT_PAGE_PATH = '/user/contactsitesupport.php';
