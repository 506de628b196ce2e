import type { AddonCourseCompletionCourseCompletionCriterion } from '@/addons/coursecompletion/types';
import type { DemoSite } from '../site';
import { completionOf, trackedModules } from './completion';
import type { SiteCourse } from './courses';
import type { SiteUser } from './users';

const SELF = 1;
const DATE = 2;
const ACTIVITY = 4;
const DAY = 86400;

/** What a course asks of people who want to complete it. Those that don't say so ask for all their activities. */
interface SiteCompletionRules {
  /** Whether one criterion is enough. */
  isAnyEnough?: boolean;
  /** Ids of activities. Without them, all that are tracked count. */
  activities?: number[];
  /** Days from now when it is over. */
  ends?: number;
  /** Whether people say themselves that they are done. */
  isSelf?: boolean;
}

const RULES: Record<number, SiteCompletionRules | undefined> = {
  2: { activities: [203, 213, 224, 254], ends: -2, isSelf: true },
  3: { activities: [384], isSelf: true, isAnyEnough: true },
};

const rulesOf = ({ id }: SiteCourse): SiteCompletionRules => RULES[id] ?? {};

/** When people have said that they are done with a course, in seconds; by user and course. */
export const selfCompletions = (): Map<string, number> => new Map();
export const selfCompletionKey = (user: SiteUser, { id }: SiteCourse): string => `${user.id}:${id}`;

export const hasSelfCompletion = (course: SiteCourse): boolean => !!rulesOf(course).isSelf;

/** How far somebody has got with each criterion. */
function criteriaOf(site: DemoSite, user: SiteUser, course: SiteCourse): AddonCourseCompletionCourseCompletionCriterion[] {
  const { activities, ends, isSelf } = rulesOf(course);
  const said = site.state(selfCompletions).get(selfCompletionKey(user, course));
  const done = completionOf(site, user, course);
  const counted = trackedModules(course).filter(({ id }) => activities?.includes(id) ?? true);
  const criterion = (type: number, time: number | undefined, group: string, criteria: string, requirement: string, status = '') =>
    ({ type, complete: !!time, timecompleted: time ?? 0, details: { type: group, criteria, requirement, status } });

  return [
    ...isSelf ? [criterion(SELF, said, 'Self completion', 'Self completion', 'Say that you have completed the course')] : [],
    ...ends === undefined ? [] : [criterion(
      DATE, ends < 0 ? Math.floor(Date.now() / 1000) + ends * DAY : undefined, 'Date', 'Until the excursion', 'Stay enrolled until then', '<em>The excursion is over</em>',
    )],
    ...counted.map(({ id, modname, name, completion }) => {
      const { state, time } = done.get(id)!;
      const link = `<a href="${site.url}/mod/${modname}/view.php?id=${id}">${name}</a>`;
      const requirement = Array.isArray(completion) ? completion.join(', ') : 'Mark as done';
      return criterion(ACTIVITY, state ? time : undefined, 'Activity completion', link, requirement);
    }),
  ];
}

/** What the site tells of somebody in a course. */
export function courseCompletionOf(site: DemoSite, user: SiteUser, course: SiteCourse) {
  const { isAnyEnough } = rulesOf(course);
  const completions = criteriaOf(site, user, course);
  const done = completions.filter(({ complete }) => complete);
  return { completed: done.length > 0 && (isAnyEnough || done.length === completions.length), aggregation: isAnyEnough ? 2 : 1, completions };
}
