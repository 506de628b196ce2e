import { firstValueFrom } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import type { FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { Http, Translate } from '@/core/singletons';
import { escapeHTML } from '../text-utils/html';

/** What to tell when two files have the same name, or false. */
export function hasRepeatedFilenames(files: readonly CoreFileEntry[]): string | false {
  const names = new Set<string>();
  for (const file of files) {
    const name = isFileEntry(file) ? file.name : file.filename ?? '';
    if (names.has(name)) return Translate.instant('core.filenameexist', { $a: escapeHTML(name) });
    names.add(name);
  }
  return false;
}

/** Whether the file is one on the device, and not a site's record. */
export function isFileEntry(file: CoreFileEntry): file is FileEntry {
  return 'toURL' in file;
}

/** What the server says about a file, else what its name says. Rejects when neither tells. */
export async function getMimeTypeFromUrl(url: string): Promise<string> {
  const type = await askServer(url) ?? CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.guessExtensionFromUrl(url));
  if (!type) throw new CoreError(`The type of ${url} is unknown.`);
  return type;
}

async function askServer(url: string): Promise<string | undefined> {
  try {
    const { headers } = await firstValueFrom(Http.head(url, { observe: 'response', responseType: 'text', timeout: CoreConstants.WS_TIMEOUT }));
    return headers.get('Content-Type')?.split(';')[0].trim().toLowerCase() || undefined;
  } catch {
    return undefined; // the name may still tell
  }
}

/** Whether the server sends the request elsewhere. */
export async function checkRedirect(url: string): Promise<boolean> {
  try {
    return (await fetch(url, { redirect: 'manual' })).type === 'opaqueredirect';
  } catch {
    return false; // no answer is no redirect
  }
}
