import { FileError, FileErrorCode } from './errors';

/**
 * Folder of the app's files in the browser's private file system. The service worker only serves files of this folder.
 */
export const FILES_FOLDER = 'files';

/**
 * Splits a path into names and resolves "." and "..".
 *
 * @throws FileError If the path leads out of the folder in which it begins.
 */
export function pathParts(path: string): string[] {
  const parts: string[] = [];
  for (const part of path.split('/')) {
    if (part === '' || part === '.') continue;
    if (part !== '..') parts.push(part);
    else if (!parts.pop()) throw new FileError(FileErrorCode.SECURITY, `The path "${path}" leads out of its folder.`);
  }
  return parts;
}
