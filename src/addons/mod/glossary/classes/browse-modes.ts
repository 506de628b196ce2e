import { AddonModGlossary } from '../services/glossary';
import type { AddonModGlossaryEntries, AddonModGlossaryListOptions } from '../types';

/** An order in which the entries of a glossary can be listed. */
export interface AddonModGlossaryList {
  key: string;
  /** What the site calls the order, or the group that it belongs to. */
  viewMode: string;
  /** Key of its name. */
  langkey: string;
  read(glossaryId: number, options: AddonModGlossaryListOptions): Promise<AddonModGlossaryEntries>;
  invalidate(glossaryId: number): Promise<void>;
}

const byDate = (key: string, langkey: string, order: 'CREATION' | 'UPDATE'): AddonModGlossaryList => ({
  key,
  langkey,
  viewMode: 'date',
  read: (id, options) => AddonModGlossary.getEntriesByDate(id, order, options),
  invalidate: (id) => AddonModGlossary.invalidateEntriesByDate(id, order),
});

const LISTS: [AddonModGlossaryList, ...AddonModGlossaryList[]] = [
  {
    key: 'letter_all',
    viewMode: 'letter',
    langkey: 'addon.mod_glossary.byalphabet',
    read: (id, options) => AddonModGlossary.getEntriesByLetter(id, options),
    invalidate: (id) => AddonModGlossary.invalidateEntriesByLetter(id),
  },
  {
    key: 'cat_all',
    viewMode: 'cat',
    langkey: 'addon.mod_glossary.bycategory',
    read: (id, options) => AddonModGlossary.getEntriesByCategory(id, options),
    invalidate: (id) => AddonModGlossary.invalidateEntriesByCategory(id),
  },
  byDate('newest_first', 'addon.mod_glossary.bynewestfirst', 'CREATION'),
  byDate('recently_updated', 'addon.mod_glossary.byrecentlyupdated', 'UPDATE'),
  {
    key: 'author_all',
    viewMode: 'author',
    langkey: 'addon.mod_glossary.byauthor',
    read: (id, options) => AddonModGlossary.getEntriesByAuthor(id, options),
    invalidate: (id) => AddonModGlossary.invalidateEntriesByAuthor(id),
  },
];

/** The list with this key; the alphabetical one if there is none. */
export const findList = (key: string): AddonModGlossaryList => LISTS.find((list) => list.key === key) ?? LISTS[0];

/** The lists that a glossary offers, in its own order. */
export const getOfferedLists = (browseModes: string[]): AddonModGlossaryList[] =>
  browseModes.flatMap((name) => LISTS.filter(({ viewMode }) => viewMode === name));
