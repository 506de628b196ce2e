/*
 * Answers calls that list, search and describe courses and categories, and that change a user's
 * favourites. Most answers start from a selection of courses and send each one through
 * describeCourse, or through describeOwnCourse, which builds on it and adds what depends on the
 * user. Favourites and access times are kept in the site's state under the same "user id:course
 * id" keys. setLastAccess writes the access times, and the list of recent courses is filtered and
 * sorted by them.
 */
import { enterCourse, findCourse, isEnrolled, teaches } from '../course-access';
import { progressOf, trackedModules } from '../data/completion';
import { courseCompletionOf } from '../data/coursecompletion';
import { CATEGORIES, type SiteCourse, SITE_HOME } from '../data/courses';
import { preferencesOf } from '../data/profiles';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import type { DemoSite } from '../site';

const HIDDEN_PREFERENCE = 'block_myoverview_hidden_course_';
/**
 * In seconds, like the times in the answers.
 */
const HOUR = 3600;

/** Favourite courses as "user id:course id". The next constant has the times of the last access, in seconds. */
const favourites = (): Set<string> => new Set(['3:3']);
/**
 * Starts empty, so lastAccessOf has to supply the initial times itself.
 */
const accesses = (): Map<string, number> => new Map();

/** A custom course field of this site: where the course takes place. */
export const PLACE_FIELD = 'place';
export const PLACES = [
  { name: 'On campus', value: '1' },
  { name: 'Online', value: '2' },
];
/**
 * Derives the place from the id, so no course has to store it: course 3 gives index 1 and so '2',
 * course 4 gives index 0 and so '1'.
 */
const placeOf = (courseId: number): string => PLACES[courseId % PLACES.length].value;

/**
 * The format has to stay the same as that of the initial entry in favourites, or that entry would
 * match no course.
 */
const keyOf = (user: SiteUser, course: SiteCourse): string => `${user.id}:${course.id}`;
const now = (): number => Math.floor(Date.now() / 1000);
/**
 * Turns an offset in days into a time: 2 gives now plus 172800 seconds, and -30 a time in the
 * past. A missing offset gives 0, whereas an offset of 0 gives the present moment.
 */
const inSeconds = (days?: number): number => (days === undefined ? 0 : now() + days * 24 * HOUR);

export function setLastAccess(course: SiteCourse, { site, user }: CallContext): void {
  site.state(accesses).set(keyOf(user, course), now());
}

/** The time of a user's last access to a course. At the start, each user has been in a few courses. */
function lastAccessOf(course: SiteCourse, site: DemoSite, user: SiteUser): number | undefined {
  // A recorded access wins. Without one, courses 1 to 3 count as visited 5, 10 and 15 hours ago,
  // measured anew on each call, and later courses as never visited.
  return site.state(accesses).get(keyOf(user, course)) ?? (course.id <= 3 ? now() - course.id * 5 * HOUR : undefined);
}

/**
 * Keeps the order of site.courses. The user comes from the context, so callers can ask for
 * somebody else by passing a changed context.
 */
export const coursesOf = ({ site, user }: CallContext): SiteCourse[] =>
  site.courses.filter((course) => isEnrolled(user, course));

/** What all users can see of a course. */
const describeCourse = (course: SiteCourse, { fileUrl, site }: CallContext) => ({
  id: course.id,
  fullname: toHtml(course.fullname),
  displayname: toHtml(course.fullname),
  shortname: toHtml(course.shortname),
  idnumber: '',
  summary: course.summary,
  summaryformat: 1,
  summaryfiles: [],
  categoryid: course.category,
  categoryname: toHtml(CATEGORIES.find(({ id }) => id === course.category)?.name),
  sortorder: 10000 + site.courses.indexOf(course),
  format: course.format,
  visible: 1,
  startdate: inSeconds(course.starts),
  enddate: inSeconds(course.ends),
  marker: course.marker ?? 0,
  maxbytes: 10 * 1024 * 1024,
  showactivitydates: true,
  showcompletionconditions: true,
  overviewfiles: course.picture ? [site.files.describe(course.picture, fileUrl)] : [],
  contacts: course.teachers.map((name) => site.user(name)).map((user) => ({ id: user.id, fullname: fullName(user) })),
  enrollmentmethods: ['manual', ...(course.isOpen ? ['self'] : []), ...(course.takesGuests ? ['guest'] : [])],
  customfields: [],
  courseformatoptions: Object.entries(course.formatOptions ?? {}).map(([name, value]) => ({ name, value })),
});

