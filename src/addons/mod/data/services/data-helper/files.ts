import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { ADDON_MOD_DATA_COMPONENT } from '../../constants';
import { AddonModDataOffline } from '../data-offline';

/** The files of a field that are stored on the device and not sent yet. Answers an empty list if they can't be read. */
export async function getStoredFiles(
  dataId: number,
  entryId: number,
  fieldId: number,
  siteId?: string,
): Promise<FileEntry[]> {
  try {
    return await CoreFile.getDirectoryContents(
      await AddonModDataOffline.getEntryFieldFolder(dataId, entryId, fieldId, siteId),
    );
  } catch {
    // the folder only exists if the field has files
    return [];
  }
}

/** Stores files on the device until the entry is sent. */
export async function storeFiles(
  dataId: number,
  entryId: number,
  fieldId: number,
  files: CoreFileEntry[],
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult> {
  return CoreFileUploader.storeFilesToUpload(
    await AddonModDataOffline.getEntryFieldFolder(dataId, entryId, fieldId, siteId),
    files,
  );
}

/**
 * Stores files on the device, or sends them. In the second case, answers the id of their draft area, or 0 if there are
 * no files.
 */
export async function uploadOrStoreFiles(
  dataId: number,
  componentId: number | undefined,
  entryId: number,
  fieldId: number,
  files: CoreFileEntry[],
  offline: boolean,
  siteId?: string,
): Promise<number | CoreFileUploaderStoreFilesResult> {
  if (offline) return storeFiles(dataId, entryId, fieldId, files, siteId);
  return files.length
    ? CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_DATA_COMPONENT, componentId ?? 0, siteId)
    : 0;
}
