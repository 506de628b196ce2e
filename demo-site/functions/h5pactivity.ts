/*
 * Answers the app's calls about H5P activities: settings and package files, what the user may do,
 * and attempts with their results. The handlers for attempts get the course and module from
 * enterActivity, check the user's role, then filter the full list from attemptsOf, and
 * describeUser shapes it per user. The one thing written here is the exported package, which
 * exportPackage adds to the site's file store when it is first needed and finds there afterwards.
 */
import type {
  AddonModH5PActivityAttemptResults,
  AddonModH5PActivityUserAttempts,
} from '@/addons/mod/h5pactivity/types';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { contentArea } from '../data/course-files';
import type { SiteModule } from '../data/courses';
import { attemptsOf } from '../data/h5p-attempts';
import { tapPackage } from '../data/practice/h5p-packages';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, listOf, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/**
 * Base values for an activity. settingsOf lays the module's record over them, so a record with
 * grademethod 0 wins over the 1 here.
 */
const DEFAULTS = {
  displayoptions: 15,
  enabletracking: 1,
  grademethod: 1,
  enablesavestate: 1,
  savestatefreq: 2,
  reviewmode: 1,
};
/**
 * The record is spread last so that its keys win. A module without a record gets the plain
 * defaults, as spreading undefined adds nothing.
 */
const settingsOf = ({ record }: SiteModule): typeof DEFAULTS & { hidesSize?: boolean } => ({ ...DEFAULTS, ...record });

/** The package in the form that the app downloads. As on real sites, it is only created at the first request. */
export function exportPackage(path: string, { site, fileUrl }: Pick<CallContext, 'site' | 'fileUrl'>) {
  // The path must start with a slash: '/12/other/a.h5p' splits into '', '12', 'other' and 'a.h5p',
  // and the empty first part is skipped.
  const [, contextId, component] = path.split('/');
  const source = site.files.get(path);
  if (!source) throw new SiteRefusal('h5pfilenotfound', 'The H5P file was not found.');
  // A path that is already in core_h5p is its own target. Otherwise the context and the file name
  // are kept, so '/12/other/a.h5p' becomes '/12/core_h5p/export/a.h5p'.
  const target =
    component === 'core_h5p' ? path : `/${contextId}/core_h5p/export/${path.slice(path.lastIndexOf('/') + 1)}`;
  // An existing export is left as it is, which makes repeated calls harmless. A source of size 0
  // has no content to copy, so a package from tapPackage takes its place.
  if (!site.files.get(target)) site.files.add(target, source.content.size ? source.content : tapPackage());
  return site.files.describe(target, fileUrl);
}

function describeFiles(module: SiteModule, context: CallContext): object {
  // The first file name that ends in .h5p counts. A module without files gives undefined here, and
  // the answer is then an empty package list with no deployedfile.
  const [name] = Object.keys(module.files ?? {}).filter((file) => file.endsWith('.h5p'));
  const path = contentArea(module) + name;
  if (!name) return { package: [] };
  const deployedfile = exportPackage(path, context);
  // hidesSize changes the filesize in a copy of the description only; the stored file keeps its
  // real size.
  return {
    package: [context.site.files.describe(path, context.fileUrl)],
    deployedfile: settingsOf(module).hidesSize ? { ...deployedfile, filesize: 0 } : deployedfile,
  };
}

/**
 * Works on a copy, so the given attempt keeps its results. A key that is undefined is left out
 * when the answer is written as JSON.
 */
const withoutResults = (attempt: AddonModH5PActivityAttemptResults) => ({ ...attempt, results: undefined });

function describeUser(
  userid: number,
  module: SiteModule,
  all: AddonModH5PActivityAttemptResults[],
): AddonModH5PActivityUserAttempts {
  const attempts = all.filter((attempt) => attempt.userid === userid).map(withoutResults);
  // The array is copied because sort works in place and attempts must keep its order. Raw scores
  // of 3, 8 and 8 give the first 8, as the sort is stable; no attempts give an empty list.
  const best = [...attempts]
    .sort((a, b) => b.rawscore - a.rawscore)
    .slice(0, 1)
    .map((attempt) => ({ ...attempt }));
  // Without a grade method or without attempts, the spread of false adds nothing and the scored
  // key is missing altogether.
  const isGraded = settingsOf(module).grademethod > 0 && best.length > 0;
  return { userid, attempts, ...(isGraded && { scored: { title: 'Highest attempt', attempts: best } }) };
}

