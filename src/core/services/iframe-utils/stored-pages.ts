import { CoreConstants } from '@/core/constants';
import { localUrls } from '@/device';

/** The origin for stored pages. The star is replaced by an id of the package. */
export const STORED_PAGES_ORIGIN =
  CoreConstants.CONFIG.contentorigin || `${location.protocol}//*.content.${location.host}`;
const [START, END = ''] = STORED_PAGES_ORIGIN.split('*');

/** Whether an address is that of a file on the device. */
export function isStoredFileUrl(url: string): boolean {
  return !!localUrls.toPath(url);
}

/** Whether an address is one at which a stored page is shown. */
export function isStoredPageUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { origin } = new URL(url);
  return (
    origin === STORED_PAGES_ORIGIN ||
    (STORED_PAGES_ORIGIN.includes('*') &&
      origin.startsWith(START) &&
      origin.endsWith(END) &&
      !origin.slice(START.length, -END.length).includes('/'))
  );
}

/** The address of a file inside the app. Other addresses are answered unchanged. */
export function toAppUrl(url: string): string {
  return isStoredPageUrl(url) ? location.origin + url.slice(new URL(url).origin.length) : url;
}
