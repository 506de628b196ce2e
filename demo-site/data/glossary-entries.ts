/*
 * Keeps the glossary entries and categories of a demo site in memory and fills four glossaries
 * with samples. The data is part of the site's state, which glossariesOf, addEntry and
 * addCategories reach through site.state(none), so they depend on getting the same object each
 * time. The first call of glossariesOf for a site does the filling, and later calls return the
 * lists as they are by then. Ids are handed out in the order of the calls, and pictures, comments
 * and a rating are tied to entries by these ids.
 */
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { addComment } from '../functions/comments';
import { rateItem } from '../functions/rating';
import type { DemoSite } from '../site';
import { bilingual } from '../text-filter';
import { ARCH } from './courses/drawings';
import { CLASS } from './users';

/** An entry of a glossary. Times are in seconds. */
export interface SiteGlossaryEntry {
  id: number;
  /** Id of the glossary. */
  glossary: number;
  userid: number;
  concept: string;
  /** HTML. "AREA_FILES_PLACEHOLDER/name" stands for the address of one of its pictures. */
  definition: string;
  created: number;
  modified: number;
  approved: boolean;
  usedynalink: boolean;
  casesensitive: boolean;
  fullmatch: boolean;
  aliases: string;
  /** Ids of the categories. */
  categories: number[];
  tags: string[];
}

export interface SiteGlossaryCategory {
  id: number;
  /** Id of the glossary. */
  glossary: number;
  name: string;
}

export interface SiteGlossaries {
  entries: SiteGlossaryEntry[];
  /** Id of the newest entry, which may be deleted by now. */
  lastId: number;
  categories: SiteGlossaryCategory[];
}

/**
 * Fields that are left out get the defaults of addEntry. The id, the user id and both times can't
 * be given, because addEntry works them out from lastId, username and daysAgo.
 */
export interface NewGlossaryEntry extends Partial<Omit<SiteGlossaryEntry, 'id' | 'userid' | 'created' | 'modified'>> {
  glossary: number;
  concept: string;
  definition: string;
  username: string;
  daysAgo?: number;
}

/** Instance ids of the glossaries. They are calculated from the course module ids. */
const BRIDGES = 1225;
const LARGE = 10_320;
const RATED = 10_321;
const CHECKED = 10_322;
/**
 * Must not exceed 20 × 10 × 25, the number of combinations of FIRST, MIDDLE and LAST. From index
 * 5000 on, LAST[25] would put "undefined" into the words.
 */
const LARGE_SIZE = 5000;

const none = (): SiteGlossaries => ({ entries: [], lastId: 0, categories: [] });
/**
 * Kept apart from the lists, since an empty list could also mean that all entries have been
 * deleted, and those must not come back.
 */
const filled = (): { isDone: boolean } => ({ isDone: false });

/** All entries and categories of a site's glossaries. */
export function glossariesOf(site: DemoSite): SiteGlossaries {
  const glossaries = site.state(none);
  const start = site.state(filled);
  if (!start.isDone) {
    // Set before the filling, so that a nested call of glossariesOf would not start it a second
    // time.
    start.isDone = true;
    // The order decides the ids. If nothing was added before, the bridges get 1 to 9, the rated
    // entries 10 to 12, the checked ones 13 and 14, and the large glossary 15 to 5014.
    addBridges(site);
    addRated(site);
    addEntry(site, {
      glossary: CHECKED,
      concept: 'Abutment',
      definition: '<p>Where a bridge meets the ground.</p>',
      username: 'teacher',
      daysAgo: 9,
    });
    addEntry(site, {
      glossary: CHECKED,
      concept: 'Truss',
      definition: '<p>Triangles that share a load.</p>',
      username: 'aino',
      daysAgo: 1,
      approved: false,
    });
    addLarge(site);
  }
  return glossaries;
}

/** Path of the files of an entry: its attachments, or the pictures in its text. */
export const entryArea = ({ id }: { id: number }, area: 'attachment' | 'entry'): string =>
  `/7001/mod_glossary/${area}/${id}/`;

/**
 * Reads the state directly, because the filling in glossariesOf calls this function. An entry that
 * is added before the first call of glossariesOf therefore stands in front of the samples and
 * takes the first id.
 */
export function addEntry(site: DemoSite, { username, daysAgo = 0, ...entry }: NewGlossaryEntry): SiteGlossaryEntry {
  const glossaries = site.state(none);
  // Fractions of a day are fine: 0.05 days are 4320 seconds. Rounding down keeps the time a whole
  // number.
  const time = Math.floor(Date.now() / 1000 - daysAgo * 86_400);
  const added: SiteGlossaryEntry = {
    id: ++glossaries.lastId,
    userid: site.user(username).id,
    created: time,
    modified: time,
    approved: true,
    usedynalink: false,
    casesensitive: false,
    fullmatch: false,
    aliases: '',
    categories: [],
    tags: [],
    ...entry,
  };
  // The list is in order of ids, not of times, since daysAgo can be anything.
  glossaries.entries.push(added);
  return added;
}

function addCategories(site: DemoSite, glossary: number, ...names: string[]): number[] {
  const { categories } = site.state(none);
  return names.map((name) => {
    // One more than the id of the last category in the list, whatever its glossary, so ids are
    // shared by all glossaries. On a fresh site "Parts" gets 1, "Kinds" 2 and the shelves 3 to 25.
    const id = (categories.at(-1)?.id ?? 0) + 1;
    categories.push({ id, glossary, name });
    return id;
  });
}

