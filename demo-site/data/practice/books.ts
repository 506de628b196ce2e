/*
 * Builds the files of two sample books as maps from path to content. book() turns a tree of
 * chapters into a JSON table of contents under the key "structure" and one HTML page per chapter,
 * then adds the pictures. The chapter id ties these together: it names the folder in the links,
 * the pages and the picture paths.
 */
import { ARCH, BEAM, CABLES, TRUSS } from '../courses/drawings';

interface Chapter {
  id: number;
  title: string;
  text: string;
  isHidden?: boolean;
  subchapters?: Chapter[];
}

/** The files of a book: a folder for each chapter, and a table of contents. */
function book(chapters: Chapter[], pictures: Record<string, string> = {}): Record<string, string> {
  const list = (items: Chapter[], level: number): object[] =>
    items.map(({ id, title, isHidden, subchapters = [] }) => ({
      title,
      href: `${id}/index.html`,
      level,
      hidden: isHidden ? '1' : '0',
      subitems: list(subchapters, level + 1),
    }));
  // Takes in chapters and their direct subchapters only, whereas list() follows any depth. Keep to
  // two levels, or a deeper chapter would be in the table of contents without having a page.
  const all = chapters.flatMap((chapter) => [chapter, ...(chapter.subchapters ?? [])]);
  return {
    structure: JSON.stringify(list(chapters, 0)),
    ...Object.fromEntries(all.map(({ id, title, text }) => [`${id}/index.html`, `<h2>${title}</h2>${text}`])),
    ...pictures,
  };
}

/**
 * Sources in a chapter are relative to its folder, so "beam.svg" in chapter 14 needs the key
 * "14/beam.svg". The first picture is percent-encoded and has a query, yet its key is the plain
 * "11/café.svg": whoever looks up a file has to decode the path and drop the query.
 */
export const BOOK = book(
  [
    {
      id: 11,
      title: 'Stone',
      text: '<p>It bears being pressed.</p><p><img src="caf%C3%A9.svg?time=1" alt="An arch behind a café"></p>',
      subchapters: [
        {
          id: 12,
          title: 'Arches',
          text: '<p>Stones that hold each other up.</p><p><a href="notes/list.txt">The longest ones</a></p>',
        },
        { id: 13, title: 'Domes', text: '<p>An arch that turns around itself.</p>' },
      ],
    },
    {
      id: 14,
      title: 'Wood',
      text: `<p><img src="beam.svg" alt="A beam"></p>${'<p>It bends before it breaks, and says so.</p>'.repeat(20)}`,
    },
    {
      id: 15,
      title: 'Steel',
      text: '<p><img src="pictures/truss.svg" alt="A truss"></p><p>Strong both ways.</p>',
      subchapters: [
        {
          id: 16,
          title: 'Cables',
          text: '<p><img src="cables.svg" alt="Cables"></p><p>Steel that only ever pulls.</p>',
        },
      ],
    },
  ],
  {
    '11/café.svg': ARCH,
    '12/notes/list.txt': 'None has been measured by us.',
    '14/beam.svg': BEAM,
    '15/pictures/truss.svg': TRUSS,
    '16/cables.svg': CABLES,
  },
);

export const HANDBOOK = book([
  { id: 21, title: 'Before you begin', text: '<p>Wash your hands.</p>' },
  {
    id: 22,
    title: 'While you are at it',
    text: '<p>Look twice.</p>',
    subchapters: [{ id: 23, title: 'When it hurts', text: '<p>Stop.</p>' }],
  },
]);
