import { CoreConstants } from '@/core/constants';
import { localUrls } from '@/device';

/** Where stored pages of others live. The star stands for the package. */
export const STORED_PAGES_ORIGIN = CoreConstants.CONFIG.contentorigin || `${location.protocol}//*.content.${location.host}`;
const [START, END = ''] = STORED_PAGES_ORIGIN.split('*');

/** Whether an address is one of a file that the device keeps. */
export function isStoredFileUrl(url: string): boolean {
  return !!localUrls.toPath(url);
}

/** Whether an address is one at which a stored page is shown. */
export function isStoredPageUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { origin } = new URL(url);
  return origin === STORED_PAGES_ORIGIN || STORED_PAGES_ORIGIN.includes('*') && origin.startsWith(START) && origin.endsWith(END) && !origin.slice(START.length, -END.length).includes('/');
}

/** The address that a file has in the app. Addresses from elsewhere stay as they are. */
export function toAppUrl(url: string): string {
  return isStoredPageUrl(url) ? location.origin + url.slice(new URL(url).origin.length) : url;
}
