import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/** The size of a download, as far as it is known. */
export interface CoreFileSizeSum {
  /** In bytes. */
  size: number;
  /** Whether the size is complete. Otherwise, the size of some files is unknown. */
  total: boolean;
}

/**
 * Asks the user before a download that is large, that has an unknown size, or that uses mobile data. Rejects when the
 * user cancels, or when there isn't enough space.
 */
export async function confirmDownloadSize(
  { size, total }: CoreFileSizeSum,
  message?: string,
  unknownMessage = 'core.course.confirmdownloadunknownsize',
  wifiThreshold: number = CoreConstants.WIFI_DOWNLOAD_THRESHOLD,
  limitedThreshold: number = CoreConstants.DOWNLOAD_THRESHOLD,
  alwaysConfirm = false,
): Promise<void> {
  const readableSize = CoreTextUtils.bytesToSize(size, 2);
  const availableSpace = await describeFreeSpace(size, readableSize);
  const limited = CoreNetwork.isNetworkAccessLimited();

  const ask = async (key: string): Promise<void> => {
    const prefix = limited ? Translate.instant('core.course.confirmlimiteddownload') : '';
    await CoreDomUtils.showConfirm(prefix + Translate.instant(key, { size: readableSize, availableSpace }));
  };

  if (size < 0 || (size === 0 && !total)) return ask(unknownMessage);
  if (!total) return ask('core.course.confirmpartialdownloadsize');
  if (alwaysConfirm || size >= wifiThreshold || (limited && size >= limitedThreshold)) {
    return ask(message ?? (size === 0 ? 'core.course.confirmdownloadzerosize' : 'core.course.confirmdownload'));
  }
}

/**
 * A text about the free space, if there isn't much left after the download. Throws when the download doesn't fit on the
 * device.
 */
async function describeFreeSpace(size: number, readableSize: string): Promise<string> {
  const freeSpace = await CoreFile.calculateFreeSpace();
  const isAndroid = CorePlatform.isAndroid();
  if (!isAndroid && freeSpace >= CoreConstants.IOS_FREE_SPACE_THRESHOLD && size <= freeSpace / 2) return '';

  if (isAndroid && size > freeSpace - CoreConstants.MINIMUM_FREE_SPACE) {
    throw new CoreError(Translate.instant('core.course.insufficientavailablespace', { size: readableSize }));
  }
  return Translate.instant('core.course.availablespace', { available: CoreTextUtils.bytesToSize(freeSpace, 2) });
}
