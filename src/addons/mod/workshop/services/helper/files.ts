import { CoreFileUploader, nameGiver } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { type CoreFileEntry, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_WORKSHOP_COMPONENT } from '../../constants';
import { AddonModWorkshopOffline } from '../workshop-offline';

/** Keeps files on the device that belong to a submission, until they can be sent. Other files of it go. */
export async function storeSubmissionFiles(
  workshopId: number,
  files: CoreFileEntry[],
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult> {
  return CoreFileUploader.storeFilesToUpload(
    await AddonModWorkshopOffline.getSubmissionFolder(workshopId, siteId),
    files,
  );
}

export async function storeAssessmentFiles(
  workshopId: number,
  assessmentId: number,
  files: CoreFileEntry[],
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult> {
  return CoreFileUploader.storeFilesToUpload(
    await AddonModWorkshopOffline.getAssessmentFolder(workshopId, assessmentId, siteId),
    files,
  );
}

/** Answers what was stored or, when the files were sent, the id of their draft item. */
export function uploadOrStoreSubmissionFiles(
  workshopId: number,
  files: CoreFileEntry[],
  offline: true,
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult>;
export function uploadOrStoreSubmissionFiles(
  workshopId: number,
  files: CoreFileEntry[],
  offline: false,
  siteId?: string,
): Promise<number>;
export function uploadOrStoreSubmissionFiles(
  workshopId: number,
  files: CoreFileEntry[],
  offline: boolean,
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult | number> {
  return offline ? storeSubmissionFiles(workshopId, files, siteId) : upload(workshopId, files, siteId);
}

/** As for a submission. */
export function uploadOrStoreAssessmentFiles(
  workshopId: number,
  assessmentId: number,
  files: CoreFileEntry[],
  offline: true,
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult>;
export function uploadOrStoreAssessmentFiles(
  workshopId: number,
  assessmentId: number,
  files: CoreFileEntry[],
  offline: false,
  siteId?: string,
): Promise<number>;
export function uploadOrStoreAssessmentFiles(
  workshopId: number,
  assessmentId: number,
  files: CoreFileEntry[],
  offline: boolean,
  siteId?: string,
): Promise<CoreFileUploaderStoreFilesResult | number> {
  return offline ? storeAssessmentFiles(workshopId, assessmentId, files, siteId) : upload(workshopId, files, siteId);
}

export async function getStoredSubmissionFiles(workshopId: number, siteId?: string): Promise<FileEntry[]> {
  return readFolder(await AddonModWorkshopOffline.getSubmissionFolder(workshopId, siteId));
}

export async function getStoredAssessmentFiles(
  workshopId: number,
  assessmentId: number,
  siteId?: string,
): Promise<FileEntry[]> {
  return readFolder(await AddonModWorkshopOffline.getAssessmentFolder(workshopId, assessmentId, siteId));
}

/** The files of a submission that waits: those that the site has, and those of the device. */
export async function getSubmissionFilesFromOfflineFilesObject(
  files: CoreFileUploaderStoreFilesResult,
  workshopId: number,
  siteId?: string,
): Promise<CoreFileEntry[]> {
  return CoreFileUploader.getStoredFilesFromOfflineFilesObject(
    files,
    await AddonModWorkshopOffline.getSubmissionFolder(workshopId, siteId),
  );
}

export async function getAssessmentFilesFromOfflineFilesObject(
  files: CoreFileUploaderStoreFilesResult,
  workshopId: number,
  assessmentId: number,
  siteId?: string,
): Promise<CoreFileEntry[]> {
  const folder = await AddonModWorkshopOffline.getAssessmentFolder(workshopId, assessmentId, siteId);
  return CoreFileUploader.getStoredFilesFromOfflineFilesObject(files, folder);
}

export async function deleteSubmissionStoredFiles(workshopId: number, siteId?: string): Promise<void> {
  await deleteFolder(await AddonModWorkshopOffline.getSubmissionFolder(workshopId, siteId));
}

export async function deleteAssessmentStoredFiles(
  workshopId: number,
  assessmentId: number,
  siteId?: string,
): Promise<void> {
  await deleteFolder(await AddonModWorkshopOffline.getAssessmentFolder(workshopId, assessmentId, siteId));
}

/** Files as the device knows them once they were sent: not yet where the site has put those that are new there. */
export function toSentFiles(files: CoreFileEntry[]): CoreWSFile[] {
  const freeName = nameGiver();
  return files.map((file) => {
    const filename = freeName(CoreFile.getFileName(file) ?? '');
    return CoreUtils.isFileEntry(file) || filename !== file.filename ? { filename, fileurl: '' } : file;
  });
}

/**
 * Finds out where the site has put files that were sent a moment ago, as they are sent again with each change. Those that
 * have waited get their sizes, by which the upload notices what has answered in place of the site. Leaves out those that
 * it doesn't have any more.
 */
export async function locateFiles(
  files: CoreFileEntry[],
  readOnSite: () => Promise<CoreFileEntry[] | undefined>,
): Promise<CoreFileEntry[]> {
  const isKnown = (file: CoreFileEntry): boolean =>
    CoreUtils.isFileEntry(file) || !!(CoreFileHelper.getFileUrl(file) && file.filesize);
  if (files.every(isKnown)) return files;
  const onSite = (await readOnSite()) ?? [];
  const find = (name?: string): CoreFileEntry[] => onSite.filter((file) => CoreFile.getFileName(file) === name);
  return files.flatMap((file) => (isKnown(file) ? [file] : find(CoreFile.getFileName(file))));
}

const upload = (workshopId: number, files: CoreFileEntry[], siteId?: string): Promise<number> =>
  CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_WORKSHOP_COMPONENT, workshopId, siteId);

/** Most have none: there is a folder only where something was stored. */
const readFolder = (folder: string): Promise<FileEntry[]> =>
  CoreUtils.ignoreErrors(CoreFileUploader.getStoredFiles(folder), []);

const deleteFolder = (folder: string): Promise<void> => CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
