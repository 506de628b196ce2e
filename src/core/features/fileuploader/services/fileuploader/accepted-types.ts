import { CoreError } from '@/core/classes/errors/error';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { Translate } from '@/core/singletons';
import type { CoreFileUploaderTypeList } from '../../types';

/** Many devices report this type for all files that they don't know, even for a PDF. */
const NO_TYPE = 'application/octet-stream';

/**
 * Answers a message if a file doesn't have an accepted type, and nothing if it has. A file of unknown type is allowed,
 * as the site checks it again.
 *
 * @param mimetypes The accepted types; all when absent.
 * @param mimetype The type of the file. By default, it is found out from the name.
 */
export function isInvalidMimetype(mimetypes?: string[], path?: string, mimetype?: string): string | undefined {
  if (!mimetypes) return;
  if (!mimetype && !path) throw new CoreError('No mimetype or path supplied.');

  // Devices have their own names for some types, and none for others. Then the file name tells the type.
  const extensionOfName = CoreMimetypeUtils.getFileExtension(path ?? '');
  const given = extensionOfName && mimetype === NO_TYPE ? undefined : mimetype;
  const extension = (given && CoreMimetypeUtils.getExtension(given)) || extensionOfName;
  const type = given && mimetypes.includes(given) ? given : CoreMimetypeUtils.getMimeType(extension);
  if (!type || mimetypes.includes(type)) return;

  return Translate.instant('core.fileuploader.invalidfiletype', { $a: extension || Translate.instant('core.unknown') });
}

/**
 * Reads the setting of an activity for the accepted types. It may have MIME types, file extensions and names of groups.
 * Answers nothing when all types are accepted.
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
      accept(
        CoreMimetypeUtils.getTranslatedGroupName(entry),
        group,
        CoreMimetypeUtils.getGroupMimeInfo(entry, 'mimetypes') ?? [],
      );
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
