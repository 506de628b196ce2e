import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile } from '@/core/services/file';
import { type CoreFileEntry, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_DATA_COMPONENT } from '../../constants';
import type { AddonModDataEditItem, AddonModDataEntryContent, AddonModDataFieldRecord } from '../../types';

const sessionId = ({ dataid, id }: AddonModDataFieldRecord): string => `${dataid}_${id}`;

/**
 * The files in a form, by field record. Each form loads its own records, so forms in different tabs of the app don't
 * share these lists.
 */
const lists = new WeakMap<AddonModDataFieldRecord, CoreFileEntry[]>();

/** The files in the form of a field. This is the list that the user changes, and not a copy. */
export const getFormFiles = (field: AddonModDataFieldRecord): CoreFileEntry[] =>
  lists.get(field) ?? CoreFileSession.getFiles(ADDON_MOD_DATA_COMPONENT, sessionId(field));

export function setFormFiles(field: AddonModDataFieldRecord, files: CoreFileEntry[]): void {
  lists.set(field, files);
  CoreFileSession.setFiles(ADDON_MOD_DATA_COMPONENT, sessionId(field), files);
}

export const haveFilesChanged = (field: AddonModDataFieldRecord, files: CoreFileEntry[]): boolean =>
  CoreFileUploader.areFileListDifferent(getFormFiles(field), files);

/**
 * What the site tells of a file that was there when its entry was stored. By its size, the upload notices what has
 * answered in place of the site.
 */
export const asOnSite = (stored: CoreWSFile, onSite: CoreFileEntry[] = []): CoreFileEntry =>
  onSite.find((file) => !CoreUtils.isFileEntry(file) && CoreFileHelper.getFileUrl(file) === stored.fileurl) ?? stored;

/** The content of a field with the file that is to be sent, or with the file from the site that the user has kept. */
export function overrideFile(
  content: AddonModDataEntryContent,
  stored: unknown,
  offlineFiles: CoreFileEntry[] = [],
): AddonModDataEntryContent {
  if (!isStored(stored)) return content;
  const kept = stored.online.map((online) => asOnSite(online, content.files)).at(0);
  const file = stored.offline && offlineFiles.length ? offlineFiles[0] : kept;
  if (!file && stored.offline) return content; // the file is missing on the device
  return Object.assign(content, { content: (file && CoreFile.getFileName(file)) || '', files: file ? [file] : [] });
}

/** Whether a stored value contains a file. */
export function hasStoredFile({ value }: AddonModDataEditItem): boolean {
  const stored = value && CoreTextUtils.parseJSON<unknown>(value, undefined);
  return isStored(stored) ? stored.online.length > 0 || stored.offline > 0 : !!stored;
}

function isStored(value: unknown): value is CoreFileUploaderStoreFilesResult {
  return typeof value === 'object' && value !== null && 'online' in value && Array.isArray(value.online);
}
