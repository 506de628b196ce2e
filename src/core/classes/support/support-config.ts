import { SUPPORT_PAGE_PATH, SupportAvailability, type SupportConfiguration } from '@/protocol';

/** Says whether the user can write to a site's support, and where. */
export abstract class CoreUserSupportConfig {
  /** Whether a button to contact the support may be offered. */
  abstract canContactSupport(): boolean;
  abstract getSupportPageUrl(): string | undefined;
  /** Language of the support page, when it is known. */
  abstract getSupportPageLang(): string | undefined;
}

/** Reads the contact data of a site's support from the site's settings. */
export function readSupportConfiguration(
  config: SupportConfiguration | undefined,
  siteUrl: string | undefined,
  isLoggedIn: boolean,
) {
  const availability = config?.supportavailability ?? SupportAvailability.EVERYBODY;
  const url = config?.supportpage || (siteUrl && siteUrl.replace(/\/$/, '') + SUPPORT_PAGE_PATH) || undefined;
  return {
    canContact:
      !!url && availability >= (isLoggedIn ? SupportAvailability.LOGGED_IN_USERS : SupportAvailability.EVERYBODY),
    url,
    lang: config?.supportpagelang,
  };
}
