/*
 * Answers the calls of the database activity: reading, searching, adding, changing, deleting and
 * approving entries. Calls on a database start with enter, and calls on a single entry with
 * findEntry, which enters the entry's database and checks that the user may see it. Both give an
 * Entered, from which isOpen, canSee, canAdd and canManage work out the user's rights. Adding and
 * updating check these rights first, then the sent values with accept, and only then store
 * anything.
 */
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { setCompletion, trackedModules } from '../data/completion';
import type { SiteCourse, SiteModule } from '../data/courses';
import { groups } from '../data/groups';
import { fullName } from '../data/users';
import { check, isFilled, type SentItem, store, valuesOf } from '../databases/contents';
import {
  addEntry,
  contentFiles,
  type DatabaseSettings,
  databasesOf,
  settingsOf,
  type SiteContent,
  type SiteEntry,
  type SiteField,
} from '../databases/databases';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';
import { ratingInfoOf } from './rating';

/**
 * What the checks need to know about a database and the current user. It is gathered once per call
 * and handed on, so the helpers need not look up the activity again.
 */
interface Entered {
  course: SiteCourse;
  module: SiteModule;
  settings: DatabaseSettings;
  fields: SiteField[];
  isTeacher: boolean;
  /** Ids of the groups that the user is in. */
  ownGroups: number[];
}

/**
 * One object shared by the calls that delete and approve, so it must not be changed.
 */
const DONE = { status: true, warnings: [] };

/**
 * The values of a form, as sent when adding and updating. A field made of several inputs sends one
 * item for each, told apart by subfield.
 */
const items = optional(listOf(recordOf({ fieldid: int, subfield: optional(text, ''), value: text })), []);
/**
 * Shared by the plain list and the search. By default entries are sorted by the time they were
 * created, and a perpage of 0 means no paging.
 */
const listParameters = {
  databaseid: int,
  groupid: optional(int, 0),
  returncontents: optional(flag, false),
  sort: optional(int, 0),
  order: optional(oneOf('ASC', 'DESC'), 'ASC'),
  page: optional(int, 0),
  perpage: optional(int, 0),
};

function enter(dataId: number, context: CallContext): Entered {
  const { course, module } = enterActivity('data', dataId, context);
  const { user, site } = context;
  // Only groups of this course count. Their order matters, as a new entry goes to the first of
  // them if no group is named.
  const ownGroups = site
    .state(groups)
    .filter(({ courseid, members }) => courseid === course.id && members.includes(user.username))
    .map(({ id }) => id);
  const fields = databasesOf(site).fields.filter(({ dataid }) => dataid === dataId);
  return { course, module, settings: settingsOf(module), fields, isTeacher: teaches(user, course), ownGroups };
}

function findEntry(id: number, context: CallContext): Entered & { entry: SiteEntry } {
  // The entry has to be found first, since only its dataid tells which database to enter.
  const entry = databasesOf(context.site).entries.find((candidate) => candidate.id === id);
  if (!entry) throw missingRecord('data_records');
  const entered = enter(entry.dataid, context);
  if (!canSee(entry, entered, context))
    throw new SiteRefusal('notapprovederror', 'Sorry, this entry is not for you to see.');
  return { ...entered, entry };
}

/**
 * The start is inclusive and the end exclusive: with 1000 and 2000, the database is open at 1000
 * and closed at 2000. A limit of 0 or none does not apply, and teachers are not bound by either.
 */
const isOpen = (
  { settings: { timeavailablefrom: from, timeavailableto: to }, isTeacher }: Entered,
  { site }: CallContext,
): boolean => isTeacher || ((!from || from <= site.now() / 1000) && (!to || to > site.now() / 1000));

/**
 * Entries that still wait for approval count too.
 */
const countOwn = (dataId: number, { site, user }: CallContext): number =>
  databasesOf(site).entries.filter(({ dataid, userid }) => dataid === dataId && userid === user.id).length;

/** How many entries a user still has to add, and how many before the entries of others are shown. */
function describeDuty(
  { module, settings, isTeacher }: Entered,
  context: CallContext,
): { entrieslefttoadd: number; entrieslefttoview: number } {
  // With 3 entries required, a user who has 1 still has 2 to add. Somebody with 5 gets 0 rather
  // than a negative number, and teachers owe nothing.
  const left = (wanted: number): number => (isTeacher ? 0 : Math.max(0, wanted - countOwn(module.instance, context)));
  return { entrieslefttoadd: left(settings.requiredentries), entrieslefttoview: left(settings.requiredentriestoview) };
}

