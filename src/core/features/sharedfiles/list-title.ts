import { CoreFile } from '@/core/services/file';
import { Translate } from '@/core/singletons';

/** The title of a list of shared files, which is the name of its folder. */
export function getListTitle(path: string): string {
  return CoreFile.getFileAndDirectoryFromPath(path).name || Translate.instant('core.sharedfiles.sharedfiles');
}
