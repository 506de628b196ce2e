import { enterCourse, teaches } from './course-access';
import { setCompletion, trackedModules } from './data/completion';
import { contentArea } from './data/course-files';
import type { SiteCourse, SiteModule } from './data/courses';
import { toHtml } from './escape';
import { type CallContext, type SiteFunction, siteFunction } from './function';
import { int, listOf, optional } from './parameters';
import { missingRecord } from './refusal';

/** Helpers for the functions of simple activities. */

/** The activity with this instance id. Fails if the user can't see it. */
export function enterActivity(
  modname: string,
  instance: number,
  context: CallContext,
): { course: SiteCourse; module: SiteModule } {
  for (const course of context.site.courses) {
    const module = course.sections
      .flatMap(({ modules }) => modules)
      .find((candidate) => candidate.modname === modname && candidate.instance === instance);
    if (module) return { course: enterCourse(course.id, context), module };
  }
  throw missingRecord(modname);
}

/**
 * Answers all activities of one type in some courses, like all functions named "mod_…_by_courses".
 *
 * @param describe Returns the members that only this type of activity has. The activity's `record` overrides them.
 */
export function byCourses(
  modname: string,
  list: string,
  describe: (module: SiteModule, context: CallContext) => object = () => ({}),
): SiteFunction {
  return siteFunction({ courseids: optional(listOf(int), []) }, ({ courseids }, context) => ({
    [list]: courseids
      .map((id) => enterCourse(id, context))
      .flatMap((course) =>
        course.sections
          .flatMap(({ modules }) => modules)
          .filter((module) => module.modname === modname && (!module.isHidden || teaches(context.user, course)))
          .map((module) => ({
            id: module.instance,
            coursemodule: module.id,
            course: course.id,
            name: toHtml(module.name),
            intro: (module.description ?? '').replaceAll('@@PLUGINFILE@@/', context.fileUrl(contentArea(module))),
            introformat: 1,
            introfiles: describeIntroFiles(module, context),
            ...describe(module, context),
            ...module.record,
          })),
      ),
    warnings: [],
  }));
}

/** The files in the description of an activity. */
function describeIntroFiles(module: SiteModule, { site, fileUrl }: CallContext): object[] {
  const names = [...(module.description ?? '').matchAll(/@@PLUGINFILE@@\/([^"]+)/g)].map(([, name]) =>
    decodeURIComponent(name),
  );
  return names.map((name) => site.files.describe(contentArea(module) + name, fileUrl));
}

/**
 * Makes a function that records that a user has viewed an activity.
 *
 * @param idName Name of the parameter with the instance id.
 * @param more Names of further parameters with ids, which are optional.
 */
export function view(modname: string, idName: string, ...more: string[]): SiteFunction {
  const further = Object.fromEntries(more.map((name) => [name, optional(int)]));
  return siteFunction({ [idName]: int, ...further }, ({ [idName]: id }, context) => {
    const { course, module } = enterActivity(modname, Number(id), context);
    const { completion } = module;
    const isDone = Array.isArray(completion) && completion.every((rule) => rule === 'View');
    if (isDone && trackedModules(course).includes(module)) setCompletion(context.site, context.user, module, true);
    return { status: true, warnings: [] };
  });
}
