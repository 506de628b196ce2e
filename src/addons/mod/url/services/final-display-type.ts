import { CoreConstants } from '@/core/constants';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreSites } from '@/core/services/sites';
import type { AddonModUrlUrl } from '../types';

const UNKNOWN = -1;
/** What people choose to open, rather than having it on the screen at once. */
const CHOSEN_TYPES = ['application/zip', 'application/x-tar', 'application/g-zip', 'application/pdf', 'text/html'];

/** How the app shows an address, by what the site says or, when it leaves that open, by the address itself. */
export function getFinalDisplayType(record?: Pick<AddonModUrlUrl, 'display'> & Partial<AddonModUrlUrl>): number {
  if (!record) return UNKNOWN;

  const {
    RESOURCELIB_DISPLAY_AUTO: AUTO,
    RESOURCELIB_DISPLAY_EMBED: EMBED,
    RESOURCELIB_DISPLAY_DOWNLOAD: DOWNLOAD,
    RESOURCELIB_DISPLAY_OPEN: OPEN,
  } = CoreConstants;
  const { externalurl: url = '' } = record;
  const display = Number(record.display);
  const extension = CoreMimetypeUtils.guessExtensionFromUrl(url);
  if (display === EMBED && extension === 'pdf') return DOWNLOAD;
  if (display !== AUTO) return display;

  const isPageOfSite =
    CoreSites.getCurrentSite()?.containsUrl(url) && url.includes('.php') && !url.includes('file.php');
  if (isPageOfSite) return OPEN;
  const mimetype = isPage(url) ? 'text/html' : (CoreMimetypeUtils.getMimeType(extension) ?? '');
  if (CHOSEN_TYPES.includes(mimetype)) return DOWNLOAD;
  return CoreMimetypeUtils.canBeEmbedded(extension) ? EMBED : OPEN;
}

/** Whether an address most likely leads to a page: it names a script, a folder, or nothing but a host. */
function isPage(url: string): boolean {
  const isHost = url.includes('//') && url.split('/').length === 3;
  return url.includes('.php') || url.endsWith('/') || isHost;
}
