/*
 * Describes courses to the app: their sections and modules, recent changes, activity completion
 * and blocks. Functions that take a course id go through enterCourse before they read anything,
 * whereas those that take a module look it up on the site directly. For the contents, the options
 * are parsed first, then describeSections filters sections and modules by the caller's role and
 * the options, and describeModule builds each entry. Completion is read and changed through the
 * shared completion data, so a manual change shows up in later replies.
 */
import type { CoreCourseWSModule, CoreCourseWSSection } from '@/core/features/course/types';
import { enterCourse, teaches } from '../course-access';
import { completionOf, type SiteCompletion, setCompletion } from '../data/completion';
import { contentArea, summaryArea } from '../data/course-files';
import type { SiteCourse, SiteModule, SiteSection } from '../data/courses';
import { dateOf } from '../data/dates';
import { describeContents } from '../data/module-contents';
import { describeBlock } from '../data/rendered-blocks';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { invalidParameter, SiteRefusal } from '../refusal';
import { setLastAccess } from './courses';

/**
 * Larger requests are refused as a whole, so callers have to split their list.
 */
const MODULES_PER_CHECK = 10;
/**
 * The id of an additional section that gathers stealth modules; it doesn't belong to a section of
 * the course.
 */
const STEALTH_SECTION = -1;

/**
 * Plural names that can't be formed by a capital letter and an added s. Other modules need no
 * entry: forum becomes Forums.
 */
const NAMES: Record<string, string | undefined> = {
  assign: 'Assignments',
  bigbluebuttonbn: 'Video meetings',
  data: 'Databases',
  escaperoom: 'Escape rooms',
  glossary: 'Glossaries',
  h5pactivity: 'H5P',
  imscp: 'IMS content packages',
  label: 'Text and media areas',
  lti: 'External tools',
  quiz: 'Quizzes',
  resource: 'Files',
  scorm: 'SCORM packages',
  url: 'URLs',
};

/** Replaces names of files in a text by their addresses. */
const withFiles = (html: string | undefined, area: string, { fileUrl }: CallContext): string | undefined =>
  html?.replaceAll('@@PLUGINFILE@@/', fileUrl(area));

/**
 * Builds the app's entry for one module. A hidden section makes its modules invisible too, and a
 * restricted module is still described to students, with uservisible false and the reason in
 * availabilityinfo.
 */
function describeModule(
  module: SiteModule,
  section: SiteSection,
  course: SiteCourse,
  done: SiteCompletion | undefined,
  withContents: boolean,
  context: CallContext,
): CoreCourseWSModule {
  const { site, user } = context;
  const { completion } = module;
  // Needed even if the contents aren't sent, because the summary of files below is computed from
  // them. Modules without contents give undefined and thus no files.
  const contents = describeContents(module, context);
  const files = contents?.filter(({ type }) => type === 'file') ?? [];
  // An array of rules means automatic completion, another truthy value means manual, and a missing
  // one means none; these become 2, 1 and 0.
  const isAutomatic = Array.isArray(completion);
  const rules = isAutomatic ? completion : [];
  // Optional parts are spread in only if they apply, so their keys are absent otherwise. For
  // contentsinfo this matters doubly, as Math.max over no files would give -Infinity.
  return {
    id: module.id,
    instance: module.instance,
    contextid: module.id + 10000,
    name: toHtml(module.name),
    modname: module.modname,
    modplural: NAMES[module.modname] ?? `${module.modname[0].toUpperCase()}${module.modname.slice(1)}s`,
    modicon: `${site.url}/theme/image.php/boost/${module.modname}/1/monologo?filtericon=1`,
    ...(module.modname !== 'label' && { url: `${site.url}/mod/${module.modname}/view.php?id=${module.id}` }),
    description: withFiles(module.description, contentArea(module), context),
    visible: module.isHidden || section.isHidden ? 0 : 1,
    uservisible: !module.restriction || teaches(user, course),
    visibleoncoursepage: module.isStealth ? 0 : 1,
    availabilityinfo: module.restriction,
    indent: module.indent ?? 0,
    noviewlink: module.modname === 'label',
    onclick: '',
    afterlink: module.afterlink,
    customdata: JSON.stringify(module.customdata ?? ''),
    groupmode: module.groupmode ?? 0,
    dates: Object.entries(module.dates ?? {}).map(([name, days]) => ({
      dataid: name.toLowerCase().replaceAll(' ', ''),
      label: `${name}:`,
      timestamp: dateOf(name, days),
    })),
    completion: completion ? (isAutomatic ? 2 : 1) : 0,
    ...(done && {
      completiondata: {
        state: done.state,
        timecompleted: done.time,
        overrideby: null,
        valueused: false,
        hascompletion: true,
        isautomatic: isAutomatic,
        istrackeduser: !teaches(user, course),
        uservisible: true,
        details: rules.map((description) => ({
          rulename: 'completionrule',
          rulevalue: { status: done.state, description },
        })),
      },
    }),
    ...(files.length && {
      contentsinfo: {
        filescount: files.length,
        filessize: files.reduce((sum, { filesize }) => sum + filesize, 0),
        lastmodified: Math.max(...files.map(({ timemodified }) => timemodified)),
        mimetypes: [...new Set(files.map(({ mimetype }) => mimetype ?? ''))],
        repositorytype: '',
      },
    }),
    ...(withContents && { contents }),
  } as CoreCourseWSModule;
}

