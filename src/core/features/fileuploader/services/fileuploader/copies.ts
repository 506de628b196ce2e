import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, CoreFileProvider, type FileEntry } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreFileUploaderOptions, CoreFileUploaderResult } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { createMaxBytesError } from './errors';
import { getNameFromPath } from './upload-options';

/**
 * Uses a file that was chosen in a dialog of the browser.
 *
 * @param maxSize In bytes; -1 for no limit, 0 for that of the site.
 * @param upload Whether to upload the file. Otherwise, it is only copied to the temporary folder.
 */
export async function uploadFileObject(
  file: File,
  maxSize?: number,
  upload?: boolean,
  allowOffline?: boolean,
  name?: string,
): Promise<CoreFileUploaderResult> {
  const limit = maxSize === 0 ? CoreSites.getCurrentSite()?.getInfo()?.usermaxuploadfilesize || 0 : maxSize;
  assertSize(file.size, limit, name ?? file.name);
  if (upload) await CoreFileUploaderHelper.confirmUploadFile(file.size, false, allowOffline);
  return CoreFileUploaderHelper.copyAndUploadFile(file, upload, name);
}

/** Uses a file that is stored on the device. */
export async function uploadFileEntry(
  fileEntry: FileEntry,
  deleteAfter: boolean,
  maxSize?: number,
  upload?: boolean,
  allowOffline?: boolean,
  name?: string,
): Promise<CoreFileUploaderResult> {
  const file = await CoreFile.getFileObjectFromFileEntry(fileEntry);
  const result = await CoreFileUploaderHelper.uploadFileObject(file, maxSize, upload, allowOffline, name);
  // the copy is used, so it doesn't matter if the original can't be deleted
  if (deleteAfter) CoreFile.removeFileByFileEntry(fileEntry).catch(() => undefined);
  return result;
}

/** Copies a chosen file to the temporary folder. If `upload` is set, uploads it from there. */
export async function copyAndUploadFile(
  file: File,
  upload?: boolean,
  name = file.name,
): Promise<CoreFileUploaderResult> {
  const loading = await CoreDomUtils.showModalLoading('core.fileuploader.readingfile', true);
  let copy: FileEntry;
  try {
    copy = await CoreFile.writeFileDataInFile(file, await getFreePath(name), (progress) =>
      CoreFileUploaderHelper.showProgressModal(loading, 'core.fileuploader.readingfileperc', progress),
    );
  } catch (error) {
    CoreLogger.getInstance('CoreFileUploaderHelperProvider').error('Error reading file to upload.', error);
    throw error;
  } finally {
    await loading.dismiss();
  }
  return upload ? CoreFileUploaderHelper.uploadGenericFile(copy.toURL(), name, file.type, true) : copy;
}

/**
 * Copies or moves a file of the device to the temporary folder.
 *
 * @param shouldDelete Whether to move the file and not to copy it.
 * @param maxSize In bytes; -1 or nothing for no limit.
 * @param defaultExt Extension for a name without one.
 */
export async function copyToTmpFolder(
  path: string,
  shouldDelete: boolean,
  maxSize?: number,
  defaultExt?: string,
  options?: CoreFileUploaderOptions,
): Promise<FileEntry> {
  const name = options?.fileName ?? getNameFromPath(path);
  if (maxSize !== undefined) {
    assertSize((await CoreFile.getFileObjectFromFileEntry(await CoreFile.getExternalFile(path))).size, maxSize, name);
  }
  const target = await getFreePath(name, defaultExt);
  return shouldDelete ? CoreFile.moveExternalFile(path, target) : CoreFile.copyExternalFile(path, target);
}

async function getFreePath(name: string, defaultExt?: string): Promise<string> {
  // the name comes from another app, and must not lead to another folder
  const folder = CoreFileProvider.TMPFOLDER;
  return CorePath.concatenatePaths(
    folder,
    await CoreFile.getUniqueNameInFolder(folder, name.replace(/^.*[\\/]/s, ''), defaultExt),
  );
}

function assertSize(size: number, maxSize: number | undefined, name: string): void {
  if (maxSize !== undefined && maxSize !== -1 && size > maxSize) throw createMaxBytesError(maxSize, name);
}
