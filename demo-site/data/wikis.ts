import type { DemoSite } from '../site';
import { type Pages, PAGES_OF_GROUPS, PAGES_OF_PEOPLE, PAGES_OF_ALL, PICTURE } from './wiki-texts';

/** The pages of one group or user, or those for all. It is created together with its first page. */
export interface SiteSubwiki {
  id: number;
  wikiid: number;
  groupid: number;
  userid: number;
}

export interface SiteWikiPage {
  id: number;
  subwiki: SiteSubwiki;
  title: string;
  /** HTML, in which "[[Title]]" is a link to that page. */
  content: string;
  /** Of the content; HTML by default. */
  format?: string;
  /** Grows with each change. */
  version: number;
  /** In seconds. */
  modified: number;
  tags?: string[];
}

interface SiteWikis {
  subwikis: SiteSubwiki[];
  pages: SiteWikiPage[];
  /** Pages that are being edited: by whom, and until when they are locked for others. Times are in milliseconds. */
  locks: Map<number, { userid: number; until: number }>;
}

const none = (): SiteWikis & { isFilled: boolean } => ({ subwikis: [], pages: [], locks: new Map(), isFilled: false });

/** All pages of a site's wikis. */
export function wikisOf(site: DemoSite): SiteWikis {
  const wikis = site.state(none);
  if (!wikis.isFilled) {
    wikis.isFilled = true;
    fill(site);
  }
  return wikis;
}

const nextId = (items: { id: number }[], first: number): number => (items.at(-1)?.id ?? first) + 1;

export function addSubwiki(site: DemoSite, wikiid: number, groupid = 0, userid = 0): SiteSubwiki {
  const { subwikis } = wikisOf(site);
  const subwiki = { id: nextId(subwikis, 20), wikiid, groupid, userid };
  subwikis.push(subwiki);
  return subwiki;
}

export function addPage(site: DemoSite, subwiki: SiteSubwiki, title: string, content: string): SiteWikiPage {
  const { pages } = wikisOf(site);
  const page = { id: nextId(pages, 500), subwiki, title, content, version: 1, modified: Math.floor(site.now() / 1000) };
  pages.push(page);
  return page;
}

/** Path of the files of a subwiki. */
export const filesArea = ({ id }: SiteSubwiki): string => `/${9000 + id}/mod_wiki/attachments/${id}/`;

function fill(site: DemoSite): void {
  const add = (pages: Pages, wikiid: number, groupid = 0, userid = 0): SiteSubwiki => {
    const subwiki = addSubwiki(site, wikiid, groupid, userid);
    Object.entries(pages).forEach(([title, content]) =>
      Object.assign(addPage(site, subwiki, title, content), { modified: Math.floor(site.now() / 1000) - 86_400 }),
    );
    return subwiki;
  };
  const town = add(PAGES_OF_ALL, 10335);
  const { pages, locks } = wikisOf(site);
  site.files.add(`${filesArea(town)}harbour.svg`, PICTURE);
  for (const page of pages) if (page.title === 'The harbour') page.tags = ['Stone'];
  // a page that always is locked, as if a user never finished editing it
  for (const page of pages)
    if (page.title === 'The lighthouse') locks.set(page.id, { userid: site.user('bilal').id, until: Infinity });

  Object.entries(PAGES_OF_PEOPLE).forEach(([username, texts]) => add(texts, 10336, 0, site.user(username).id));
  Object.entries(PAGES_OF_GROUPS).forEach(([groupId, texts]) => add(texts, 10337, Number(groupId)));
  add({ Diary: '<p>Monday. Rain. We measured the creek all the same.</p>' }, 10338, 91, site.user('bilal').id);
  add({ Logbook: '<p>A page for each day. Begin with [[The first night]].</p>' }, 10509);
  add({ 'Our own bridge': '<p>The creek is four metres wide. See [[What we need]].</p>' }, 1242, 5);
}
