import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import type { CallContext } from '../function';
import { contentArea, filePath, STRUCTURE } from './course-files';
import type { SiteModule } from './courses';
import type { DemoSite } from '../site';
import { TAGS } from './tags';

const COMMON = { timecreated: 0, userid: 4, author: 'Tomás Ribeiro', license: 'unknown' };
const NO_FILE = { filepath: '/', filesize: 0, timemodified: 0, sortorder: 0 };

/** The address of a link. "@@SITE@@" stands for the address of the site. */
export const linkOf = ({ link = '' }: SiteModule, { url }: DemoSite): string => link.replace('@@SITE@@', url);

/** The contents of an activity: files, an address, or a table of contents with its files. */
export function describeContents(
  module: SiteModule,
  { site, fileUrl }: CallContext,
): CoreCourseModuleContentFile[] | undefined {
  const { modname, name, files = {} } = module;
  if (modname === 'url')
    return module.link ? [{ ...COMMON, ...NO_FILE, type: 'url', filename: name, fileurl: linkOf(module, site) }] : [];
  // the files of a label belong to its text, so they are not contents
  if (modname === 'label') return undefined;

  const structure = files[STRUCTURE] ?? (modname === 'imscp' ? onePage(name) : undefined);
  const area = contentArea(module);
  const main = filePath(module, 'index.html');
  const paths = site.files.list(area).map(({ path }) => path);
  if (modname === 'page' && site.files.get(main)) paths.unshift(main);
  return [
    ...(typeof structure === 'string'
      ? [{ ...COMMON, ...NO_FILE, type: 'content', filename: STRUCTURE, fileurl: '', content: structure }]
      : []),
    ...paths.map((path, index) => ({
      ...COMMON,
      type: 'file',
      ...site.files.describe(path, fileUrl),
      sortorder: index === 0 ? 1 : 0,
      ...(modname === 'book' && describeChapterFile(module, path.slice(area.length))),
    })),
  ];
}

/** The table of contents of a package that only has one page. */
const onePage = (title: string): string => JSON.stringify([{ href: 'index.html', title, level: 0, subitems: [] }]);

/** Books have a folder for each chapter. The tags of a chapter belong to the page in it. */
function describeChapterFile(
  module: SiteModule,
  path: string,
): Pick<CoreCourseModuleContentFile, 'filepath'> & { tags?: object[] } {
  const filepath = `/${path.slice(0, path.lastIndexOf('/') + 1)}`;
  if (!path.endsWith('/index.html')) return { filepath };

  const names = Object.keys(TAGS).filter((name) => TAGS[name].includes(module.id));
  return {
    filepath,
    tags: names.map((rawname, index) => ({
      id: index + 1,
      name: rawname.toLowerCase(),
      rawname,
      isstandard: false,
      tagcollid: 1,
      taginstanceid: index + 1,
      taginstancecontextid: 1,
      itemid: 1,
      ordering: index,
      flag: 0,
    })),
  };
}
