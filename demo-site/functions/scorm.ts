/*
 * Answers calls about SCORM packages: their descriptions, their parts, and the tracks that users
 * leave in them. Calls name either an activity or a part, and enterPart finds the activity that
 * belongs to a part. Tracks are written into the maps that attemptsOf hands out, one per attempt,
 * with a map of elements for each part inside. Saving them can also complete the activity.
 */
import type { AddonModScormGetScormsByCoursesWSResponse, AddonModScormRecord } from '@/addons/mod/scorm/types';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { setCompletion, trackedModules } from '../data/completion';
import { timeOf } from '../data/dates';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { invalidParameter, SiteRefusal } from '../refusal';
import { attemptsOf, isComplete, partsOf } from '../scorm/attempts';
import { describePackage, describePart, describeUserData } from '../scorm/descriptions';

/** The members that sites send before a package is open. All others are left out until then. */
const ALWAYS_TOLD = ['id', 'coursemodule', 'course', 'name', 'intro', 'introformat', 'introfiles'];

/**
 * The site's own clock in whole seconds, the unit in which opening times are compared.
 */
const now = ({ site }: CallContext): number => Math.floor(site.now() / 1000);

/**
 * The complete records, before anything is withheld. The function for the app wraps this one and
 * shortens the records of packages that have not opened.
 */
const packages = byCourses('scorm', 'scorms', (module, context) => ({
  ...describePackage(module, context),
  timeopen: timeOf(module, 'Opens'),
}));

/** The activity whose package has the part with this id. */
function enterPart(scoid: number, context: CallContext) {
  // Ids of parts contain the id of their activity: part 1203 belongs to activity 12.
  const found = enterActivity('scorm', Math.floor(scoid / 100), context);
  // The division alone would accept any number from 1200 to 1299, so the part must really be in
  // the package.
  if (!partsOf(found.module).some(({ id }) => id === scoid))
    throw new SiteRefusal('cannotfindsco', 'Could not find SCO');
  return found;
}

export const scorm: SiteFunctions = {
  mod_scorm_get_scorms_by_courses: {
    isOpen: false,
    run(params, context) {
      if (packages.isOpen) throw invalidParameter('This function needs a token');
      const { scorms } = packages.run(params, context) as AddonModScormGetScormsByCoursesWSResponse;
      // A package without an opening time counts as 0 and is never withheld. One that opens at
      // this very second is already open.
      const isWithheld = ({ timeopen = 0 }: AddonModScormRecord): boolean => timeopen > now(context);
      // Warnings are built from the full records, since the shortened ones no longer have the
      // timeopen that the test and the message need.
      return {
        scorms: scorms.map((record) =>
          isWithheld(record)
            ? Object.fromEntries(Object.entries(record).filter(([name]) => ALWAYS_TOLD.includes(name)))
            : record,
        ),
        options: [{ name: 'scormstandard', value: '0' }],
        warnings: scorms.filter(isWithheld).map(({ id, timeopen = 0 }) => ({
          item: 'scorm',
          itemid: id,
          warningcode: '1',
          message: `Sorry, this activity is not available until ${new Date(timeopen * 1000).toLocaleDateString('en', { dateStyle: 'long' })}`,
        })),
      };
    },
  },

  mod_scorm_get_scorm_scoes: siteFunction(
    { scormid: int, organization: optional(text, '') },
    ({ scormid, organization }, context) => ({
      scoes: partsOf(enterActivity('scorm', scormid, context).module)
        .map(describePart)
        .filter((part) => !organization || part.organization === organization),
      warnings: [],
    }),
  ),

  mod_scorm_get_scorm_user_data: siteFunction({ scormid: int, attempt: int }, ({ scormid, attempt }, context) => ({
    data: describeUserData(enterActivity('scorm', scormid, context).module, attempt, context.user, context.site),
    warnings: [],
  })),

  mod_scorm_get_scorm_attempt_count: siteFunction(
    { scormid: int, userid: int, ignoremissingcompletion: optional(flag) },
    ({ scormid, userid }, context) => {
      const { course, module } = enterActivity('scorm', scormid, context);
      // Users may count their own attempts, and teachers those of others too.
      if (userid !== context.user.id && !teaches(context.user, course))
        throw new SiteRefusal('nopermissions', 'You can’t see what others do.');
      return { attemptscount: attemptsOf(context.site, { id: userid }, module).length, warnings: [] };
    },
  ),

  mod_scorm_get_scorm_access_information: siteFunction({ scormid: int }, ({ scormid }, context) => {
    // Teachers see the report but can't skip the view page; for all others it is the other way
    // round.
    const isTeacher = teaches(context.user, enterActivity('scorm', scormid, context).course);
    return { cansavetrack: true, canskipview: !isTeacher, canviewreport: isTeacher, canviewscores: true, warnings: [] };
  }),

  mod_scorm_insert_scorm_tracks: siteFunction(
    { scoid: int, attempt: int, tracks: listOf(recordOf({ element: text, value: text })) },
    ({ scoid, attempt: number, tracks }, context) => {
      const { site, user } = context;
      const { course, module } = enterPart(scoid, context);
      // The list of attempts, where attempt 1 is at index 0. New entries are put straight into it,
      // so it has to be the stored list and not a copy.
      const all = attemptsOf(site, user, module);
      // At most one new attempt can be started, directly after the last. With two attempts, the
      // numbers 1 to 3 are accepted, so the list never gets gaps.
      if (number < 1 || number > all.length + 1) throw invalidParameter(`There is no attempt ${number}`);
      // Creates the attempt when its first tracks arrive and stores it in the list in the same
      // step.
      const attempt = (all[number - 1] ??= new Map());
      // Tracks from earlier calls stay, and the new ones are merged into them.
      const values = attempt.get(scoid) ?? new Map<string, string>();
      attempt.set(scoid, values);
      // A later value replaces an earlier one, except for the start time, which keeps the first
      // value that was sent for this part.
      for (const { element, value } of tracks)
        if (element !== 'x.start.time' || !values.has(element)) values.set(element, value);

      // Replaces the previous entry for tracks, so that there is one with the latest time, and
      // leaves other updates alone.
      module.updates = [
        ...(module.updates ?? []).filter(({ name }) => name !== 'tracks'),
        { name: 'tracks', time: now(context) },
      ];
      // Comes after the tracks are stored, because isComplete looks at the attempt with the new
      // values. Completion is only ever set here, not taken back.
      if (Array.isArray(module.completion) && isComplete(module, attempt) && trackedModules(course).includes(module))
        setCompletion(site, user, module, true);
      // Ids made up from the part and the position in the call: two tracks for part 1203 get
      // 120300 and 120301.
      return { trackids: tracks.map((_, index) => scoid * 100 + index), warnings: [] };
    },
  ),

  mod_scorm_view_scorm: view('scorm', 'scormid'),
  mod_scorm_launch_sco: siteFunction({ scormid: int, scoid: int }, ({ scoid }, context) => {
    // Refuses ids that belong to no part; the activity that it returns is not needed.
    enterPart(scoid, context);
    return { status: true, warnings: [] };
  }),
};