/** What users can see of their own courses. */
export function describeOwnCourse(course: SiteCourse, context: CallContext) {
  const { site, user } = context;
  // Own courses carry the category as "category" rather than "categoryid", so it is taken out here
  // and put back under the other name. What remains in shared goes into the answer unchanged.
  const { categoryid, contacts, enrollmentmethods, customfields, courseformatoptions, ...shared } = describeCourse(
    course,
    context,
  );
  // these members are only sent in lists of all courses
  void [contacts, enrollmentmethods, customfields, courseformatoptions];
  const progress = progressOf(site, user, course);
  return {
    ...shared,
    category: categoryid,
    enablecompletion: trackedModules(course).length > 0,
    completionhascriteria: trackedModules(course).length > 0,
    completionusertracked: !teaches(user, course),
    progress,
    completed: courseCompletionOf(site, user, course).completed,
    lastaccess: lastAccessOf(course, site, user),
    timemodified: inSeconds(-30),
    isfavourite: site.state(favourites).has(keyOf(user, course)),
    hidden: preferencesOf(site, user.id).get(HIDDEN_PREFERENCE + course.id) === '1',
  };
}

const describeOptions = (names: Record<string, boolean>): { name: string; available: boolean }[] =>
  Object.entries(names).map(([name, available]) => ({ name, available }));

