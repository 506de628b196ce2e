/*
 * Carries the results of submitting and grading over to the completion of the activity, the grade
 * items and the list of updates of the module. Both exported functions end up in `noteUpdate`,
 * which stamps the module with the current time.
 */
import { setCompletion, trackedModules } from '../data/completion';
import { gradeItems } from '../data/grades';
import type { SiteUser } from '../data/users';
import type { CallContext } from '../function';
import { now, type SiteAssignment } from './assignments';
import type { SiteSubmission } from './submissions';

/** Changes in other parts of the site that result from assignments. */

export function noteSubmission({ cmid }: SiteAssignment, { status }: SiteSubmission, context: CallContext): void {
  const { course, module } = context.site.module(cmid);
  const { completion } = module;
  noteUpdate('submissions', cmid, context);
  const isDone =
    Array.isArray(completion) && completion.every((rule) => rule === 'Make a submission' || rule === 'View');
  // A draft completes nothing, and neither does an activity with any further rule. Only the
  // calling user is marked, not the rest of a group.
  if (status === 'submitted' && isDone && trackedModules(course).includes(module))
    setCompletion(context.site, context.user, module, true);
}

export function noteGrade(
  { cmid, course }: SiteAssignment,
  { username }: SiteUser,
  grade: number,
  outcomes: Record<number, number>,
  context: CallContext,
): void {
  const { grading } = context.site.module(cmid).module;
  const items = context.site.state(gradeItems);
  const set = (itemnumber: number, value: number, more: { scale?: string; outcomeid?: number; max: number }): void => {
    // Items without a number count as number 0, the grade itself. An item that exists keeps its
    // scale and maximum, as `more` is only used for new ones.
    let item = items.find((candidate) => candidate.cmid === cmid && (candidate.itemnumber ?? 0) === itemnumber);
    if (!item)
      items.push((item = { id: cmid * 10_000 + itemnumber, courseid: course, cmid, itemnumber, points: {}, ...more }));
    // A negative value removes the points, but the time of grading is still set.
    item.points[username] = value >= 0 ? value : undefined;
    item.graded = { ...item.graded, [username]: now() };
  };
  set(0, grade, { scale: grading?.scale, max: grading?.grade ?? 100 });
  // Outcomes are numbered from 1000 in their order, so the second is 1001. A missing or 0 value
  // becomes -1 and clears the points.
  grading?.outcomes?.forEach(({ id, scale }, index) =>
    set(1000 + index, outcomes[1000 + index] || -1, { outcomeid: Number(id), scale, max: scale.split(',').length }),
  );
  noteUpdate('grades', cmid, context);
}

function noteUpdate(name: string, cmid: number, { site }: CallContext): void {
  const { module } = site.module(cmid);
  // Replaces the entry of the same name, so that only its latest time is kept.
  module.updates = [...(module.updates ?? []).filter((update) => update.name !== name), { name, time: now() }];
}
