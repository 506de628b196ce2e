import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import type { AddonModScormRecord } from '../../types';

/** What the app can play, and when. */

const TOC_DISABLED = 3;

export const isScormValidVersion = ({ version }: AddonModScormRecord): boolean => version === 'SCORM_1.2';

/** Whether the package can be downloaded. Sites that don't tell don't allow it. */
export const isScormDownloadable = ({ protectpackagedownloads }: AddonModScormRecord): boolean =>
  protectpackagedownloads === false;

/** Packages that lie open on another server can't be downloaded. */
export const isValidPackageUrl = (url: string): boolean => !!url && !url.includes('imsmanifest.xml');

export const getPackageUrl = ({ packageurl, reference }: AddonModScormRecord): string => packageurl || reference || '';

/** Key of the reason why the app can't play the package, if there is one. */
export function isScormUnsupported(scorm: AddonModScormRecord): string | undefined {
  if (!isScormValidVersion(scorm)) return 'addon.mod_scorm.errorinvalidversion';
  if (!isScormDownloadable(scorm)) return 'addon.mod_scorm.errornotdownloadable';
  return isValidPackageUrl(getPackageUrl(scorm)) ? undefined : 'addon.mod_scorm.errorpackagefile';
}

export const isScormClosed = ({ timeclose }: AddonModScormRecord): boolean => !!timeclose && now() > timeclose;

/** Whether it has yet to open. */
export const isScormOpen = ({ timeopen }: AddonModScormRecord): boolean => !!timeopen && timeopen > now();

export const displayTocInPlayer = ({ hidetoc }: AddonModScormRecord): boolean => Number(hidetoc) !== TOC_DISABLED;

function now(): number {
  const site = CoreSites.getCurrentSite();
  return site ? CoreSiteClock.timestamp(site) : CoreTimeUtils.timestamp();
}
