import type { SiteCourse, SiteModule, SiteSection } from '../data/courses';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, oneOf, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';

export const describeCourse = (course: SiteCourse, { fileUrl, site }: CallContext) => ({
  id: course.id,
  fullname: course.fullname,
  displayname: course.fullname,
  shortname: course.shortname,
  summary: course.summary,
  summaryformat: 1,
  categoryid: 1,
  categoryname: course.category,
  format: course.format,
  maxbytes: 10 * 1024 * 1024,
  overviewfiles: course.picture ? [site.files.describe(course.picture, fileUrl)] : [],
  contacts: course.teachers.map((name) => site.user(name)).map((user) => ({ id: user.id, fullname: fullName(user) })),
  enrollmentmethods: ['manual'],
  customfields: [],
  courseformatoptions: [],
});

const describeModule = ({ course, section, module }: { course: SiteCourse; section: SiteSection; module: SiteModule }) => ({
  cm: {
    id: module.id,
    course: course.id,
    section: section.id,
    sectionnum: course.sections.indexOf(section),
    instance: module.instance,
    module: 1,
    modname: module.modname,
    name: module.name,
    groupmode: module.groupmode ?? 0,
    visible: 1,
  },
  warnings: [],
});

export const course: SiteFunctions = {
  core_course_get_courses_by_field: siteFunction(
    { field: optional(oneOf('', 'id', 'ids', 'shortname', 'category'), ''), value: optional(text, '') },
    ({ field, value }, context) => {
      const matches = ({ id, shortname }: SiteCourse): boolean => {
        if (field === 'id' || field === 'ids') return value.split(',').includes(String(id));
        return field === 'shortname' ? shortname === value : true;
      };
      return { courses: context.site.courses.filter(matches).map((found) => describeCourse(found, context)), warnings: [] };
    },
  ),

  core_course_get_course_module: siteFunction({ cmid: int }, ({ cmid }, { site }) => describeModule(site.module(cmid))),

  core_course_get_course_module_by_instance: siteFunction({ module: text, instance: int }, ({ module: modname, instance }, { site }) => {
    const found = site.courses.flatMap(({ sections }) => sections).flatMap(({ modules }) => modules)
      .find((module) => module.modname === modname && module.instance === instance);
    if (!found) throw new SiteRefusal('invalidcoursemodule', 'Invalid course module ID');
    return describeModule(site.module(found.id));
  }),
};
