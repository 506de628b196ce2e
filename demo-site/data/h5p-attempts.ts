/*
 * Makes up attempts at H5P activities and keeps them in the state of the site. attemptsOf creates
 * the list of an activity when it is first asked for and then returns that same array, so changes
 * to it last. Everything but the time is calculated from positions, so the same students always
 * get the same results.
 */
import type { AddonModH5PActivityAttemptResults, AddonModH5PActivityResult } from '@/addons/mod/h5pactivity/types';
import type { DemoSite } from '../site';
import type { SiteCourse, SiteModule } from './courses';

/** All attempts by activity, the oldest one first. */
const attempts = (): Map<number, AddonModH5PActivityAttemptResults[]> => new Map();

const DAY = 86400;

const question = (id: number, timecreated: number, isRight: boolean): AddonModH5PActivityResult => ({
  id,
  timecreated,
  interactiontype: 'choice',
  description: '<p>Which bridge is the oldest?</p>',
  track: true,
  rawscore: isRight ? 1 : 0,
  maxscore: 1,
  optionslabel: 'Answer options',
  correctlabel: 'Correct answer',
  answerlabel: 'Your answer',
  options: [
    {
      description: 'The stone one',
      correctanswer: { checked: true },
      ...(isRight && { useranswer: { checked: true, pass: true } }),
    },
    { description: 'The iron one', ...(!isRight && { useranswer: { checked: true, fail: true } }) },
  ],
});

/** The attempts at an activity. Two thirds of the students have some from the start. */
export function attemptsOf(
  site: DemoSite,
  course: SiteCourse,
  module: SiteModule,
): AddonModH5PActivityAttemptResults[] {
  const all = site.state(attempts);
  const known = all.get(module.id);
  if (known) return known;
  const now = Math.floor(site.now() / 1000);
  // Leaves out the first student, who starts without attempts. The others get 0, 1 or 2 in turn.
  const made = course.students.slice(1).flatMap((username, index) =>
    Array.from({ length: index % 3 }, (_, number) => {
      // For module 12, index 5 and number 1 this is 12051. Ids stay distinct while index is below
      // 100. The two results use the double and the double plus one.
      const id = module.id * 1000 + index * 10 + number;
      // Between 30 and 10 days ago. A second attempt is a day after the first.
      const timecreated = now - (30 - (index % 20) - number) * DAY;
      // The points of the results add up to the rawscore of the attempt: 1 + 2 = 3 if right, 0 + 1
      // = 1 if not.
      const isRight = (index + number) % 2 === 0;
      return {
        id,
        userid: site.user(username).id,
        attempt: number + 1,
        timecreated,
        timemodified: timecreated + 90,
        rawscore: isRight ? 3 : 1,
        maxscore: 3,
        duration: 90 * number,
        completion: 1,
        success: index % 5 ? Number(isRight) : null,
        results: [
          question(id * 2, timecreated, isRight),
          {
            id: id * 2 + 1,
            timecreated,
            interactiontype: 'other',
            description: 'Tap three times',
            rawscore: isRight ? 2 : 1,
            maxscore: 2,
          },
        ],
      };
    }),
  );
  all.set(module.id, made);
  return made;
}

/** The states in which users have left H5P contents. */
export const h5pStates = (): Map<string, { data: string; time: number }> => new Map();
