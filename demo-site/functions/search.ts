/*
 * Searches courses, people, activities and forum posts by plain text. For each request, entriesFor
 * gathers all that the user may find, and the search function then filters these entries by words,
 * areas, courses and contexts before it cuts out a page. No index is kept, so changes to the site
 * show up at the next search.
 */
import { isEnrolled } from '../course-access';
import type { SiteCourse, SiteModule } from '../data/courses';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { findablePosts } from '../forums/findable-posts';
import { int, listOf, optional, recordOf, text } from '../parameters';

const PAGE_LENGTH = 10;
/**
 * Shared by the areas of activities and of forum posts, which makes them one category.
 */
const CONTENT = { categoryid: 'core-course-content', categoryname: 'Course content' };
/**
 * The areas that the app can offer as filters. Their ids must equal the area of the entries, or
 * choosing one would find nothing: a quiz has "mod_quiz-activity" in both places.
 */
const AREAS = [
  { id: 'core_course-course', name: 'Courses', categoryid: 'core-courses', categoryname: 'Courses' },
  { id: 'core_user-user', name: 'Users', categoryid: 'core-users', categoryname: 'Users' },
  ...[
    'assign',
    'bigbluebuttonbn',
    'book',
    'chat',
    'choice',
    'data',
    'feedback',
    'folder',
    'forum',
    'glossary',
    'h5pactivity',
    'imscp',
    'label',
    'lesson',
    'lti',
    'page',
    'quiz',
    'resource',
    'scorm',
    'survey',
    'url',
    'wiki',
    'workshop',
  ].map((name) => ({ id: `mod_${name}-activity`, name: `${name} - activity information`, ...CONTENT })),
  { id: 'mod_forum-post', name: 'Forum - posts', ...CONTENT },
];

const filters = optional(recordOf({ courseids: optional(listOf(int)), areaids: optional(listOf(text)) }));
/**
 * Same as filters, but results can also be limited to contexts.
 */
const resultFilters = optional(
  recordOf({ courseids: optional(listOf(int)), areaids: optional(listOf(text)), contextids: optional(listOf(int)) }),
);

/** Something that the search can find. */
export interface Entry {
  /**
   * Component and area name, joined by one hyphen. The search splits it there again, so neither
   * half may contain another hyphen.
   */
  area: string;
  /** Text in which the search terms are looked up. */
  words: string;
  /**
   * Missing for people, who belong to no single course. A filter by courses therefore leaves them
   * out.
   */
  courseId?: number;
  /**
   * The three entry builders below don't set this, so a filter by contexts drops courses, people
   * and activities.
   */
  contextId?: number;
  /**
   * Goes into the answer unchanged, with the two halves of the area added.
   */
  result: {
    itemid: number;
    title: string;
    content: string;
    docurl: string;
    coursefullname?: string;
    userfullname?: string;
    iconurl?: string;
  };
}

/**
 * The search looks at the plain name while the title is escaped, so a query with "&" matches the
 * name and not its HTML form.
 */
function courseEntry(course: SiteCourse, { site }: CallContext): Entry {
  const { id, fullname, summary } = course;
  const docurl = `${site.url}/course/view.php?id=${id}`;
  return {
    area: 'core_course-course',
    words: fullname,
    courseId: id,
    result: { itemid: id, title: toHtml(fullname), content: summary, docurl, coursefullname: toHtml(fullname) },
  };
}

/**
 * Only the name can be searched; the content is left empty.
 */
function personEntry(person: SiteUser, { site }: CallContext): Entry {
  const { id } = person;
  const name = fullName(person);
  return {
    area: 'core_user-user',
    words: name,
    result: { itemid: id, title: name, content: '', docurl: `${site.url}/user/profile.php?id=${id}` },
  };
}

function moduleEntry(
  { id, modname, name, description = '' }: SiteModule,
  course: SiteCourse,
  { site }: CallContext,
): Entry {
  // Images are cut from the content that is shown, while the rest of the description keeps its
  // HTML. The words take in the name and the description, so a term in either one finds the
  // activity.
  return {
    area: `mod_${modname}-activity`,
    words: `${name} ${description}`,
    courseId: course.id,
    result: {
      itemid: id,
      title: toHtml(name),
      content: description.replace(/<img[^>]*>/g, ''),
      docurl: `${site.url}/mod/${modname}/view.php?id=${id}`,
      coursefullname: toHtml(course.fullname),
      iconurl: `${site.url}/theme/image.php/boost/${modname}/1/monologo?filtericon=1`,
    },
  };
}

/** Everything that the search can find for a user, in the order of the results. */
function entriesFor(context: CallContext): Entry[] {
  const { site, user } = context;
  const courses = site.courses.filter((course) => isEnrolled(user, course));
  // People are found if they share at least one course with the user, and hidden activities are
  // skipped. The order matters, since results are not sorted later: courses, people, activities,
  // then posts.
  return [
    ...courses.map((course) => courseEntry(course, context)),
    ...site.users
      .filter((person) => courses.some((course) => isEnrolled(person, course)))
      .map((person) => personEntry(person, context)),
    ...courses.flatMap((course) =>
      course.sections.flatMap(({ modules }) =>
        modules.filter(({ isHidden }) => !isHidden).map((module) => moduleEntry(module, course, context)),
      ),
    ),
    ...findablePosts(courses, context),
  ];
}

export const search: SiteFunctions = {
  core_search_get_results: siteFunction(
    { query: text, page: int, filters: resultFilters },
    ({ query, page, filters: wanted }, context) => {
      // Upper and lower case are the same, and the query must occur as one piece, so "history
      // ancient" does not find "Ancient history". A filter that is not given lets everything
      // through, but an empty list matches nothing. Entries without a course or context are
      // compared as 0.
      const found = entriesFor(context).filter(
        ({ area, words, courseId, contextId }) =>
          words.toLowerCase().includes(query.toLowerCase()) &&
          (wanted?.areaids?.includes(area) ?? true) &&
          (wanted?.courseids?.includes(courseId ?? 0) ?? true) &&
          (wanted?.contextids?.includes(contextId ?? 0) ?? true),
      );
      // The total counts all matches, not just those on the page. Page 0 holds the first ten.
      return {
        totalcount: found.length,
        results: found.slice(page * PAGE_LENGTH, (page + 1) * PAGE_LENGTH).map(({ area, result }) => {
          // "mod_forum-post" gives the component "mod_forum" and the area "post".
          const [componentname, areaname] = area.split('-');
          return { ...result, componentname, areaname };
        }),
      };
    },
  ),

  core_search_get_search_areas_list: siteFunction({ cat: optional(text) }, () => ({ areas: AREAS })),

  core_search_view_results: siteFunction({ query: text, filters, page: optional(int) }, () => ({
    status: true,
    warnings: [],
  })),
};
