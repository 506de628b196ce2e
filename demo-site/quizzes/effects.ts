import { trackedModules, setCompletion } from '../data/completion';
import { gradeItems, noteBestResult } from '../data/grades';
import type { CallContext } from '../function';
import { gradeOf, now, type SiteAttempt } from './attempts';
import type { SiteQuiz } from './quizzes';

/** What attempts change elsewhere on the site. */

export function noteView({ cmid }: SiteQuiz, context: CallContext): void {
  complete(cmid, ['View'], context);
}

/** An attempt was started, gone on with or finished. */
export function noteAttempt(attempt: SiteAttempt, context: CallContext): void {
  const { site, user } = context;
  const { cmid, courseid, grade: max } = attempt.quiz;
  const { module } = site.module(cmid);
  const grade = gradeOf(attempt);
  // one entry says as much as many
  module.updates = [...(module.updates ?? []).filter(({ name }) => name !== 'attempts'), { name: 'attempts', time: now() }];
  if (grade === null || attempt.isPreview) return;

  noteBestResult(site.state(gradeItems), { cmid, courseid, max }, user.username, grade);
  complete(cmid, ['View', 'Receive a grade', ...grade >= max / 2 ? ['Receive a passing grade'] : []], context);
}

/** Marks an activity as done if nothing else has to happen. */
function complete(cmid: number, done: string[], { site, user }: CallContext): void {
  const { course, module } = site.module(cmid);
  const { completion } = module;
  if (!trackedModules(course).includes(module) || !Array.isArray(completion)) return;
  if (completion.every((rule) => done.includes(rule))) setCompletion(site, user, module, true);
}