function canSee(entry: SiteEntry, entered: Entered, context: CallContext): boolean {
  const { module, settings, isTeacher, ownGroups } = entered;
  // This comes before the other rules, so that authors can see their own entries while these wait
  // for approval or while entries are still owed.
  if (isTeacher || entry.userid === context.user.id) return true;
  if (settings.approval && !entry.approved) return false;
  // Membership matters only in group mode 1, and entries without a group are open to all groups
  // there. A user who still owes entries before viewing sees none of the others' entries.
  return (
    (module.groupmode !== 1 || !entry.groupid || ownGroups.includes(entry.groupid)) &&
    !describeDuty(entered, context).entrieslefttoview
  );
}

/**
 * Authors may change their entries only while the database is open. Where approval is needed, they
 * lose that right once an entry is approved, unless manageapproved is set. Teachers can manage all
 * entries.
 */
const canManage = ({ userid, approved }: SiteEntry, entered: Entered, context: CallContext): boolean => {
  const {
    settings: { approval, manageapproved },
    isTeacher,
  } = entered;
  return (
    isTeacher || (userid === context.user.id && isOpen(entered, context) && (!approval || !approved || manageapproved))
  );
};

/**
 * In any group mode other than 0, students must belong to the named group. If none is named, being
 * in at least one group is enough, as the new entry then goes to the first of them.
 */
const canAdd = (entered: Entered, groupId: number, context: CallContext): boolean => {
  const {
    module: { groupmode },
    isTeacher,
    ownGroups,
  } = entered;
  return (
    isTeacher ||
    (isOpen(entered, context) && (!groupmode || (groupId ? ownGroups.includes(groupId) : ownGroups.length > 0)))
  );
};

function describeContent(content: SiteContent, fieldid: number, recordid: number, { site, fileUrl }: CallContext) {
  return {
    id: content.id,
    fieldid,
    recordid,
    content: content.content,
    content1: content.content1 ?? null,
    content2: null,
    content3: null,
    content4: null,
    files: site.files.list(contentFiles(content)).map(({ path }) => site.files.describe(path, fileUrl)),
  };
}

function describeEntry(entry: SiteEntry, entered: Entered, context: CallContext) {
  // These two are sent in another form: contents is a map from field ids and becomes a list, and
  // each tag becomes a record. The other members are passed on as they are.
  const { contents, tags, ...rest } = entry;
  return {
    ...rest,
    fullname: fullName(context.site.user(entry.userid)),
    canmanageentry: canManage(entry, entered, context),
    contents: [...contents].map(([fieldId, content]) => describeContent(content, fieldId, entry.id, context)),
    tags: tags.map((rawname, index) => ({
      id: index + 1,
      name: rawname.toLowerCase(),
      rawname,
      isstandard: false,
      tagcollid: 1,
      taginstanceid: entry.id * 10 + index,
      taginstancecontextid: 1,
      itemid: entry.id,
      ordering: index,
      flag: 0,
    })),
  };
}

/** The value that entries are sorted by: that of a field, or a property such as the time. */
function sortKey(entry: SiteEntry, sort: number, { site }: CallContext): string | number {
  const author = site.user(entry.userid);
  // Positive numbers are field ids, and an entry without content in that field sorts as an empty
  // text. The negative numbers listed below stand for properties, and everything else, including
  // 0, falls back to the time of creation.
  if (sort > 0) return entry.contents.get(sort)?.content ?? '';
  return (
    (
      {
        '-1': author.firstname,
        '-2': author.lastname,
        '-3': Number(entry.approved),
        '-4': entry.timemodified,
      } as Record<string, string | number>
    )[sort] ?? entry.timecreated
  );
}

/**
 * Selects and sorts the entries but leaves paging to the caller through takePage. The search needs
 * this, because it filters the sorted entries before a page is cut out.
 */
function listEntries(
  params: { databaseid: number; groupid: number; sort: number; order: string; page: number; perpage: number },
  context: CallContext,
) {
  const { databaseid, groupid, sort, order, page, perpage } = params;
  const entered = enter(databaseid, context);
  // Entries without a group stay in the list whichever group is chosen. Texts are compared by
  // language rules and numbers by difference; equal keys fall back to the entry id, so that pages
  // do not shift between calls.
  const all = databasesOf(context.site)
    .entries.filter(
      (entry) =>
        entry.dataid === databaseid &&
        canSee(entry, entered, context) &&
        (!groupid || !entry.groupid || entry.groupid === groupid),
    )
    .map((entry) => ({ entry, key: sortKey(entry, sort, context) }))
    .sort(
      (a, b) =>
        (typeof a.key === 'string' ? a.key.localeCompare(String(b.key)) : a.key - Number(b.key)) ||
        a.entry.id - b.entry.id,
    );
  // Reversing also turns round the order of equal keys: entries 4 and 7 with the same time come
  // out as 7, 4.
  const sorted = (order === 'DESC' ? all.reverse() : all).map(({ entry }) => entry);
  // Pages count from 0, so page 2 with 10 per page starts at index 20. Only entries on the page
  // are described.
  const takePage = (entries: SiteEntry[]) =>
    (perpage ? entries.slice(page * perpage, (page + 1) * perpage) : entries).map((entry) =>
      describeEntry(entry, entered, context),
    );
  return { entered, sorted, takePage };
}

