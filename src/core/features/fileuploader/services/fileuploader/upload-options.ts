import { CoreFile } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import type { CapturedFile } from '@/device';
import type { CoreFileUploaderOptions } from '../../types';

/** An iPhone gives the same name to all pictures of these types. */
const NAMED_ALIKE = ['image/jpeg', 'image/png'];

const HAS_TIMESTAMP = /_\d{14}(\.[^.]*)?$/;

/** @param itemId Id of the draft area for the file; a new one by default. */
export function getFileUploadOptions(
  uri: string,
  name: string,
  mimeType?: string,
  deleteAfterUpload = false,
  fileArea?: string,
  itemId = 0,
): CoreFileUploaderOptions {
  return { fileName: name, mimeType: mimeType || typeOfName(name), deleteAfterUpload, itemId, fileArea };
}

/** Options for a recording. */
export function getMediaUploadOptions({ name, fullPath, type }: CapturedFile): CoreFileUploaderOptions {
  return getFileUploadOptions(fullPath, HAS_TIMESTAMP.test(name) ? name : addTimestamp(name), type, true);
}

/** Options for a picture of the camera or of the albums. */
export function getCameraUploadOptions(uri: string, isFromAlbum?: boolean): CoreFileUploaderOptions {
  const mimeType = CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.guessExtensionFromUrl(uri));
  const isFromAndroidAlbum = isFromAlbum && CorePlatform.isAndroid();
  let name = getNameFromPath(isFromAndroidAlbum ? uri.replace(/(\.\w+)\?[^.]*$/, '$1') : uri);
  if (CorePlatform.isIOS() && mimeType && NAMED_ALIKE.includes(mimeType)) name = addTimestamp(name);

  return getFileUploadOptions(uri, name, mimeType, !isFromAlbum || CoreFile.isFileInAppFolder(uri));
}

/** The last part of a path or address. It may come from another app, so it must not be a path itself. */
export function getNameFromPath(path: string): string {
  const text = /^[a-z][a-z\d+.-]*:/i.test(path) ? CoreTextUtils.decodeURIComponent(path) : path;
  return text.slice(Math.max(text.lastIndexOf('/'), text.lastIndexOf('\\')) + 1);
}

export function typeOfName(name: string): string | undefined {
  return CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(name));
}

function addTimestamp(name: string): string {
  const [start, ...rest] = name.split('.');
  return [`${start}_${CoreTimeUtils.readableTimestamp()}`, ...rest].join('.');
}
