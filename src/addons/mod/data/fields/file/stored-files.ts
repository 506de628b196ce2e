import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreTextUtils } from '@/core/services/text-utils';
import { ADDON_MOD_DATA_COMPONENT } from '../../constants';
import type { AddonModDataEditItem, AddonModDataEntryContent, AddonModDataFieldRecord } from '../../types';

const sessionId = ({ dataid, id }: AddonModDataFieldRecord): string => `${dataid}_${id}`;

/** Each form has field records of its own, and another tab may have the form of another entry. */
const lists = new WeakMap<AddonModDataFieldRecord, CoreFileEntry[]>();

/** The files in the form of a field: the very list that the user changes. */
export const getFormFiles = (field: AddonModDataFieldRecord): CoreFileEntry[] => (
  lists.get(field) ?? CoreFileSession.getFiles(ADDON_MOD_DATA_COMPONENT, sessionId(field))
);

export function setFormFiles(field: AddonModDataFieldRecord, files: CoreFileEntry[]): void {
  lists.set(field, files);
  CoreFileSession.setFiles(ADDON_MOD_DATA_COMPONENT, sessionId(field), files);
}

export const haveFilesChanged = (field: AddonModDataFieldRecord, files: CoreFileEntry[]): boolean =>
  CoreFileUploader.areFileListDifferent(getFormFiles(field), files);

/** Shows a content with the file that waits on the device, or with that of the site which was left. */
export function overrideFile(content: AddonModDataEntryContent, stored: unknown, offlineFiles: CoreFileEntry[] = []): AddonModDataEntryContent {
  if (!isStored(stored)) return content;
  const file = stored.offline && offlineFiles.length ? offlineFiles[0] : stored.online.at(0);
  if (!file && stored.offline) return content; // nobody finds it any more
  return Object.assign(content, { content: file && CoreFile.getFileName(file) || '', files: file ? [file] : [] });
}

/** Whether a value that waits on the device stands for a file. */
export function hasStoredFile({ value }: AddonModDataEditItem): boolean {
  const stored = value && CoreTextUtils.parseJSON<unknown>(value, undefined);
  return isStored(stored) ? stored.online.length > 0 || stored.offline > 0 : !!stored;
}

function isStored(value: unknown): value is CoreFileUploaderStoreFilesResult {
  return typeof value === 'object' && value !== null && 'online' in value && Array.isArray(value.online);
}
