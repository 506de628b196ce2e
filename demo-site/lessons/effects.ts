import { setCompletion, trackedModules } from '../data/completion';
import { gradeItems, noteBestResult } from '../data/grades';
import type { CallContext } from '../function';
import { gradeRetake } from './grades';
import type { SiteLesson } from './lessons';
import { type SiteRetake, secondsOf } from './retakes';

/** Changes in other parts of the site that result from lessons. */

export function noteUpdate(
  { cmid }: SiteLesson,
  name: 'questionattempts' | 'pagesviewed',
  { site }: CallContext,
): void {
  const { module } = site.module(cmid);
  // only the latest update is kept, as the app only needs to know that there is one
  module.updates = [
    ...(module.updates ?? []).filter((update) => update.name !== name),
    { name, time: secondsOf(site) },
  ];
}

export function noteFinish(retake: SiteRetake, { site, user }: CallContext): void {
  const { cmid, courseid, grade: max } = retake.lesson;
  const { course, module } = site.module(cmid);
  if (max)
    noteBestResult(
      site.state(gradeItems),
      { cmid, courseid, max },
      user.username,
      (gradeRetake(retake).grade * max) / 100,
    );
  if (trackedModules(course).includes(module) && Array.isArray(module.completion))
    setCompletion(site, user, module, true);
}
