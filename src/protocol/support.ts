/** Which users can contact the support of a site. */
export enum SupportAvailability {
  NOBODY = 0,
  LOGGED_IN_USERS = 1,
  EVERYBODY = 2,
}

/** How users can contact the support of a site. These are members of its public configuration. */
export interface SupportConfiguration {
  /** If it is missing, everybody can contact the support. */
  supportavailability?: SupportAvailability;
  /** Address of a page that the site uses instead of its contact form. */
  supportpage?: string;
  /** Language of that page. */
  supportpagelang?: string;
}

/** Path of the site's contact form. */
export const SUPPORT_PAGE_PATH = '/user/contactsitesupport.php';