/** @throws SiteRefusal If a student wants to see the attempts of others. */
function checkMayReview(userIds: number[], isTeacher: boolean, { user }: CallContext): void {
  // A single foreign id refuses the whole call. An empty list passes.
  if (!isTeacher && userIds.some((id) => id !== user.id))
    throw new SiteRefusal('nopermissiontoviewattempts', 'You can’t see the attempts of others.');
}

export const h5pactivity: SiteFunctions = {
  mod_h5pactivity_get_h5pactivities_by_courses: byCourses('h5pactivity', 'h5pactivities', (module, context) => ({
    ...DEFAULTS,
    context: module.id,
    ...describeFiles(module, context),
    intro: (module.description ?? '').replaceAll('@@SITE@@', context.site.url),
  })),

  mod_h5pactivity_get_h5pactivity_access_information: siteFunction(
    { h5pactivityid: int },
    ({ h5pactivityid }, context) => {
      const { course, module } = enterActivity('h5pactivity', h5pactivityid, context);
      // Reviewing and submitting exclude each other: a teacher can only review, and a student can
      // submit only while tracking is on.
      const isTeacher = teaches(context.user, course);
      return {
        canview: true,
        canreviewattempts: isTeacher,
        cansubmit: !isTeacher && !!settingsOf(module).enabletracking,
        warnings: [],
      };
    },
  ),

  mod_h5pactivity_get_user_attempts: siteFunction(
    {
      h5pactivityid: int,
      sortorder: optional(text),
      page: optional(int, 0),
      perpage: optional(int, 0),
      firstinitial: optional(text),
      lastinitial: optional(text),
    },
    ({ h5pactivityid, page, perpage }, context) => {
      const { course, module } = enterActivity('h5pactivity', h5pactivityid, context);
      // Any student is refused here, as the list covers the whole course. Students get their own
      // attempts from mod_h5pactivity_get_attempts.
      if (!teaches(context.user, course))
        throw new SiteRefusal('nopermissiontoviewattempts', 'You can’t see the attempts of others.');
      const ids = course.students.map((username) => context.site.user(username).id);
      // Pages count from 0: page 1 with perpage 10 takes the students at 10 to 19. A perpage of 0
      // gives everybody.
      const shown = perpage ? ids.slice(page * perpage, (page + 1) * perpage) : ids;
      const all = attemptsOf(context.site, course, module);
      return {
        activityid: h5pactivityid,
        usersattempts: shown.map((id) => describeUser(id, module, all)),
        warnings: [],
      };
    },
  ),

  mod_h5pactivity_get_attempts: siteFunction(
    { h5pactivityid: int, userids: optional(listOf(int), []) },
    ({ h5pactivityid, userids }, context) => {
      const { course, module } = enterActivity('h5pactivity', h5pactivityid, context);
      // No ids means the caller's own attempts, which checkMayReview lets through for students
      // too.
      const ids = userids.length ? userids : [context.user.id];
      checkMayReview(ids, teaches(context.user, course), context);
      const all = attemptsOf(context.site, course, module);
      return { activityid: h5pactivityid, usersattempts: ids.map((id) => describeUser(id, module, all)), warnings: [] };
    },
  ),

  mod_h5pactivity_get_results: siteFunction(
    { h5pactivityid: int, attemptids: optional(listOf(int), []) },
    ({ h5pactivityid, attemptids }, context) => {
      const { course, module } = enterActivity('h5pactivity', h5pactivityid, context);
      // The owners are known only once the attempts are found, so the check has to come after this
      // line. Unknown ids don't refuse the call but lead to a warning.
      const found = attemptsOf(context.site, course, module).filter(({ id }) => attemptids.includes(id));
      checkMayReview(
        found.map(({ userid }) => userid),
        teaches(context.user, course),
        context,
      );
      // One warning stands for all missing attempts: asking for three ids and finding one still
      // gives a single entry.
      const warnings =
        found.length < attemptids.length ? [{ warningcode: '1', message: 'There is no such attempt.' }] : [];
      return { activityid: h5pactivityid, attempts: found, warnings };
    },
  ),

  mod_h5pactivity_view_h5pactivity: view('h5pactivity', 'h5pactivityid'),
  mod_h5pactivity_log_report_viewed: view('h5pactivity', 'h5pactivityid', 'userid', 'attemptid'),
};
