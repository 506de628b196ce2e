/*
 * Serves the learning plans and competencies of users and courses from fixed data tables, combined
 * with the site's users, courses and modules. Functions that show someone's ratings first check
 * with maySee, directly or through openPlan, that the caller is that user, an administrator or a
 * teacher of theirs. The describing helpers then turn table entries into the app's types, with
 * describeRating as the one source for grades and proficiency. Summaries come from summarise
 * without a rating, which each caller adds under the key that fits its page. Nothing is stored:
 * the functions for viewing only check and answer true.
 */
import type {
  AddonCompetencyDataForCourseCompetenciesPage,
  AddonCompetencyDataForPlanPage,
  AddonCompetencyEvidence,
  AddonCompetencyPlan,
  AddonCompetencySummary,
  AddonCompetencyUserCompetency,
  AddonCompetencyUserCompetencySummary,
} from '@/addons/competency/types';
import { enterCourse, teaches } from '../course-access';
import {
  COMPETENCIES,
  COURSE_COMPETENCIES,
  FRAMEWORKS,
  PLANS,
  PROFICIENT,
  RATINGS,
  SCALE,
  type SiteCompetency,
  type SiteEvidence,
  type SitePlan,
} from '../data/competency';
import type { SiteCourse } from '../data/courses';
import type { SiteUser } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';
import { describeUser } from './user';

const DAY = 86400;
/**
 * The plan status that decides under which key ratings are sent and which of the two viewing
 * functions accepts the plan.
 */
const COMPLETE = 2;
/**
 * Whole seconds, the unit of all times and offsets here.
 */
const now = (): number => Math.floor(Date.now() / 1000);

/**
 * Only builds the error; callers have to throw it.
 */
const refusal = (): SiteRefusal =>
  new SiteRefusal(
    'nopermissions',
    'Sorry, but you do not currently have permissions to do that (View learning plans).',
  );

/**
 * Never returns undefined, so callers can use the result directly. It takes a single parameter and
 * can thus be passed to map as it is.
 */
function findCompetency(competencyId: number): SiteCompetency {
  const found = COMPETENCIES.find(({ id }) => id === competencyId);
  if (!found) throw missingRecord('competency');
  return found;
}

/**
 * Whether the caller can see the competencies of a user. This is allowed for users themselves and for their teachers.
 */
const maySee = (user: SiteUser, { site, user: caller }: CallContext): boolean =>
  caller.id === user.id ||
  !!caller.isAdmin ||
  site.courses.some((course) => teaches(caller, course) && course.students.includes(user.username));

/**
 * The way to a plan by its id. An unknown plan is reported before rights are checked, and whoever
 * gets a result may see the owner's data.
 */
function openPlan(planId: number, context: CallContext): { plan: SitePlan; owner: SiteUser } {
  const plan = PLANS.find(({ id }) => id === planId);
  if (!plan) throw missingRecord('competency_plan');
  const owner = context.site.user(plan.owner);
  if (!maySee(owner, context)) throw refusal();
  return { plan, owner };
}

/**
 * The due date is stored in days from now, so plans keep their distance as time passes: 7 becomes
 * now plus 604,800 seconds. Only undefined means no due date and gives 0, whereas a stored 0 means
 * due right now.
 */
const describePlan = (
  { id, name, description, status, due, template }: SitePlan,
  owner: SiteUser,
  { site }: CallContext,
): AddonCompetencyPlan => ({
  id,
  name: toHtml(name),
  description,
  userid: owner.id,
  status,
  duedate: due === undefined ? 0 : now() + due * DAY,
  ...(template && { template: { shortname: toHtml(template) } }),
  url: `${site.url}/admin/tool/lp/plan.php?id=${id}`,
});

/**
 * Grades count from 1, so grade 2 is SCALE[1], and 0 stands for not rated. In that case
 * proficiency is null, which differs from false for a grade below PROFICIENT. Users or
 * competencies without an entry in RATINGS are treated as not rated and not under review.
 */
