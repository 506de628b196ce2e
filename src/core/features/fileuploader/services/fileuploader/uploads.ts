import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type CoreFileProgressEvent, type FileEntry } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { UploadedFile } from '@/protocol';
import type { CoreFileUploaderOptions } from '../../types';
import { CoreFileUploader, CoreFileUploaderProvider } from '../fileuploader';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { createMaxBytesError } from './errors';
import { getNameFromPath } from './upload-options';

/**
 * Uploads a file of the device. If that fails, asks the user whether to try again. If he doesn't, the error says why it
 * has failed; when he has cancelled the upload itself, it has no message.
 *
 * @param maxSize In bytes; -1 for no limit.
 * @param checkSize Whether to check the size, and to ask the user before a large upload.
 */
export async function uploadFile(
  path: string,
  maxSize: number,
  checkSize: boolean,
  options: CoreFileUploaderOptions,
  siteId?: string,
): Promise<UploadedFile> {
  const giveUp = (reason?: string): never => {
    // if this fails, the file is deleted at the next start of the app
    if (options.deleteAfterUpload) CoreFile.removeExternalFile(path).catch(() => undefined);
    throw new CoreCanceledError(reason);
  };
  const retry = async (message: string): Promise<UploadedFile> => {
    await CoreDomUtils.showConfirm(message, Translate.instant('core.error'), Translate.instant('core.retry')).catch(
      () => giveUp(message),
    );
    return CoreFileUploaderHelper.uploadFile(path, maxSize, checkSize, options, siteId);
  };

  if (!CoreNetwork.isOnline()) return retry(Translate.instant('core.fileuploader.errormustbeonlinetoupload'));
  if (checkSize) {
    const size = await getSize(path);
    if (maxSize !== -1 && size > maxSize) throw createMaxBytesError(maxSize, options.fileName ?? getNameFromPath(path));
    if (size > 0) await CoreFileUploaderHelper.confirmUploadFile(size);
  }

  const loading = await CoreDomUtils.showModalLoading('core.fileuploader.uploading', true);
  const canceled = new AbortController();
  loading.allowCancel(() => canceled.abort());
  let message: string | null;
  try {
    return await CoreFileUploader.uploadFile(
      path,
      options,
      (progress) => CoreFileUploaderHelper.showProgressModal(loading, 'core.fileuploader.uploadingperc', progress),
      siteId,
      canceled.signal,
    );
  } catch (error) {
    if (canceled.signal.aborted) return giveUp();
    CoreLogger.getInstance('CoreFileUploaderHelperProvider').error('Error uploading file.', error);
    message = CoreDomUtils.getErrorMessage(error);
  } finally {
    await loading.dismiss();
  }
  return retry(message ?? Translate.instant('core.fileuploader.errorwhileuploading'));
}

/** Uploads a file of the device to an account's draft area, and tells the user. */
export async function showConfirmAndUploadInSite(
  fileEntry: FileEntry,
  deleteAfterUpload?: boolean,
  siteId?: string,
): Promise<void> {
  try {
    const { size, name, type } = await CoreFile.getFileObjectFromFileEntry(fileEntry);
    await CoreFileUploaderHelper.confirmUploadFile(size);
    await CoreFileUploaderHelper.uploadGenericFile(fileEntry.toURL(), name, type, deleteAfterUpload, siteId);
    void CoreDomUtils.showToast('core.fileuploader.fileuploaded', true, undefined, 'core-toast-success');
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.fileuploader.errorreadingfile'));
    throw error;
  }
}

/**
 * Asks the user before a large upload, or one over mobile data. Rejects when the user cancels, or when there is no
 * connection but one is needed.
 *
 * @param size In bytes; negative when unknown.
 * @param wifiThreshold The size from which on the user is asked with any connection.
 * @param limitedThreshold The size from which on the user is asked with mobile data.
 */
export async function confirmUploadFile(
  size: number,
  alwaysConfirm?: boolean,
  allowOffline?: boolean,
  wifiThreshold = CoreFileUploaderProvider.WIFI_SIZE_WARNING,
  limitedThreshold = CoreFileUploaderProvider.LIMITED_SIZE_WARNING,
): Promise<void> {
  if (size === 0) return;
  if (!allowOffline && !CoreNetwork.isOnline()) {
    throw new CoreError(Translate.instant('core.fileuploader.errormustbeonlinetoupload'));
  }

  if (size < 0) {
    await CoreDomUtils.showConfirm(Translate.instant('core.fileuploader.confirmuploadunknownsize'));
  } else if (size >= wifiThreshold || (size >= limitedThreshold && CoreNetwork.isNetworkAccessLimited())) {
    const readableSize = CoreTextUtils.bytesToSize(size, 2);
    await CoreDomUtils.showConfirm(Translate.instant('core.fileuploader.confirmuploadfile', { size: readableSize }));
  } else if (alwaysConfirm) {
    await CoreDomUtils.showConfirm(Translate.instant('core.areyousure'));
  }
}

/** @param stringKey Key of a text that takes the percentage. */
export function showProgressModal(
  modal: CoreIonLoadingElement,
  stringKey: string,
  progress?: CoreFileProgressEvent,
): void {
  if (!progress?.loaded || !progress.total) return;
  const percentage = Math.min((100 * progress.loaded) / progress.total, 100);
  if (percentage >= 0) void modal.updateText(Translate.instant(stringKey, { $a: percentage.toFixed(1) }));
}

async function getSize(path: string): Promise<number> {
  try {
    return (await CoreFile.getFileObjectFromFileEntry(await CoreFile.getExternalFile(path))).size;
  } catch {
    // if the file can't be read, the upload shows the error
    return 0;
  }
}
