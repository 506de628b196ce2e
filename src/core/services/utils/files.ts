import { firstValueFrom } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import type { FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { Http, Translate } from '@/core/singletons';
import { escapeHTML } from '../text-utils/html';

/** An error message if two files have the same name, otherwise false. */
export function hasRepeatedFilenames(files: readonly CoreFileEntry[]): string | false {
  const names = new Set<string>();
  for (const file of files) {
    const name = isFileEntry(file) ? file.name : (file.filename ?? '');
    if (names.has(name)) return Translate.instant('core.filenameexist', { $a: escapeHTML(name) });
    names.add(name);
  }
  return false;
}

/** Whether this is a file on the device, and not one of the site. */
export function isFileEntry(file: CoreFileEntry): file is FileEntry {
  return 'toURL' in file;
}

/** The type of a file. The server is asked first, and then the name is used. Rejects if neither tells it. */
export async function getMimeTypeFromUrl(url: string): Promise<string> {
  const type = (await askServer(url)) ?? CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.guessExtensionFromUrl(url));
  if (!type) throw new CoreError(`The type of ${url} is unknown.`);
  return type;
}

async function askServer(url: string): Promise<string | undefined> {
  try {
    const { headers } = await firstValueFrom(
      Http.head(url, { observe: 'response', responseType: 'text', timeout: CoreConstants.WS_TIMEOUT }),
    );
    return headers.get('Content-Type')?.split(';')[0].trim().toLowerCase() || undefined;
  } catch {
    // the name of the file may tell the type
    return undefined;
  }
}

/** Whether the server redirects the address. */
export async function checkRedirect(url: string): Promise<boolean> {
  try {
    return (await fetch(url, { redirect: 'manual' })).type === 'opaqueredirect';
  } catch {
    // if there is no answer, this counts as no redirect
    return false;
  }
}