/** Whether an entry matches a search. All fields that the user has filled in must match. */
function matches(entry: SiteEntry, search: string, wanted: Record<string, unknown>, { site }: CallContext): boolean {
  // Compares without regard to case. Missing content never matches, not even an empty search term.
  const has = (content: string | undefined, value: unknown): boolean =>
    !!content?.toLowerCase().includes(String(value).toLowerCase());
  const author = site.user(entry.userid);
  // A general search term takes precedence: if there is one, the terms for single fields are not
  // looked at.
  if (search)
    return [...entry.contents.values()].some(({ content, content1 }) => has(content, search) || has(content1, search));
  // Without any terms every entry matches, as every is true for an empty list.
  return Object.entries(wanted).every(([name, value]) => {
    if (name === 'firstname' || name === 'lastname') return has(author[name], value);
    // The name 'f_12' gives id 12 and no detail, and 'f_12_z' gives the detail 'z'. A name of
    // another form gives no id, and so no content to match.
    const [, id, detail] = /^f_(\d+)(?:_(\w+))?$/.exec(name) ?? [];
    const content = entry.contents.get(Number(id))?.content;
    if (detail === 'z') {
      // The term ending in z makes the search look at the date, whose parts come as separate
      // terms. Date.UTC counts months from 0, hence the subtraction. The parts 1970, 1 and 2 give
      // '86400', the form in which the content must be stored.
      const [year, month, day] = ['y', 'm', 'd'].map((part) => Number(wanted[`f_${id}_${part}`]));
      return content === String(Date.UTC(year, month - 1, day) / 1000);
    }
    // this search term belongs to another field
    if (detail) return true;
    if (!Array.isArray(value)) return has(content, value);
    // Several chosen options are stored in one text with '##' between them. Splitting it compares
    // whole options, so that 'red' does not match 'dark red'.
    const chosen = content?.split('##') ?? [];
    const isChosen = (option: unknown): boolean => chosen.includes(String(option));
    // If an entry has options a and c, a search for a and b finds it, but not with the allreq term
    // set, which asks for both. An empty selection does not restrict the search.
    return wanted[`${name}_allreq`] ? value.every(isChosen) : !value.length || value.some(isChosen);
  });
}

/**
 * Throws, so callers need no return after it and nothing that follows a refusal is run.
 */
const refuse = (): never => {
  throw new SiteRefusal('noaccess', 'You do not have permission to do that.');
};

/**
 * Checks the sent values without storing anything; callers store only if the notifications allow
 * it. An entirely empty form is reported for new entries only.
 */
function accept(sent: SentItem[], entered: Entered, context: CallContext, isNew: boolean) {
  const isEmpty = !entered.fields.some((field) => {
    // Fields that were not sent may have no values, and these count as not filled in.
    const values = valuesOf(sent, field);
    return values && isFilled(field, values, context);
  });
  return {
    generalnotifications: isNew && isEmpty ? ['You did not fill out any fields!'] : [],
    fieldnotifications: check(entered.fields, sent, context, isNew),
  };
}