/**
 * The options of a request after parsing. A field left undefined doesn't restrict or change
 * anything.
 */
interface ContentsOptions {
  excludemodules?: boolean;
  excludecontents?: boolean;
  /**
   * Without this, stealth modules are missing from the reply entirely.
   */
  includestealthmodules?: boolean;
  cmid?: number;
  modname?: string;
}

function describeSections(course: SiteCourse, options: ContentsOptions, context: CallContext): CoreCourseWSSection[] {
  const isTeacher = teaches(context.user, course);
  // Fetched once for the whole course and then looked up by module id. A module without an entry
  // gets no completiondata.
  const completion = completionOf(context.site, context.user, course);
  // Hidden modules are dropped for students before the options apply, so asking for one by its
  // cmid doesn't reveal it. Both filters must match if both are given.
  const isWanted = ({ id, modname, isHidden }: SiteModule): boolean =>
    (!isHidden || isTeacher) &&
    (options.cmid === undefined || options.cmid === id) &&
    (options.modname === undefined || options.modname === modname);
  // Used for ordinary and stealth modules alike, so the same filters hold for both.
  const describe = (section: SiteSection, modules: SiteModule[]): CoreCourseWSModule[] => {
    if (options.excludemodules) return [];
    return modules
      .filter(isWanted)
      .map((module) =>
        describeModule(module, section, course, completion.get(module.id), !options.excludecontents, context),
      );
  };

  // Sections are numbered before the filter runs, so each keeps its position in the course: if
  // section 1 is dropped, the others are still 0 and 2. A section that the user can't open stays
  // in the list if it has a restriction to explain why.
  const sections = course.sections
    .map((section, number): CoreCourseWSSection => ({
      id: section.id,
      name: toHtml(section.name),
      section: number,
      visible: section.isHidden ? 0 : 1,
      uservisible: (!section.isHidden && !section.isLeftOver && !section.restriction) || isTeacher,
      hiddenbynumsections: section.isLeftOver ? 1 : 0,
      summary: withFiles(section.summary, summaryArea(section), context) ?? '',
      summaryformat: 1,
      availabilityinfo: section.restriction,
      modules: describe(
        section,
        section.modules.filter(({ isStealth }) => !isStealth),
      ),
    }))
    .filter(({ uservisible, availabilityinfo }) => uservisible || availabilityinfo);
  // Sections without a match are dropped only when a module or type was asked for. Otherwise empty
  // sections belong in the reply.
  const asked =
    options.cmid !== undefined || options.modname !== undefined
      ? sections.filter(({ modules }) => modules.length)
      : sections;
  if (!options.includestealthmodules) return asked;

  // Ordinary sections leave these modules out, so they appear once, in the additional section at
  // the end. It is added only if there is something in it.
  const stealth = course.sections.flatMap((section) =>
    describe(
      section,
      section.modules.filter(({ isStealth }) => isStealth),
    ),
  );
  return stealth.length ? [...asked, { id: STEALTH_SECTION, name: '', summary: '', modules: stealth }] : asked;
}

/**
 * The common reply of both functions that look up a single module. Fields in the module's grading
 * come last and therefore override the grade defaults of the four graded types.
 */
const describeBasics = ({
  course,
  section,
  module,
}: {
  course: SiteCourse;
  /**
   * Has to be the very object from course.sections, because its number is found by identity; a
   * copy would give -1.
   */
  section: SiteSection;
  module: SiteModule;
}) => ({
  cm: {
    id: module.id,
    course: course.id,
    section: section.id,
    sectionnum: course.sections.indexOf(section),
    instance: module.instance,
    module: 1,
    modname: module.modname,
    name: toHtml(module.name),
    groupmode: module.groupmode ?? 0,
    visible: module.isHidden ? 0 : 1,
    ...(['assign', 'quiz', 'workshop', 'lesson'].includes(module.modname) && {
      grade: 100,
      gradepass: '50.00',
      gradecat: course.id,
    }),
    ...module.grading,
  },
  warnings: [],
});

