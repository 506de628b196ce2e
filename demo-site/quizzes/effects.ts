import { trackedModules, setCompletion } from '../data/completion';
import { gradeItems, noteBestResult } from '../data/grades';
import type { CallContext } from '../function';
import { gradeOf, now, type SiteAttempt } from './attempts';
import type { SiteQuiz } from './quizzes';

/** Changes in other parts of the site that result from quiz attempts. */

export function noteView({ cmid }: SiteQuiz, context: CallContext): void {
  complete(cmid, ['View'], context);
}

/** Records that an attempt was started, continued or finished. */
export function noteAttempt(attempt: SiteAttempt, context: CallContext): void {
  const { site, user } = context;
  const { cmid, courseid, grade: max } = attempt.quiz;
  const { module } = site.module(cmid);
  const grade = gradeOf(attempt);
  // only the latest update is kept, as the app only needs to know that there is one
  module.updates = [
    ...(module.updates ?? []).filter(({ name }) => name !== 'attempts'),
    { name: 'attempts', time: now() },
  ];
  if (grade === null || attempt.isPreview) return;

  noteBestResult(site.state(gradeItems), { cmid, courseid, max }, user.username, grade);
  complete(cmid, ['View', 'Receive a grade', ...(grade >= max / 2 ? ['Receive a passing grade'] : [])], context);
}

/** Marks an activity as completed if there are no other conditions. */
function complete(cmid: number, done: string[], { site, user }: CallContext): void {
  const { course, module } = site.module(cmid);
  const { completion } = module;
  if (!trackedModules(course).includes(module) || !Array.isArray(completion)) return;
  if (completion.every((rule) => done.includes(rule))) setCompletion(site, user, module, true);
}
