/*
 * Moves files between the device's file store and a site. An upload sends the stored file with its
 * form fields and the token, then checks the answer's text with the same reader as other calls. A
 * download is written to the given path first and, on request, renamed once its type is known.
 * Failures of the store pass through one wrapper that turns them into explained errors.
 */
import type { CoreFileProgress } from '@/core/services/file';
import { fileEntry } from '@/core/services/file/entry';
import { explainFileError } from '@/core/services/file/explain';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { localUrls } from '@/device';
import type { FileStore } from '@/device/files/file-store';
import { TOKEN_FIELD, UPLOAD_FILE_FIELD, UPLOAD_PATH, type UploadedFile, type UploadFields } from '@/protocol';
import { escapeHTML } from '../text-utils/html';
import { readAnswer, tooLargeError } from './answers';
import type { CoreWSDownloadedFile, CoreWSFileUploadOptions, CoreWSPreSets } from './types';

/** Uploads a stored file to the user's draft area. */
export async function uploadFile(
  files: FileStore,
  fileUrl: string,
  { fileName, mimeType, itemId, fileArea }: CoreWSFileUploadOptions,
  { siteUrl, wsToken }: Pick<CoreWSPreSets, 'siteUrl' | 'wsToken'>,
  onProgress?: CoreFileProgress,
  abort?: AbortSignal,
): Promise<UploadedFile> {
  const path = localUrls.toPath(fileUrl) ?? fileUrl;
  // Without a slash, lastIndexOf gives -1, so the slice starts at 0 and the whole path is the
  // name.
  const name = fileName ?? path.slice(path.lastIndexOf('/') + 1);
  const fields: UploadFields = { itemid: String(itemId ?? 0), filearea: fileArea ?? 'draft' };
  const text = await explained(
    files.upload(
      CorePath.concatenatePaths(siteUrl, UPLOAD_PATH),
      {
        path,
        field: UPLOAD_FILE_FIELD,
        name,
        type: mimeType,
        fields: { ...fields, [TOKEN_FIELD]: wsToken },
      },
      (loaded, total) => onProgress?.({ loaded, total }),
      abort,
    ),
  ).catch((error: unknown) => {
    // The name becomes part of a translated message, so its HTML characters are escaped first.
    const $a = { file: escapeHTML(name) };
    throw tooLargeError(error, Translate.instant('core.fileuploader.filetoolarge', { $a })) ?? error;
  });

  // An answer without a numeric itemid throws here, even though the request itself succeeded.
  return readAnswer<UploadedFile>('upload', text, { siteUrl, membersExpected: { itemid: 'number' } });
}

export async function downloadFile(
  files: FileStore,
  url: string,
  path: string,
  addExtension: boolean,
  onProgress?: CoreFileProgress,
  abort?: AbortSignal,
): Promise<CoreWSDownloadedFile> {
  const { type } = await explained(
    files.download(url, path, (loaded, total) => onProgress?.({ loaded, total }), abort),
  );
  if (!addExtension) return storedFile(files, path, CoreMimetypeUtils.getFileExtension(path));

  // The extension in the address is preferred to the type that the server sends, as that is "text/plain" for many files
  // with code. If the address is that of a script, its extension doesn't tell anything.
  const named = CoreMimetypeUtils.guessExtensionFromUrl(url);
  const isTelling = named !== 'php' && !!CoreMimetypeUtils.getMimeType(named);
  // The address's extension is still the last resort, so "php" remains if the type yields nothing.
  const extension = isTelling ? named : (CoreMimetypeUtils.getExtension(type, url) ?? named);
  if (!extension || path.endsWith(`.${extension}`)) return storedFile(files, path, extension);

  // An extension taken from the address is replaced, not doubled: with "php" and "pdf",
  // "a/get.php" loses 4 characters and becomes "a/get.pdf", while "a/get" just gains ".pdf".
  const target = `${named && path.endsWith(`.${named}`) ? path.slice(0, -named.length - 1) : path}.${extension}`;
  await explained(files.move(path, target));
  return storedFile(files, target, extension);
}

function storedFile(files: FileStore, path: string, extension = ''): CoreWSDownloadedFile {
  return { ...fileEntry(files, path, false), path, extension };
}

async function explained<T>(work: Promise<T>): Promise<T> {
  try {
    // The await keeps a rejection inside this try; returning the bare promise would skip the
    // catch.
    return await work;
  } catch (error) {
    throw explainFileError(error);
  }
}