function describeRating({ id: userid, username }: SiteUser, { id }: SiteCompetency): AddonCompetencyUserCompetency {
  const { grade = 0, review = 0 } = RATINGS[username]?.[id] ?? {};
  return {
    userid,
    status: review,
    proficiency: grade ? grade >= PROFICIENT : null,
    gradename: grade ? SCALE[grade - 1] : '',
  };
}

/**
 * The short name is plain text and gets escaped, while the description is passed on unchanged.
 */
const toRecord = ({ id, shortname, idnumber, description }: SiteCompetency) => ({
  id,
  shortname: toHtml(shortname),
  idnumber,
  description,
});

function describePath(
  { framework: frameworkId, parent }: SiteCompetency,
  { site, user }: CallContext,
): AddonCompetencySummary['comppath'] {
  // Relies on the tables being consistent: a competency whose framework isn't in FRAMEWORKS makes
  // this line throw.
  const { id, name, isOpen } = FRAMEWORKS.find((framework) => framework.id === frameworkId)!;
  // Only the direct parent is looked up, so the path has at most one ancestor, however deep the
  // competency lies.
  const above = parent ? findCompetency(parent) : undefined;
  return {
    framework: { id, name: toHtml(name) },
    ancestors: above ? [{ id: above.id, name: toHtml(above.shortname) }] : [],
    showlinks: isOpen || !!user.isAdmin,
    pluginbaseurl: `${site.url}/admin/tool/lp`,
    pagecontextid: 1,
  };
}

/**
 * Turns one stored entry into the app's form. Absent texts become null and a missing grade an
 * empty name, but actionuser is left out altogether if nobody is recorded as having acted.
 */
function describeEvidence(
  { identifier, about, description = '', by, grade, note, daysAgo }: SiteEvidence,
  id: number,
  context: CallContext,
): AddonCompetencyEvidence {
  return {
    id,
    description,
    descidentifier: identifier ?? null,
    desca: about ?? null,
    note: note ?? null,
    gradename: grade ? SCALE[grade - 1] : '',
    timemodified: now() - daysAgo * DAY,
    ...(by && { actionuser: describeUser(context.site.user(by), context) }),
  };
}

/**
 * Leaves out the user's rating, because its key depends on the page: callers add usercompetency,
 * usercompetencyplan or usercompetencycourse.
 */
function summarise(
  user: SiteUser,
  competency: SiteCompetency,
  context: CallContext,
): AddonCompetencyUserCompetencySummary {
  const related = (competency.related ?? []).map(findCompetency);
  const { evidence = [] } = RATINGS[user.username]?.[competency.id] ?? {};
  // Evidence has no id of its own, so one is derived from the competency and the position: the
  // third entry of competency 7 gets 702. These ids stay distinct as long as a competency has at
  // most 100 entries per user.
  return {
    user: describeUser(user, context),
    evidence: evidence.map((entry, index) => describeEvidence(entry, competency.id * 100 + index, context)),
    competency: {
      competency: toRecord(competency),
      comppath: describePath(competency, context),
      hasrelatedcompetencies: related.length > 0,
      relatedcompetencies: related.map(toRecord),
    },
  };
}

/** The activities of a course that belong to a competency. */
const activitiesOf = ({ id }: SiteCourse, { id: competencyId }: SiteCompetency, { site }: CallContext) =>
  (COURSE_COMPETENCIES[id]?.[competencyId] ?? [])
    .map((moduleId) => site.module(moduleId).module)
    .map(({ id: cmid, modname, name }) => ({
      id: cmid,
      name: toHtml(name),
      url: `${site.url}/mod/${modname}/view.php?id=${cmid}`,
      iconurl: `${site.url}/theme/image.php/boost/${modname}/1/monologo?filtericon=1`,
    }));

/**
 * Mixes two views: the number of proficient competencies and the plans are those of the caller,
 * while the least proficient competencies are judged over all students of the course.
 */
