import { FileError, FileErrorCode } from './errors';

/** The folder of the app's files in the browser's private file system. The service worker serves nothing beside it. */
export const FILES_FOLDER = 'files';

/**
 * The names that a path consists of, "." and ".." worked out.
 *
 * @throws FileError When the path leads out of the folder it starts in.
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