function addBridges(site: DemoSite): void {
  const [parts, kinds] = addCategories(site, BRIDGES, 'Parts', 'Kinds');
  const add = (
    concept: string,
    definition: string,
    username: string,
    daysAgo: number,
    more: Partial<NewGlossaryEntry> = {},
  ) => addEntry(site, { glossary: BRIDGES, concept, definition: `<p>${definition}</p>`, username, daysAgo, ...more });
  add('Abutment', 'The end of a bridge, which holds it against the bank.', 'teacher', 20, { categories: [parts] });
  // The text closes the paragraph that add opens and leaves its own last one open for add to
  // close. That gives the picture a paragraph of its own.
  const arch = add(
    'Arch',
    `A curve of stones that press against each other.</p><p><img src="${AREA_FILES_PLACEHOLDER}/arch.svg" alt="An arch"></p><p>It has stood for two thousand years.`,
    'student',
    12,
    {
      categories: [kinds, parts],
      usedynalink: true,
      fullmatch: true,
      tags: ['Stone'],
    },
  );
  // The file name has to match the one after the placeholder in the definition. The path contains
  // the id, so the entry must exist first.
  site.files.add(`${entryArea(arch, 'entry')}arch.svg`, ARCH);
  const beam = add('Beam', 'A tree across a creek. Everything else came later.', 'student', 8, { categories: [kinds] });
  site.files.add(`${entryArea(beam, 'attachment')}measured.txt`, 'Length 4.2 m, width 0.3 m, wet feet: 2');
  add('Cable', 'A thousand wires that carry a road.', 'mei', 7, { categories: [parts] });
  add('Caisson', 'A box in which people work below the water.', 'samuel', 6);
  add('Deck', 'What one walks and drives on.', 'lena', 5, { categories: [parts] });
  add('Keystone', 'The last stone of an arch. Without it, nothing holds.', 'teacher', 4, {
    categories: [parts],
    tags: ['Stone'],
  });
  add('Span', 'How far it is from one support to the next.', 'mei', 2);
  add('Truss', 'Triangles of wood or steel that share a load.', 'student', 1, { categories: [kinds] });
}

function addRated(site: DemoSite): void {
  const add = (concept: string, definition: string, username: string, daysAgo: number) =>
    addEntry(site, { glossary: RATED, concept, definition: `<p>${definition}</p>`, username, daysAgo });
  // Kept for its id, which links the two comments and the rating below to this entry.
  const sway = add('Sway', 'What a bridge does when everybody walks in step.', 'aino', 5);
  add('Toll', bilingual('What one pays to get across.', 'Was man für die Überfahrt zahlt.'), 'bilal', 3);
  add('Viaduct', 'A bridge over land, as if there were a river.', 'chiara', 1);
  const item = {
    contextlevel: 'module',
    instanceid: 9321,
    component: 'mod_glossary',
    itemid: sway.id,
    area: 'glossary_entry',
  };
  addComment(item, 'That is why soldiers break step.', 'bilal', { site }, 4);
  addComment(item, 'Ours does it in the wind.', 'chiara', { site }, 2);
  rateItem(
    { cmid: 9321, component: 'mod_glossary', ratingarea: 'entry', assessed: 1, scale: 10 },
    sway.id,
    'teacher',
    8,
    { site },
  );
}

const FIRST = [
  'Ab',
  'Bel',
  'Cor',
  'Dam',
  'El',
  'Fan',
  'Gor',
  'Hal',
  'Im',
  'Jun',
  'Kel',
  'Lor',
  'Mar',
  'Nev',
  'Or',
  'Pas',
  'Quor',
  'Riv',
  'Sel',
  'Tor',
];
const MIDDLE = ['a', 'e', 'i', 'o', 'u', 'ara', 'eno', 'ilu', 'ova', 'uri'];
const LAST = [
  'b',
  'd',
  'f',
  'g',
  'k',
  'l',
  'm',
  'n',
  'p',
  'r',
  's',
  't',
  'v',
  'x',
  'z',
  'ck',
  'nd',
  'ng',
  'rt',
  'st',
  'th',
  'll',
  'mp',
  'nk',
  'sk',
];

function addLarge(site: DemoSite): void {
  const categories = addCategories(
    site,
    LARGE,
    ...Array.from({ length: 23 }, (_, index) => `Shelf ${String(index + 1).padStart(2, '0')}`),
  );
  for (let index = 0; index < LARGE_SIZE; index++) {
    // Works like a number with mixed digits: the first part changes with each index, the middle
    // every 20 and the last every 200. Index 4321 gives FIRST[1], MIDDLE[216 % 10 = 6] and
    // LAST[21], which is "Belenoll". The divisors are the lengths of the lists, so they have to
    // change together.
    const concept = FIRST[index % 20] + MIDDLE[Math.floor(index / 20) % 10] + LAST[Math.floor(index / 200)];
    addEntry(site, {
      glossary: LARGE,
      concept,
      definition: `<p>Word number ${index + 1}. Nobody knows what it means.</p>`,
      username: CLASS[index % CLASS.length],
      categories: [categories[index % categories.length]],
      daysAgo: 300 - index / 20,
    });
  }
}
