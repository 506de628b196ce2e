/*
 * Turns the single list that the site sends for a book into a flat, numbered reading list and a
 * map of the files of each chapter. Both use the same chapter id, read from the link of an entry
 * in one case and from the folder of a file in the other, so an entry of the list leads to its
 * files in the map.
 */
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModBookChapter, AddonModBookContentsMap, AddonModBookTocItem } from '../types';

/** How the site sends a book: a table of contents, and the files of all chapters in one list. */
type Contents = (CoreCourseModuleContentFile & { tags?: CoreTagItem[] })[];

const INDEX = 'index.html';
const AREA = 'mod_book/chapter';

export const isFile = ({ type }: Pick<CoreCourseModuleContentFile, 'type'>): boolean => type === 'file';

/**
 * Only the first entry is looked at. Missing text or JSON that cannot be parsed gives an empty
 * table.
 */
export function getToc(contents?: CoreCourseModuleContentFile[]): AddonModBookTocItem[] {
  const text = contents?.[0]?.content;
  return text ? CoreTextUtils.parseJSON<AddonModBookTocItem[]>(text, []) : [];
}

/** The chapters in the order in which they are read. */
export function getTocList(contents?: CoreCourseModuleContentFile[]): AddonModBookChapter[] {
  let number = 1;
  return getToc(contents).flatMap((item) => {
    const chapter = createChapter(item, number);
    // Hidden chapters use up no number: visible, hidden, visible gives "1.", "x.", "2.".
    if (!chapter.hidden) number++;
    const subchapters = (item.subitems ?? []).map((subitem, index) =>
      createChapter(subitem, index + 1, chapter.indexNumber),
    );
    return [chapter, ...subchapters];
  });
}

/**
 * The prefix already ends in a dot, so "2." and 3 make "2.3.".
 */
function createChapter(
  { href, title, level, hidden }: AddonModBookTocItem,
  number: number,
  prefix = '',
): AddonModBookChapter {
  // Accepts numbers and strings: 1 and "1" hide a chapter, while 0, "0" and a missing value, which
  // parses to NaN, do not.
  const isHidden = !!parseInt(String(hidden), 10);
  return {
    id: parseInt(href.replace(`/${INDEX}`, ''), 10),
    title,
    level,
    indexNumber: `${prefix}${isHidden ? 'x' : number}.`,
    hidden: isHidden,
  };
}

export function getContentsMap(contents?: Contents): AddonModBookContentsMap {
  const map: AddonModBookContentsMap = {};
  for (const file of contents?.filter(isFile) ?? []) {
    const { filepath, filename, fileurl, tags } = file;
    // Takes the first folder whose name is all digits: "/12/media/" gives "12". A file directly
    // under "/" has none and is left out.
    const chapterId = /\/(\d+)\//.exec(filepath)?.[1];
    if (!chapterId) continue;

    const chapter = (map[chapterId] ??= { paths: {} });
    // An `index.html` in a subfolder is an ordinary file of the chapter and must not replace its
    // text.
    const isInSubfolder = filepath !== `/${chapterId}/`;
    if (filename === INDEX && !isInSubfolder) Object.assign(chapter, { indexUrl: fileurl, tags });
    else
      chapter.paths[
        CoreTextUtils.decodeURIComponent(isInSubfolder ? pathInChapter(file, chapterId) : nameInUrl(file))
      ] = fileurl;
  }
  return map;
}

/**
 * Folder "/12/media/" and name "clip.mp4" give "media/clip.mp4".
 */
const pathInChapter = ({ filepath, filename }: CoreCourseModuleContentFile, chapterId: string): string =>
  filepath.replace(`/${chapterId}/`, '') + filename;

/** The name of a file as its address spells it, since the texts of chapters spell it in the same way. */
function nameInUrl({ filepath, filename, fileurl }: CoreCourseModuleContentFile): string {
  // For folder "/12/", an address ending in "mod_book/chapter/12/caf%C3%A9.png" yields
  // "caf%C3%A9.png", which the caller decodes. If the address lacks that part, the plain file name
  // is used.
  const start = AREA + filepath;
  const position = fileurl.indexOf(start);
  return position < 0 ? filename : fileurl.slice(position + start.length);
}
