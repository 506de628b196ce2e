import { CoreError } from '@/core/classes/errors/error';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { AddonModImscpFlatItem, AddonModImscpTocEntry } from '../types';

/** The app gets the table of contents from the site, and has no use for the package's own. */
export const isManifest = (filename: string): boolean => filename === 'imsmanifest.xml';

export const isFileDownloadable = ({
  type,
  filename,
}: Pick<CoreCourseModuleContentFile, 'type' | 'filename'>): boolean => type === 'file' && !isManifest(filename);

export function getToc(contents: CoreCourseModuleContentFile[] = []): AddonModImscpTocEntry[] {
  if (!contents.length) return [];
  const toc = CoreTextUtils.parseJSON<AddonModImscpTocEntry[] | undefined>(contents[0].content ?? '');
  if (!Array.isArray(toc)) throw new CoreError(Translate.instant('core.course.errorgetmodule'));
  return toc;
}

/** The pages in the order in which they are read, however deep they stand in the table of contents. */
export function createItemList(contents?: CoreCourseModuleContentFile[]): AddonModImscpFlatItem[] {
  return getToc(contents).flatMap(toItems);
}

function toItems({ href, title, level, subitems = [] }: AddonModImscpTocEntry): AddonModImscpFlatItem[] {
  return [{ href, title, level }, ...subitems.flatMap(toItems)];
}

/** The address of a page on the site. */
export function getFileUrlFromContents(contents: CoreCourseModuleContentFile[], itemHref: string): string | undefined {
  const withoutSlash = (path: string): string => path.replace(/^\//, '');
  return contents.find(
    ({ type, filepath, filename }) =>
      type === 'file' && withoutSlash(CorePath.concatenatePaths(filepath, filename)) === withoutSlash(itemHref),
  )?.fileurl;
}