function describeCourse(course: SiteCourse, context: CallContext): AddonCompetencyDataForCourseCompetenciesPage {
  const { site, user } = context;
  const isTeacher = teaches(user, course);
  // Object keys are strings, so they are turned back into numbers before the lookup, which
  // compares strictly.
  const competencies = Object.keys(COURSE_COMPETENCIES[course.id] ?? {}).map((id) => findCompetency(Number(id)));
  // Someone without a rating has null here and counts as not proficient.
  const isProficient = (person: SiteUser, competency: SiteCompetency): boolean =>
    !!describeRating(person, competency).proficiency;
  const proficient = competencies.filter((competency) => isProficient(user, competency)).length;
  // A competency is lacking if fewer than half of the students are proficient. With 4 students, 1
  // is too few but 2 are enough. A course without students lists none, since 0 < 0 is false.
  const lacking = competencies.filter(
    (competency) =>
      course.students.filter((name) => isProficient(site.user(name), competency)).length < course.students.length / 2,
  );
  // Teachers get no rating of their own in the entries, and the percentage is 0 for a course
  // without competencies, which avoids dividing by zero.
  return {
    competencies: competencies.map((competency) => ({
      competency: toRecord(competency),
      comppath: describePath(competency, context),
      coursemodules: activitiesOf(course, competency, context),
      ruleoutcomeoptions: ['Do nothing', 'Attach evidence', 'Complete the competency'].map((text, index) => ({
        text,
        selected: index === 1,
      })),
      plans: PLANS.filter((plan) => plan.owner === user.username && plan.competencies.includes(competency.id)).map(
        (plan) => describePlan(plan, user, context),
      ),
      ...(!isTeacher && { usercompetencycourse: describeRating(user, competency) }),
    })),
    cangradecompetencies: isTeacher,
    canmanagecoursecompetencies: isTeacher,
    settings: { pushratingstouserplans: course.id === 2 },
    statistics: {
      competencycount: competencies.length,
      proficientcompetencycount: proficient,
      canbegradedincourse: !isTeacher,
      canmanagecoursecompetencies: isTeacher,
      proficientcompetencypercentage: competencies.length ? (proficient / competencies.length) * 100 : 0,
      leastproficientcount: lacking.length,
      leastproficient: lacking.map(toRecord),
    },
  };
}

/** On real sites, this function records that a user has viewed a competency. Here, it only checks the parameters. */
const checkInPlan = (wantsComplete: boolean) =>
  siteFunction({ planid: int, competencyid: int, userid: int }, ({ planid, competencyid, userid }, context) => {
    // Refuses unknown plans and callers without rights before the details are compared.
    const { plan, owner } = openPlan(planid, context);
    // The user has to be the plan's owner, the competency has to be in the plan, and the plan's
    // state has to fit the function called: complete for one, anything else for the other.
    if (
      owner.id !== userid ||
      !plan.competencies.includes(competencyid) ||
      (plan.status === COMPLETE) !== wantsComplete
    ) {
      throw new SiteRefusal('invalidplan', 'There is no such competency in a plan like this one.');
    }
    return true;
  });

