/*
 * Answers the calls about a site's glossaries: paged lists of entries, single entries, categories,
 * and adding, changing and deleting entries. Calls that list or add entries go through enter
 * first; calls that name an entry go through findEntry, which learns the glossary from the entry,
 * enters it and applies the visibility rule. The list calls differ in the ordering function they
 * hand to answerPage, which filters, orders, cuts out the page and describes what is left. Reads
 * and writes meet in the state behind glossariesOf, which is fetched again on each call.
 */
import type { AddonModGlossaryEntry } from '@/addons/mod/glossary/types';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { setCompletion, trackedModules } from '../data/completion';
import type { SiteCourse, SiteModule } from '../data/courses';
import { addEntry, entryArea, glossariesOf, type SiteGlossaryEntry } from '../data/glossary-entries';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunction, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { clean } from './comments';
import { ratingInfoOf } from './rating';
import { describeTag } from './tag';
import { pictureUrl } from './user';

/**
 * The result of entering a glossary. Here isTeacher is about the calling user, not about the
 * author of an entry.
 */
interface Entered {
  course: SiteCourse;
  module: SiteModule;
  settings: typeof SETTINGS;
  isTeacher: boolean;
}

/**
 * Defaults for a glossary whose module record doesn't say otherwise. While assessed is 0, answers
 * carry no rating info, and while allowduplicatedentries is 1, the search for taken concepts is
 * skipped.
 */
const SETTINGS = {
  displayformat: 'dictionary',
  browsemodes: ['letter', 'cat', 'date', 'author'],
  allowcomments: 0,
  assessed: 0,
  scale: 0,
  usedynalink: 1,
  allowduplicatedentries: 1,
  defaultapproval: 1,
};
const DONE = { status: true, warnings: [] };

/**
 * The module's record is spread last and so wins over the defaults: a record with
 * allowduplicatedentries 0 changes that one setting and leaves the others as they are in SETTINGS.
 */
function enter(glossaryId: number, context: CallContext): Entered {
  const { course, module } = enterActivity('glossary', glossaryId, context);
  return { course, module, settings: { ...SETTINGS, ...module.record }, isTeacher: teaches(context.user, course) };
}

/** Entries that a teacher has not approved yet are only visible to their authors. */
const canSee = ({ approved, userid }: SiteGlossaryEntry, { isTeacher }: Entered, { user }: CallContext): boolean =>
  approved || isTeacher || userid === user.id;

/**
 * Gives the stored entry itself, not a copy, so that write can change it in place. Only teachers
 * of the course and the entry's author get canChange.
 */
function findEntry(id: number, context: CallContext): Entered & { entry: SiteGlossaryEntry; canChange: boolean } {
  const entry = glossariesOf(context.site).entries.find((candidate) => candidate.id === id);
  if (!entry) throw new SiteRefusal('invalidentry', 'Invalid entry');
  const entered = enter(entry.glossary, context);
  // The refusal is the same as for an unknown id, so a caller can't find out that an unapproved
  // entry exists.
  if (!canSee(entry, entered, context)) throw new SiteRefusal('invalidentry', 'Invalid entry');
  return { ...entered, entry, canChange: entered.isTeacher || entry.userid === context.user.id };
}

/**
 * The concept is plain text and gets escaped here, while the definition is already HTML and keeps
 * its markup. Placeholders in the definition become URLs of the entry's own file area; the slash
 * after the placeholder is replaced with it.
 */
function describe(entry: SiteGlossaryEntry, context: CallContext): AddonModGlossaryEntry {
  const { site, fileUrl } = context;
  const author = site.user(entry.userid);
  const filesIn = (area: 'attachment' | 'entry') =>
    site.files.list(entryArea(entry, area)).map(({ path }) => site.files.describe(path, fileUrl));
  const attachments = filesIn('attachment');
  return {
    id: entry.id,
    glossaryid: entry.glossary,
    userid: author.id,
    userfullname: fullName(author),
    userpictureurl: pictureUrl(author, context),
    concept: toHtml(entry.concept),
    definition: entry.definition.replaceAll(`${AREA_FILES_PLACEHOLDER}/`, fileUrl(entryArea(entry, 'entry'))),
    definitioninlinefiles: filesIn('entry'),
    attachment: attachments.length > 0,
    attachments,
    timecreated: entry.created,
    timemodified: entry.modified,
    approved: entry.approved,
    usedynalink: entry.usedynalink,
    casesensitive: entry.casesensitive,
    fullmatch: entry.fullmatch,
    tags: entry.tags.map((name, index) => {
      const { tagid } = describeTag(name, context);
      // The instance id is built from the entry and the tag's position: the third tag of entry 12
      // gets 12 * 10 + 2 = 122. Ids stay distinct for up to ten tags per entry.
      return {
        id: tagid,
        name: name.toLowerCase(),
        rawname: name,
        isstandard: false,
        tagcollid: 1,
        taginstanceid: entry.id * 10 + index,
        flag: 0,
      };
    }),
  };
}

