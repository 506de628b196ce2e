import type { AddonCourseCompletionCourseCompletionCriterion } from '@/addons/coursecompletion/types';
import { toHtml } from '../escape';
import type { DemoSite } from '../site';
import { completionOf, trackedModules } from './completion';
import type { SiteCourse } from './courses';
import type { SiteUser } from './users';

const SELF = 1;
const DATE = 2;
const ACTIVITY = 4;
const DAY = 86400;

/** The criteria for completing a course. Courses that are not listed below need all of their activities. */
interface SiteCompletionRules {
  /** Whether one of the criteria is enough. */
  isAnyEnough?: boolean;
  /** Ids of course modules that must be completed. Default: all activities with completion. */
  activities?: number[];
  /** Number of days from now when the course ends. The end is a criterion. */
  ends?: number;
  /** Whether users have to mark the course as completed themselves. */
  isSelf?: boolean;
}

const RULES: Record<number, SiteCompletionRules | undefined> = {
  2: { activities: [203, 213, 224, 254], ends: -2, isSelf: true },
  3: { activities: [384], isSelf: true, isAnyEnough: true },
};

const rulesOf = ({ id }: SiteCourse): SiteCompletionRules => RULES[id] ?? {};

/** When users have marked a course as completed, in seconds. The keys contain user and course. */
export const selfCompletions = (): Map<string, number> => new Map();
export const selfCompletionKey = (user: SiteUser, { id }: SiteCourse): string => `${user.id}:${id}`;

export const hasSelfCompletion = (course: SiteCourse): boolean => !!rulesOf(course).isSelf;

/** The state of each criterion for a user. */
function criteriaOf(
  site: DemoSite,
  user: SiteUser,
  course: SiteCourse,
): AddonCourseCompletionCourseCompletionCriterion[] {
  const { activities, ends, isSelf } = rulesOf(course);
  const said = site.state(selfCompletions).get(selfCompletionKey(user, course));
  const done = completionOf(site, user, course);
  const counted = trackedModules(course).filter(({ id }) => activities?.includes(id) ?? true);
  const criterion = (
    type: number,
    time: number | undefined,
    group: string,
    criteria: string,
    requirement: string,
    status = '',
  ) => ({ type, complete: !!time, timecompleted: time ?? 0, details: { type: group, criteria, requirement, status } });

  return [
    ...(isSelf
      ? [criterion(SELF, said, 'Self completion', 'Self completion', 'Say that you have completed the course')]
      : []),
    ...(ends === undefined
      ? []
      : [
          criterion(
            DATE,
            ends < 0 ? Math.floor(Date.now() / 1000) + ends * DAY : undefined,
            'Date',
            'Until the excursion',
            'Stay enrolled until then',
            '<em>The excursion is over</em>',
          ),
        ]),
    ...counted.map(({ id, modname, name, completion }) => {
      const { state, time } = done.get(id)!;
      const link = `<a href="${site.url}/mod/${modname}/view.php?id=${id}">${toHtml(name)}</a>`;
      const requirement = Array.isArray(completion) ? completion.join(', ') : 'Mark as done';
      return criterion(ACTIVITY, state ? time : undefined, 'Activity completion', link, requirement);
    }),
  ];
}

/** The completion of a course in the form that the app gets. */
export function courseCompletionOf(site: DemoSite, user: SiteUser, course: SiteCourse) {
  const { isAnyEnough } = rulesOf(course);
  const completions = criteriaOf(site, user, course);
  const done = completions.filter(({ complete }) => complete);
  return {
    completed: done.length > 0 && (isAnyEnough || done.length === completions.length),
    aggregation: isAnyEnough ? 2 : 1,
    completions,
  };
}