export const course: SiteFunctions = {
  core_course_get_contents: siteFunction(
    { courseid: int, options: optional(listOf(recordOf({ name: text, value: text })), []) },
    ({ courseid, options }, context) => {
      // Options arrive as pairs of names and texts and are collected here in typed form. If a name
      // comes twice, the later value wins.
      const asked: ContentsOptions = {};
      for (const { name, value } of options) {
        // The parameter parsers are called directly, since the type of a value depends on its
        // name. Names other than cmid and modname go through oneOf, which accepts just the three
        // flags.
        if (name === 'cmid') asked.cmid = int(value, name);
        else if (name === 'modname') asked.modname = value;
        else
          asked[oneOf('excludemodules', 'excludecontents', 'includestealthmodules')(name, 'options')] = flag(
            value,
            name,
          );
      }
      return describeSections(enterCourse(courseid, context), asked, context);
    },
  ),

  core_course_get_course_module: siteFunction({ cmid: int }, ({ cmid }, { site }) => describeBasics(site.module(cmid))),

  core_course_get_course_module_by_instance: siteFunction(
    { module: text, instance: int },
    ({ module: modname, instance }, { site }) => {
      // Instance ids are compared together with the module type, because two types may use the
      // same number.
      const found = site.courses
        .flatMap(({ sections }) => sections)
        .flatMap(({ modules }) => modules)
        .find((module) => module.modname === modname && module.instance === instance);
      if (!found) throw new SiteRefusal('invalidcoursemodule', 'Invalid course module ID');
      // The search yields only the module, while describeBasics also needs its course and section,
      // so it is looked up again by id.
      return describeBasics(site.module(found.id));
    },
  ),

  core_course_view_course: siteFunction({ courseid: int, sectionnumber: optional(int) }, ({ courseid }, context) => {
    // The visit is recorded only after enterCourse has let the user in. The section number is
    // accepted but has no effect.
    setLastAccess(enterCourse(courseid, context), context);
    return { status: true, warnings: [] };
  }),

  core_course_check_updates: siteFunction(
    {
      courseid: int,
      tocheck: listOf(recordOf({ contextlevel: oneOf('module'), id: int, since: int })),
    },
    ({ courseid, tocheck }, context) => {
      // Checked before the course is opened, so an oversized request fails whatever the course is.
      if (tocheck.length > MODULES_PER_CHECK) throw invalidParameter(`At most ${MODULES_PER_CHECK} at once`);
      const modules = enterCourse(courseid, context).sections.flatMap((section) => section.modules);
      // Pairs each module with the time from its own request. Ids that aren't in this course match
      // nothing and drop out without a warning.
      const asked = tocheck.flatMap(({ id, since }) =>
        modules.filter((module) => module.id === id).map((module) => ({ module, since })),
      );
      // Each module found goes either to instances or, if it can't tell its updates, to warnings.
      // An update counts only if it is later than since: with since 100, one at 100 is left out
      // and one at 101 is reported. Modules without news are listed with empty updates.
      return {
        instances: asked
          .filter(({ module }) => !module.cannotTellUpdates)
          .map(({ module, since }) => ({
            contextlevel: 'module',
            id: module.id,
            updates: (module.updates ?? [])
              .filter(({ time }) => time > since)
              .map(({ name, time }) => ({ name, timeupdated: time })),
          })),
        warnings: asked
          .filter(({ module }) => module.cannotTellUpdates)
          .map(({ module }) => ({
            item: 'module',
            itemid: module.id,
            warningcode: 'missingcallback',
            message: "This module can't tell what has changed.",
          })),
      };
    },
  ),

  core_completion_get_activities_completion_status: siteFunction(
    { courseid: int, userid: int },
    ({ courseid, userid }, context) => {
      const found = enterCourse(courseid, context);
      // Read for the user named in the request, who may be someone other than the caller.
      const completion = completionOf(context.site, context.site.user(userid), found);
      return {
        statuses: found.sections
          .flatMap(({ modules }) => modules)
          .flatMap((module) => {
            // Modules without a completion entry are skipped: the empty array below vanishes in
            // flatMap.
            const done = completion.get(module.id);
            const tracking = Array.isArray(module.completion) ? 2 : 1;
            if (!done) return [];
            const { id: cmid, modname, instance } = module;
            return [
              {
                cmid,
                modname,
                instance,
                state: done.state,
                timecompleted: done.time,
                tracking,
                overrideby: null,
                valueused: false,
              },
            ];
          }),
        warnings: [],
      };
    },
  ),

  core_completion_update_activity_completion_status_manually: siteFunction(
    {
      cmid: int,
      completed: flag,
    },
    ({ cmid, completed }, context) => {
      const { site, user } = context;
      const { module } = site.module(cmid);
      // Automatic completion follows from rules, so the user can't set it by hand, and modules
      // without completion are refused as well.
      if (module.completion !== 'manual')
        throw new SiteRefusal('cannotmanualctrack', 'Activity does not provide manual completion tracking');
      // Such a module keeps its state, and the app learns of it from the false status instead of
      // an error.
      if (!module.refusesCompletion) setCompletion(site, user, module, completed);
      return { status: !module.refusesCompletion, warnings: [] };
    },
  ),

  core_block_get_course_blocks: siteFunction(
    {
      courseid: int,
      returncontents: optional(flag, false),
    },
    ({ courseid, returncontents }, context) => ({
      blocks: (enterCourse(courseid, context).blocks ?? []).map(({ id, name, ...contents }, weight) =>
        describeBlock(
          { instanceid: id, name, region: 'side-pre', weight },
          returncontents ? contents : undefined,
          context.site,
        ),
      ),
      warnings: [],
    }),
  ),
};