/**
 * Returns an empty object for an unassessed glossary, so that spreading it into an answer leaves
 * the ratinginfo key out altogether. Callers pass just the entries they answer with, not the whole
 * glossary.
 */
const describeRatings = (
  entries: SiteGlossaryEntry[],
  { module, settings: { assessed, scale } }: Entered,
  context: CallContext,
) =>
  assessed
    ? {
        ratinginfo: ratingInfoOf(
          { cmid: module.id, component: 'mod_glossary', ratingarea: 'entry', assessed, scale },
          entries,
          context,
        ),
      }
    : {};

const page = { id: int, from: optional(int, 0), limit: optional(int, 20) };

/** Answers one page of the entries that the user can see. */
function answerPage(
  { id, from, limit }: { id: number; from: number; limit: number },
  context: CallContext,
  order: (entries: SiteGlossaryEntry[]) => SiteGlossaryEntry[],
) {
  const entered = enter(id, context);
  // The filter makes a new array, so the ordering functions may sort in place without disturbing
  // the stored entries. They may also drop or repeat entries, which is why the count is taken
  // after them.
  const all = order(
    glossariesOf(context.site).entries.filter((entry) => entry.glossary === id && canSee(entry, entered, context)),
  );
  // With 45 entries, from 40 and limit 20 give the last five. A start past the end gives an empty
  // page, but the count is still 45.
  const entries = all.slice(from, from + limit);
  return {
    count: all.length,
    entries: entries.map((entry) => describe(entry, context)),
    ...describeRatings(entries, entered, context),
    warnings: [],
  };
}

const compare = new Intl.Collator('en').compare;
/**
 * Entries with equal concepts are ordered by id, so they can't swap places between two pages of
 * the same list.
 */
const byConcept = (a: SiteGlossaryEntry, b: SiteGlossaryEntry): number => compare(a.concept, b.concept) || a.id - b.id;

const list = {
  mod_glossary_get_entries_by_letter: siteFunction({ ...page, letter: oneOf('ALL') }, (params, context) =>
    answerPage(params, context, (entries) => entries.sort(byConcept)),
  ),

  /** An entry is listed in all of its categories. */
  mod_glossary_get_entries_by_category: siteFunction(
    { ...page, categoryid: int },
    ({ categoryid, ...params }, context) => {
      // A categoryid of 0 selects all categories of the glossary, any other value just the one
      // with that id. A category of another glossary matches nothing, which gives an empty list.
      const categories = glossariesOf(context.site).categories.filter(
        ({ id, glossary }) => glossary === params.id && [0, id].includes(categoryid),
      );
      // Categories are ordered by name and entries by concept within each. An entry in two
      // selected categories appears twice and counts twice; one without a category doesn't appear.
      return answerPage(params, context, (entries) =>
        categories
          .sort((a, b) => compare(a.name, b.name))
          .flatMap(({ id }) => entries.filter((entry) => entry.categories.includes(id)).sort(byConcept)),
      );
    },
  ),

  mod_glossary_get_entries_by_date: siteFunction(
    { ...page, order: oneOf('CREATION', 'UPDATE'), sort: oneOf('DESC') },
    ({ order, ...params }, context) => {
      const time = order === 'CREATION' ? 'created' : 'modified';
      // Newest first. Times are whole seconds, so entries written within the same second are told
      // apart by the higher id.
      return answerPage(params, context, (entries) => entries.sort((a, b) => b[time] - a[time] || b.id - a.id));
    },
  ),

  mod_glossary_get_entries_by_author: siteFunction(
    { ...page, letter: oneOf('ALL'), field: oneOf('LASTNAME'), sort: oneOf('ASC') },
    (params, context) => {
      // The last name comes first in the key, so the first name matters only between people who
      // share a last name.
      const names = new Map(context.site.users.map(({ id, firstname, lastname }) => [id, `${lastname} ${firstname}`]));
      const nameOf = ({ userid }: SiteGlossaryEntry): string => names.get(userid) ?? '';
      return answerPage(params, context, (entries) =>
        entries.sort((a, b) => compare(nameOf(a), nameOf(b)) || byConcept(a, b)),
      );
    },
  ),

  mod_glossary_get_entries_by_search: siteFunction(
    { ...page, query: text, fullsearch: flag, order: oneOf('CONCEPT'), sort: oneOf('ASC') },
    ({ query, fullsearch, ...params }, context) => {
      const wanted = query.toLowerCase();
      // The concept and aliases are searched every time, the definition only with fullsearch. Its
      // tags are removed first, so that a search for "strong" doesn't find markup. The line breaks
      // keep a one-line query from matching across two fields.
      const textOf = ({ concept, aliases, definition }: SiteGlossaryEntry): string =>
        [concept, aliases, fullsearch ? definition.replace(/<[^>]*>/g, '') : ''].join('\n').toLowerCase();
      return answerPage(params, context, (entries) =>
        entries.filter((entry) => textOf(entry).includes(wanted)).sort(byConcept),
      );
    },
  ),
};

