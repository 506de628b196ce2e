/*
 * Turns the stored text of a wiki page into HTML: first the links, then numbered headings with
 * edit links, then the addresses of files, and finally a table of contents in front if there are
 * enough headings. Finding and numbering headings use the same pattern, so that entry 2 leads to
 * toc-2; the two have to change together.
 */
import type { CallContext } from '../function';
import { filesArea, type SiteWikiPage, wikisOf } from './wikis';

/** Functions that convert the text of wiki pages into HTML. */

interface Heading {
  level: number;
  title: string;
  start: number;
  /** Position of the next heading with the same or a higher level, where this section ends. */
  end: number;
}

/** Pages with fewer headings have no table of contents. */
const HEADINGS_FOR_CONTENTS = 2;

export function headingsOf(content: string): Heading[] {
  const found = [...content.matchAll(/<h([3-5])>(.*?)<\/h\1>/g)].map(({ 1: level, 2: title, index }) => ({
    level: Number(level),
    title,
    start: index,
  }));
  // A deeper heading doesn't end a section: with the levels 3, 4, 3, the first and the second
  // section both end at the third heading. The last one runs to the end of the content.
  return found.map((heading, index) => ({
    ...heading,
    end: found.slice(index + 1).find(({ level }) => level <= heading.level)?.start ?? content.length,
  }));
}

/**
 * A plus sign in the text has become %2B before spaces turn into plus signs, so 'Q+A' and 'Q A'
 * stay different.
 */
const inAddress = (text: string): string => encodeURIComponent(text).replaceAll('%20', '+');

function showLinks(page: SiteWikiPage, { site }: CallContext): string {
  const { subwiki, content } = page;
  const { pages } = wikisOf(site);
  return content.replace(/\[\[(.+?)\]\]/g, (_, title: string) => {
    // The subwiki has to match too, as groups can have pages with the same title, such as 'Our
    // region'.
    const target = pages.find((candidate) => candidate.subwiki === subwiki && candidate.title === title);
    return target
      ? `<a href="${site.url}/mod/wiki/view.php?pageid=${target.id}">${title}</a>`
      : `<a class="wiki_newentry" href="${site.url}/mod/wiki/create.php?swid=${subwiki.id}&amp;title=${inAddress(title)}&amp;action=new">${title}</a>`;
  });
}

export function showPage(page: SiteWikiPage, context: CallContext): string {
  const headings = headingsOf(page.content);
  const editLink = (title: string): string =>
    `<a class="wiki_edit_section" href="edit.php?pageid=${page.id}&amp;section=${inAddress(title)}">[edit]</a>`;
  let number = 0;
  const text = showLinks(page, context)
    .replace(
      /<h([3-5])>(.*?)<\/h\1>/g,
      (_, level: string, title: string) => `<h${level} id="toc-${++number}">${title} ${editLink(title)}</h${level}>`,
    )
    .replaceAll('@@PLUGINFILE@@/', context.fileUrl(filesArea(page.subwiki)));
  if (headings.length < HEADINGS_FOR_CONTENTS) return text;
  const contents = headings
    .map(
      ({ level, title }, index) =>
        `<p class="wiki-toc-section wiki-toc-section-${level - 2}"><a href="#toc-${index + 1}">${title}</a></p>`,
    )
    .join('');
  return `<div class="wiki-toc"><p class="wiki-toc-title">Table of contents</p>${contents}</div>${text}`;
}