export const data: SiteFunctions = {
  mod_data_get_databases_by_courses: byCourses('data', 'databases', (module) => ({
    csstemplate: '',
    ...settingsOf(module),
  })),

  mod_data_get_data_access_information: siteFunction(
    { databaseid: int, groupid: optional(int, 0) },
    ({ databaseid, groupid }, context) => {
      const entered = enter(databaseid, context);
      return {
        groupid,
        canmanageentries: entered.isTeacher,
        canapprove: entered.isTeacher,
        timeavailable: isOpen(entered, context),
        canaddentry: canAdd(entered, groupid, context),
        numentries: countOwn(databaseid, context),
        ...describeDuty(entered, context),
        warnings: [],
      };
    },
  ),

  mod_data_get_fields: siteFunction({ databaseid: int }, ({ databaseid }, context) => ({
    fields: enter(databaseid, context).fields.map((field) => ({ ...field, name: toHtml(field.name) })),
    warnings: [],
  })),

  mod_data_get_entries: siteFunction(listParameters, (params, context) => {
    const { sorted, takePage } = listEntries(params, context);
    return { entries: takePage(sorted), totalcount: sorted.length, warnings: [] };
  }),

  mod_data_search_entries: siteFunction(
    {
      ...listParameters,
      search: optional(text, ''),
      advsearch: optional(listOf(recordOf({ name: text, value: text })), []),
    },
    ({ search, advsearch, ...params }, context) => {
      const { sorted, takePage } = listEntries(params, context);
      // Each value arrives as JSON text, so '"red"' becomes a text and '["a","b"]' a list of
      // options. Invalid JSON throws and ends the call, and if a name comes twice, the last value
      // wins.
      const wanted = Object.fromEntries(advsearch.map(({ name, value }) => [name, JSON.parse(value) as unknown]));
      const found = sorted.filter((entry) => matches(entry, search, wanted, context));
      // totalcount is the number of matches on all pages, maxcount the number of entries that the
      // user could see without the search.
      return { entries: takePage(found), totalcount: found.length, maxcount: sorted.length, warnings: [] };
    },
  ),

  mod_data_get_entry: siteFunction({ entryid: int, returncontents: optional(flag, false) }, ({ entryid }, context) => {
    const found = findEntry(entryid, context);
    const {
      entry,
      module,
      settings: { assessed, scale },
    } = found;
    // Rating information is added only if the database has ratings, as spreading a falsy value
    // adds nothing.
    return {
      entry: describeEntry(entry, found, context),
      warnings: [],
      ...(assessed && {
        ratinginfo: ratingInfoOf(
          { cmid: module.id, component: 'mod_data', ratingarea: 'entry', assessed, scale },
          [entry],
          context,
        ),
      }),
    };
  }),

  mod_data_add_entry: siteFunction(
    { databaseid: int, groupid: optional(int, 0), data: items },
    ({ databaseid, groupid, data: sent }, context) => {
      const entered = enter(databaseid, context);
      const { module, course, settings, fields, isTeacher, ownGroups } = entered;
      const { site, user } = context;
      if (!canAdd(entered, groupid, context)) refuse();
      const notifications = accept(sent, entered, context, true);
      // Problems with the input are part of a normal answer rather than an exception, so that the
      // form can show them. The id 0 tells that no entry was added.
      if (notifications.generalnotifications.length || notifications.fieldnotifications.length)
        return { newentryid: 0, ...notifications, warnings: [] };

      // Without group mode the group is 0. Otherwise the named group counts, then the first own
      // one: with groups 4 and 6 and none named, the entry goes to 4. Entries by teachers are
      // approved at once.
      const entry = addEntry(site, databaseid, user.username, {
        groupid: module.groupmode ? groupid || (ownGroups[0] ?? 0) : 0,
        approved: !settings.approval || isTeacher,
      });
      // Fills the entry just created, so it has to come after addEntry.
      store(entry, fields, sent, context);
      const isDone = Array.isArray(module.completion) && module.completion.includes('Add an entry');
      // Adding an entry completes the activity only if that is among its conditions and the course
      // tracks the module.
      if (isDone && trackedModules(course).includes(module)) setCompletion(site, user, module, true);
      return { newentryid: entry.id, ...notifications, warnings: [] };
    },
  ),

  mod_data_update_entry: siteFunction({ entryid: int, data: items }, ({ entryid, data: sent }, context) => {
    const found = findEntry(entryid, context);
    const { entry, fields, settings, isTeacher } = found;
    // findEntry has only checked that the user may see the entry; changing it takes this further
    // right.
    if (!canManage(entry, found, context)) refuse();
    const notifications = accept(sent, found, context, false);
    const updated = !notifications.fieldnotifications.length;
    // A problem in one field leaves the whole entry as it was. Otherwise a student's change to an
    // approved entry withdraws the approval where approval is needed. A teacher's change keeps it,
    // but does not approve a waiting entry.
    if (updated) {
      store(entry, fields, sent, context);
      Object.assign(entry, {
        timemodified: Math.floor(context.site.now() / 1000),
        approved: entry.approved && (isTeacher || !settings.approval),
      });
    }
    return { updated, ...notifications, warnings: [] };
  }),

  mod_data_delete_entry: siteFunction({ entryid: int }, ({ entryid }, context) => {
    const found = findEntry(entryid, context);
    const { entries } = databasesOf(context.site);
    if (!canManage(found.entry, found, context)) refuse();
    // Works because findEntry hands on the entry object itself and not a copy, as indexOf compares
    // objects by identity.
    entries.splice(entries.indexOf(found.entry), 1);
    return DONE;
  }),

  mod_data_approve_entry: siteFunction(
    { entryid: int, approve: optional(flag, true) },
    ({ entryid, approve }, context) => {
      const { entry, isTeacher, settings } = findEntry(entryid, context);
      // Where the database does not use approval, even teachers are refused.
      if (!isTeacher || !settings.approval) refuse();
      // Passing false withdraws an approval, after which canSee hides the entry from everyone but
      // its author and teachers.
      entry.approved = approve;
      return DONE;
    },
  ),

  mod_data_view_database: view('data', 'databaseid'),
};