/**
 * Values arrive as text, whatever they mean; write converts them. A call without options gets an
 * empty list, which leaves the optional members alone.
 */
const options = optional(
  listOf(
    recordOf({
      name: oneOf(
        'aliases',
        'categories',
        'usedynalink',
        'casesensitive',
        'fullmatch',
        'attachmentsid',
        'inlineattachmentsid',
      ),
      value: text,
    }),
  ),
  [],
);
const written = { concept: text, definition: text, definitionformat: oneOf('1'), options };

/** Stores what a user has written. Members that are missing in the call keep their old values. */
function write(
  entry: SiteGlossaryEntry,
  {
    concept,
    definition,
    options: pairs,
  }: { concept: string; definition: string; options: { name: string; value: string }[] },
  context: CallContext,
): void {
  // If a name is sent twice, the last value wins. An absent name reads as undefined, which is
  // different from an empty value: empty aliases clear the old ones, absent aliases keep them.
  const values: Partial<Record<string, string>> = Object.fromEntries(pairs.map(({ name, value }) => [name, value]));
  const { site, user } = context;
  // The concept and definition are replaced on every write. The definition has to pass through
  // clean here because describe later sends it out without escaping.
  Object.assign(entry, { concept, definition: clean(definition), modified: Math.floor(Date.now() / 1000) });
  // Only the text "1" switches a flag on; any other value that is sent switches it off.
  for (const name of ['usedynalink', 'casesensitive', 'fullmatch'] as const) {
    if (values[name] !== undefined) entry[name] = values[name] === '1';
  }
  if (values['aliases'] !== undefined) entry.aliases = values['aliases'];
  // "3,5" becomes [3, 5]. An empty value removes the entry from all categories; without the filter
  // it would turn into category 0.
  if (values['categories'] !== undefined)
    entry.categories = values['categories']
      .split(',')
      .filter((id) => id)
      .map(Number);
  if (values['attachmentsid'] !== undefined)
    site.files.takeDraft(user, Number(values['attachmentsid']), entryArea(entry, 'attachment'));
}

/**
 * Compares without regard to case, so "Cell" and "cell" collide, and counts entries that the
 * caller can't see. An update passes its own entry, which is skipped by identity; otherwise saving
 * an unchanged concept would collide with itself.
 */
const isTaken = (glossary: number, concept: string, context: CallContext, own?: SiteGlossaryEntry): boolean =>
  glossariesOf(context.site).entries.some(
    (entry) => entry !== own && entry.glossary === glossary && entry.concept.toLowerCase() === concept.toLowerCase(),
  );
const TAKEN = 'This concept already exists. No duplicates allowed in this glossary.';

