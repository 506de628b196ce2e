import { FileError, FileErrorCode } from './errors';

/**
 * Folder of the app's files in the browser's private file system. The service worker only serves files of this folder.
 */
export const FILES_FOLDER = 'files';

/**
 * Name of the file in which a folder keeps all files of an archive, see `pack.ts`. No file of the app or of others can
 * have this name.
 */
export const PACK = '.packed-files';

/**
 * Splits a path into names and resolves "." and "..".
 *
 * @throws FileError If the path leads out of the folder in which it begins, or to a pack.
 */
export function pathParts(path: string): string[] {
  const parts: string[] = [];
  for (const part of path.split('/')) {
    if (part === '' || part === '.') continue;
    if (part === PACK) throw new FileError(FileErrorCode.SECURITY, `The name "${PACK}" is reserved.`);
    if (part !== '..') parts.push(part);
    else if (!parts.pop()) throw new FileError(FileErrorCode.SECURITY, `The path "${path}" leads out of its folder.`);
  }
  return parts;
}
