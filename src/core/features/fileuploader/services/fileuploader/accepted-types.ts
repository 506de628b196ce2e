import { CoreError } from '@/core/classes/errors/error';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { Translate } from '@/core/singletons';
import type { CoreFileUploaderTypeList } from '../../types';

/** What many devices call any file that they don't know, be it a PDF. */
const NO_TYPE = 'application/octet-stream';

/**
 * What to tell when a file is not of an accepted type, or nothing. A file of unknown type passes: the site has the last word.
 *
 * @param mimetypes The accepted types; all when absent.
 * @param mimetype Type of the file. Default: what its name says.
 */
export function isInvalidMimetype(mimetypes?: string[], path?: string, mimetype?: string): string | undefined {
  if (!mimetypes) return;
  if (!mimetype && !path) throw new CoreError('No mimetype or path supplied.');

  // devices have names of their own for some types, and none at all for others; then the name of the file tells
  const extensionOfName = CoreMimetypeUtils.getFileExtension(path ?? '');
  const given = extensionOfName && mimetype === NO_TYPE ? undefined : mimetype;
  const extension = (given && CoreMimetypeUtils.getExtension(given)) || extensionOfName;
  const type = given && mimetypes.includes(given) ? given : CoreMimetypeUtils.getMimeType(extension);
  if (!type || mimetypes.includes(type)) return;

  return Translate.instant('core.fileuploader.invalidfiletype', { $a: extension || Translate.instant('core.unknown') });
}

/**
 * Reads an activity's setting of accepted types: mime types, extensions and names of groups of types.
 * Answers nothing when all are accepted.
 */
export function prepareFiletypeList(filetypeList: string): CoreFileUploaderTypeList | undefined {
  const entries = filetypeList.split(/[;,\s]+/).filter((entry) => entry);
  if (!entries.length || filetypeList.trim() === '*') return;

  const list: CoreFileUploaderTypeList = { info: [], mimetypes: [] };
  const accept = (name: string | undefined, extensions: string[], mimetypes: (string | undefined)[]): void => {
    list.info.push({ name, extlist: extensions.map(addDot).join(' ') });
    list.mimetypes = [...new Set([...list.mimetypes, ...mimetypes.filter((type) => type !== undefined)])];
  };

  for (const entry of entries) {
    const group = CoreMimetypeUtils.getGroupMimeInfo(entry, 'extensions');
    if (entry.includes('/')) {
      accept(CoreMimetypeUtils.getMimetypeDescription(entry), CoreMimetypeUtils.getExtensions(entry), [entry]);
    } else if (group?.length && !entry.startsWith('.')) {
      accept(CoreMimetypeUtils.getTranslatedGroupName(entry), group, CoreMimetypeUtils.getGroupMimeInfo(entry, 'mimetypes') ?? []);
    } else {
      const type = CoreMimetypeUtils.getMimeType(entry);
      accept(type && CoreMimetypeUtils.getMimetypeDescription(type), [entry], [type]);
    }
  }
  return list;
}

export function addDot(extension: string): string {
  return extension.startsWith('.') ? extension : `.${extension}`;
}