const change: Record<string, SiteFunction> = {
  mod_glossary_add_entry: siteFunction({ glossaryid: int, ...written }, ({ glossaryid, ...entry }, context) => {
    const { course, module, settings, isTeacher } = enter(glossaryid, context);
    const { site, user } = context;
    // Trimming is only for the test; the texts are passed on with their spaces. Both refusals come
    // before addEntry, so a refused call leaves no entry behind.
    if (!entry.concept.trim() || !entry.definition.trim())
      throw new SiteRefusal('errfillfields', 'Concept and definition are mandatory fields.');
    if (!settings.allowduplicatedentries && isTaken(glossaryid, entry.concept, context))
      throw new SiteRefusal('errconceptalreadyexists', TAKEN);

    // The entry starts with an empty definition, and write fills it in, so the text takes the same
    // path as in an update. Without approval by role or by default, it stays hidden from other
    // students.
    const added = addEntry(site, {
      glossary: glossaryid,
      concept: entry.concept,
      definition: '',
      username: user.username,
      approved: isTeacher || settings.defaultapproval > 0,
    });
    write(added, entry, context);
    // Adding an entry completes the module only if its completion is given as an array and the
    // course tracks it.
    if (Array.isArray(module.completion) && trackedModules(course).includes(module))
      setCompletion(site, user, module, true);
    return { entryid: added.id, warnings: [] };
  }),

  mod_glossary_update_entry: siteFunction({ entryid: int, ...written }, ({ entryid, ...changed }, context) => {
    const { entry, settings, canChange } = findEntry(entryid, context);
    if (!canChange) throw new SiteRefusal('errcannoteditothers', "You cannot edit other people's entries.");
    // Unlike in adding, a taken concept is not thrown as a refusal here but answered with result
    // false and a warning. The stored entry remains unchanged.
    if (!settings.allowduplicatedentries && isTaken(entry.glossary, changed.concept, context, entry)) {
      return {
        result: false,
        warnings: [{ item: 'entry', itemid: entryid, warningcode: 'errconceptalreadyexists', message: TAKEN }],
      };
    }
    write(entry, changed, context);
    return { result: true, warnings: [] };
  }),

  mod_glossary_delete_entry: siteFunction({ entryid: int }, ({ entryid }, context) => {
    const { canChange } = findEntry(entryid, context);
    const glossaries = glossariesOf(context.site);
    if (!canChange) throw new SiteRefusal('nopermissiontodelentry', "You can't delete other people's entries!");
    // Puts a new array into the shared state instead of shortening the old one, so an array read
    // from it earlier still holds the entry.
    glossaries.entries = glossaries.entries.filter(({ id }) => id !== entryid);
    return { result: true, warnings: [] };
  }),
};

export const glossary: SiteFunctions = {
  mod_glossary_get_glossaries_by_courses: byCourses('glossary', 'glossaries', () => SETTINGS),
  ...list,
  ...change,

  mod_glossary_get_categories: siteFunction(page, ({ id, from, limit }, context) => {
    // Called for its checks alone; the result isn't needed.
    enter(id, context);
    const own = glossariesOf(context.site).categories.filter(({ glossary: owner }) => owner === id);
    return {
      count: own.length,
      categories: own
        .slice(from, from + limit)
        .map((category) => ({ id: category.id, glossaryid: id, name: toHtml(category.name), usedynalink: false })),
      warnings: [],
    };
  }),

  mod_glossary_get_entry_by_id: siteFunction({ id: int }, ({ id }, context) => {
    const found = findEntry(id, context);
    const { entry, canChange } = found;
    return {
      entry: describe(entry, context),
      ...describeRatings([entry], found, context),
      permissions: { candelete: canChange, canupdate: canChange },
      warnings: [],
    };
  }),

  mod_glossary_view_glossary: siteFunction(
    { id: int, mode: oneOf('letter', 'cat', 'date', 'author') },
    ({ id }, context) => {
      // The id goes back to text because run is given the call's parameters in text form. The mode
      // is validated but not passed on.
      const { run } = view('glossary', 'id') as SiteFunction & { isOpen: false };
      return run({ id: String(id) }, context);
    },
  ),

  mod_glossary_view_entry: siteFunction({ id: int }, ({ id }, context) => {
    // Makes the call fail for an entry that is missing or hidden from the user; a view isn't
    // recorded here.
    findEntry(id, context);
    return DONE;
  }),
};
