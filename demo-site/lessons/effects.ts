import { setCompletion, trackedModules } from '../data/completion';
import { gradeItems, noteBestResult } from '../data/grades';
import type { CallContext } from '../function';
import { gradeRetake } from './grades';
import type { SiteLesson } from './lessons';
import { type SiteRetake, secondsOf } from './retakes';

/** What people do in lessons, and change elsewhere on the site by it. */

export function noteUpdate({ cmid }: SiteLesson, name: 'questionattempts' | 'pagesviewed', { site }: CallContext): void {
  const { module } = site.module(cmid);
  // one entry says as much as many
  module.updates = [...(module.updates ?? []).filter((update) => update.name !== name), { name, time: secondsOf(site) }];
}

export function noteFinish(retake: SiteRetake, { site, user }: CallContext): void {
  const { cmid, courseid, grade: max } = retake.lesson;
  const { course, module } = site.module(cmid);
  if (max) noteBestResult(site.state(gradeItems), { cmid, courseid, max }, user.username, gradeRetake(retake).grade * max / 100);
  if (trackedModules(course).includes(module) && Array.isArray(module.completion)) setCompletion(site, user, module, true);
}