export const competency: SiteFunctions = {
  tool_lp_data_for_plans_page: siteFunction({ userid: int }, ({ userid }, context) => {
    // The rights concern the user asked for, not the caller, so teachers can open the plans of
    // their students.
    const owner = context.site.user(userid);
    if (!maySee(owner, context)) throw refusal();
    return {
      userid,
      plans: PLANS.filter((plan) => plan.owner === owner.username).map((plan) => describePlan(plan, owner, context)),
    };
  }),

  tool_lp_data_for_plan_page: siteFunction({ planid: int }, ({ planid }, context): AddonCompetencyDataForPlanPage => {
    const { plan, owner } = openPlan(planid, context);
    const chosen = plan.competencies.map(findCompetency);
    // The app reads the rating from a different key once a plan is complete, so the key is
    // computed from the status.
    const competencies = chosen.map((entry) => ({
      competency: toRecord(entry),
      [plan.status === COMPLETE ? 'usercompetencyplan' : 'usercompetency']: describeRating(owner, entry),
    }));
    const proficient = chosen.filter((entry) => describeRating(owner, entry).proficiency).length;
    // The exact share goes out beside a rounded text: 1 of 3 gives 33.33… and "33%". An empty plan
    // has 0.
    const share = chosen.length ? (proficient / chosen.length) * 100 : 0;
    return {
      plan: describePlan(plan, owner, context),
      competencies,
      competencycount: chosen.length,
      proficientcompetencycount: proficient,
      proficientcompetencypercentage: share,
      proficientcompetencypercentageformatted: `${Math.round(share)}%`,
    };
  }),

  tool_lp_data_for_user_competency_summary_in_plan: siteFunction(
    { planid: int, competencyid: int },
    ({ planid, competencyid }, context) => {
      const { plan, owner } = openPlan(planid, context);
      // Comes before the check on the plan, so an id that exists nowhere is reported as a missing
      // record and not as absent from the plan.
      const entry = findCompetency(competencyid);
      if (!plan.competencies.includes(competencyid))
        throw new SiteRefusal('competencynotinplan', 'This competency is not in the plan.');
      const rating = {
        [plan.status === COMPLETE ? 'usercompetencyplan' : 'usercompetency']: describeRating(owner, entry),
      };
      return {
        plan: describePlan(plan, owner, context),
        usercompetencysummary: { ...summarise(owner, entry, context), ...rating },
      };
    },
  ),

  tool_lp_data_for_user_competency_summary_in_course: siteFunction(
    { courseid: int, competencyid: int, userid: int },
    ({ courseid, competencyid, userid }, context) => {
      const course = enterCourse(courseid, context);
      const user = context.site.user(userid);
      const entry = findCompetency(competencyid);
      // Being allowed into the course isn't enough to see another user's ratings. The competency
      // must also be listed for the course, where an empty list of activities is sufficient, as an
      // empty array is truthy.
      if (!maySee(user, context) || !COURSE_COMPETENCIES[courseid]?.[competencyid]) throw refusal();
      // There is one rating per user and competency, so the same object serves as the general
      // rating and as the one for the course.
      const rating = describeRating(user, entry);
      return {
        coursemodules: activitiesOf(course, entry, context),
        usercompetencysummary: {
          ...summarise(user, entry, context),
          usercompetency: rating,
          usercompetencycourse: rating,
        },
      };
    },
  ),

  tool_lp_data_for_user_competency_summary: siteFunction(
    { competencyid: int, userid: optional(int, 0) },
    ({ competencyid, userid }, context) => {
      // 0, which is also the default, stands for the caller.
      const user = userid ? context.site.user(userid) : context.user;
      const entry = findCompetency(competencyid);
      if (!maySee(user, context)) throw refusal();
      return { ...summarise(user, entry, context), usercompetency: describeRating(user, entry) };
    },
  ),

  tool_lp_data_for_course_competencies_page: siteFunction({ courseid: int }, ({ courseid }, context) => ({
    courseid,
    ...describeCourse(enterCourse(courseid, context), context),
  })),

  core_competency_user_competency_plan_viewed: checkInPlan(true),
  core_competency_user_competency_viewed_in_plan: checkInPlan(false),
  core_competency_user_competency_viewed_in_course: siteFunction(
    { courseid: int, competencyid: int, userid: int },
    ({ courseid, userid }, context) => {
      // Called for its refusal only; the course itself isn't needed.
      enterCourse(courseid, context);
      if (!maySee(context.site.user(userid), context)) throw refusal();
      return true;
    },
  ),
  core_competency_competency_viewed: siteFunction({ id: int }, ({ id }) => !!findCompetency(id)),
};