export const courses: SiteFunctions = {
  core_enrol_get_users_courses: siteFunction(
    {
      userid: int,
      returnusercount: optional(flag, true),
    },
    ({ userid, returnusercount }, context) => {
      // Replaces the caller by the requested user, so that enrolment, progress, last access,
      // favourites and hidden courses below are all those of that user.
      const other = { ...context, user: context.site.user(userid) };
      // The user count is left out when it is not wanted, as spreading false adds no member. It is
      // a plain sum: 20 students and 2 teachers give 22.
      return coursesOf(other).map((course) => ({
        ...describeOwnCourse(course, other),
        ...(returnusercount && { enrolledusercount: course.students.length + course.teachers.length }),
      }));
    },
  ),

  core_course_get_courses: siteFunction(
    { options: optional(recordOf({ ids: listOf(int) })) },
    ({ options }, context) => {
      // Only a missing list stands for all courses; an empty list stays empty and gives an empty
      // answer. An exception from enterCourse for one id ends the whole call.
      const ids = options?.ids ?? context.site.courses.map(({ id }) => id);
      return ids.map((id) => describeCourse(enterCourse(id, context), context));
    },
  ),

  core_course_get_courses_by_field: siteFunction(
    { field: optional(oneOf('', 'id', 'ids', 'shortname', 'category'), ''), value: optional(text, '') },
    ({ field, value }, context) => {
      const matches = ({ id, shortname, category }: SiteCourse): boolean => {
        // Both fields accept a list separated by commas. Whole parts are compared, so '12,5' finds
        // courses 12 and 5 but not course 1.
        if (field === 'id' || field === 'ids') return value.split(',').includes(String(id));
        if (field === 'category') return String(category) === value;
        // With an empty field name the value is ignored and every course matches.
        return field === 'shortname' ? shortname === value : true;
      };
      return {
        courses: context.site.courses.filter(matches).map((found) => describeCourse(found, context)),
        warnings: [],
      };
    },
  ),

  core_course_search_courses: siteFunction(
    {
      criterianame: oneOf('search'),
      criteriavalue: text,
      page: optional(int, 0),
      perpage: optional(int, 0),
      limittoenrolled: optional(flag, false),
    },
    ({ criteriavalue, page, perpage, limittoenrolled }, context) => {
      const wanted = criteriavalue.toLowerCase();
      const offered = limittoenrolled ? coursesOf(context) : context.site.courses;
      // The site home is in the list of courses but is never a search result. Name and summary are
      // searched as one text without regard to case, and an empty search term finds all other
      // courses.
      const found = offered.filter(
        ({ id, fullname, summary }) => id !== SITE_HOME && `${fullname} ${summary}`.toLowerCase().includes(wanted),
      );
      // Pages count from 0: page 1 with 10 per page shows the results at indexes 10 to 19. A
      // perpage of 0 shows everything, and total counts the results of all pages.
      const shown = perpage ? found.slice(page * perpage, (page + 1) * perpage) : found;
      return { total: found.length, courses: shown.map((course) => describeCourse(course, context)), warnings: [] };
    },
  ),

  core_course_get_categories: siteFunction(
    {
      criteria: optional(listOf(recordOf({ key: oneOf('id', 'parent'), value: int })), []),
      addsubcategories: optional(flag, true),
    },
    ({ criteria: [wanted], addsubcategories }, { site }) => {
      // Without a criterion wanted is undefined and all categories are found. The key is 'id' or
      // 'parent', which are also the names of the members compared here.
      const found = CATEGORIES.filter((category) => !wanted || category[wanted.key] === wanted.value);
      // Direct children of the found categories. Those already found are left out, so that none is
      // listed twice.
      const subcategories = CATEGORIES.filter(
        (category) => !found.includes(category) && found.some(({ id }) => id === category.parent),
      );
      // Depth and path assume a tree of at most two levels: category 5 with parent 2 gets depth 2
      // and the path '/2/5', while a category without a parent gets depth 1.
      return [...found, ...(addsubcategories ? subcategories : [])].map((category) => ({
        ...category,
        name: toHtml(category.name),
        idnumber: '',
        descriptionformat: 1,
        sortorder: CATEGORIES.indexOf(category) * 10000,
        coursecount: site.courses.filter((course) => course.category === category.id).length,
        depth: category.parent ? 2 : 1,
        path: category.parent ? `/${category.parent}/${category.id}` : `/${category.id}`,
      }));
    },
  ),

  core_course_get_enrolled_courses_by_timeline_classification: siteFunction(
    {
      classification: text,
      limit: optional(int, 0),
      offset: optional(int, 0),
      sort: optional(text),
      customfieldname: optional(text),
      customfieldvalue: optional(text),
      searchvalue: optional(text),
    },
    ({ classification, customfieldname, customfieldvalue }, context) => ({
      courses: coursesOf(context)
        .filter(
          ({ id }) =>
            classification !== 'customfield' || (customfieldname === PLACE_FIELD && customfieldvalue === placeOf(id)),
        )
        .map((course) => describeCourse(course, context)),
      nextoffset: 0,
    }),
  ),

  core_course_get_recent_courses: siteFunction(
    { userid: optional(int), limit: optional(int, 0), offset: optional(int, 0), sort: optional(text) },
    ({ limit, offset }, context) =>
      coursesOf(context)
        .map((course) => ({ ...describeOwnCourse(course, context), hasprogress: true }))
        .filter(({ lastaccess }) => lastaccess)
        .sort((a, b) => b.lastaccess! - a.lastaccess!)
        .slice(offset, limit ? offset + limit : undefined),
  ),

  core_course_set_favourite_courses: siteFunction(
    {
      courses: listOf(recordOf({ id: int, favourite: flag })),
    },
    ({ courses: changed }, context) => {
      // Changes apply one after the other, so the last one wins if a course is listed twice.
      // Adding a favourite again, or removing one that is not there, changes nothing.
      for (const { id, favourite } of changed) {
        const own = context.site.state(favourites);
        const key = keyOf(context.user, findCourse(id, context));
        if (favourite) own.add(key);
        else own.delete(key);
      }
      return null;
    },
  ),

  core_course_get_user_navigation_options: siteFunction({ courseids: listOf(int) }, ({ courseids }, context) => ({
    courses: courseids
      .map((id) => findCourse(id, context))
      .map((course) => {
        const isTeacher = teaches(context.user, course);
        // Teachers count as participants even if isEnrolled does not include them.
        const isIn = isEnrolled(context.user, course) || isTeacher;
        const forAll = { badges: true, blogs: true, tags: true, search: true, calendar: true };
        return {
          id: course.id,
          options: describeOptions({
            participants: isIn,
            grades: isIn,
            competencies: isIn,
            notes: isTeacher,
            ...forAll,
          }),
        };
      }),
    warnings: [],
  })),

  core_course_get_user_administration_options: siteFunction({ courseids: listOf(int) }, ({ courseids }, context) => ({
    courses: courseids
      .map((id) => findCourse(id, context))
      .map((course) => {
        // One right decides all five options: whoever teaches the course has them, others see them
        // as unavailable.
        const mayChange = teaches(context.user, course);
        const names = ['update', 'filters', 'reports', 'backup', 'gradebook'];
        return { id: course.id, options: names.map((name) => ({ name, available: mayChange })) };
      }),
    warnings: [],
  })),

  core_my_view_page: siteFunction({ page: oneOf('dashboard', 'my') }, () => null),
};
