import { CoreConstants } from '@/core/constants';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreWS } from '@/core/services/ws';
import { CorePath } from '@/core/singletons/path';
import { ADDON_MOD_SCORM_COMPONENT } from '../../constants';
import type { AddonModScormRecord, AddonModScormScoRecord } from '../../types';
import { getPackageUrl, isScormUnsupported } from './support';

/** The package itself: its file on the site, and its folder on the device. */

/** In bytes. */
export async function calculateScormSize(scorm: AddonModScormRecord): Promise<number> {
  return scorm.packagesize || CoreWS.getRemoteFileSize(getPackageUrl(scorm));
}

/** Path of the folder with the content of the package. */
export async function getScormFolder(
  moduleUrl: string,
  siteId: string = CoreSites.getCurrentSiteId(),
): Promise<string> {
  return CoreFilepool.getPackageDirPathByUrl(siteId, moduleUrl);
}

export function getScormFileList(scorm: AddonModScormRecord): CoreWSFile[] {
  if (isScormUnsupported(scorm) || scorm.warningMessage) return [];
  const { reference: filename, packagesize: filesize } = scorm;
  return [{ fileurl: getPackageUrl(scorm), filepath: '/', filename, filesize, timemodified: 0 }];
}

/**
 * Whether a download has to fetch the package, or only what the site says of it.
 *
 * @param isOutdated Whether the download is known to be out of date. Default: what the device remembers.
 */
export async function shouldDownloadMainFile(
  { coursemodule, sha1hash }: AddonModScormRecord,
  isOutdated?: boolean,
  siteId: string = CoreSites.getCurrentSiteId(),
): Promise<boolean> {
  if (isOutdated === false) return true;
  const record = await CoreFilepool.getPackageData(siteId, ADDON_MOD_SCORM_COMPONENT, coursemodule).catch(
    () => undefined,
  );
  if (isOutdated) return !record?.extra || record.extra !== sha1hash;
  if (!record) return false;

  // A download that only follows the user's own results doesn't fetch the package again.
  const { status, previous, extra } = record;
  const { OUTDATED, DOWNLOADED, DOWNLOADING } = CoreConstants;
  const isOnDevice =
    status === OUTDATED || (status === DOWNLOADING && (previous === OUTDATED || previous === DOWNLOADED));
  return !isOnDevice || extra !== sha1hash;
}

/** The address at which a part of a package is shown: in its folder on the device, or on the web. */
export async function getScoSrc(
  { moduleurl = '' }: AddonModScormRecord,
  { launch, extradata = [] }: AddonModScormScoRecord,
  siteId: string = CoreSites.getCurrentSiteId(),
): Promise<string> {
  const parameters = extradata.find(({ element }) => element === 'parameters')?.value;
  const address = parameters ? `${launch}${launch.includes('?') ? '&' : '?'}${parameters.replace(/^\?/, '')}` : launch;
  if (!isExternalLink(address))
    return CorePath.concatenatePaths(await CoreFilepool.getPackageDirUrlByUrl(siteId, moduleurl), address);
  return /^www\./i.test(address) ? `https://${address}` : address; // else it would be a path of the app
}

export function isExternalLink(link: string): boolean {
  return /^www\./i.test(link) || (/^https?:\/\//i.test(link) && !CoreUrlUtils.isLocalFileUrl(link));
}
