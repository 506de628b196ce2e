/*
 * Checks that what a student marks by hand in the app ends up on the demo site. Each activity of
 * the course with manual tracking becomes one work. A text made of its id and state links what the
 * app shows, what is saved and what the site holds.
 */
import { completionOf } from '../../../../demo-site/data/completion';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { toggleManualCompletion } from './classes/manual-completion';
import { CoreCourseCompletionTracking } from './constants';
import { CoreCourse } from './services/course';
import { CoreCourseHelper } from './services/course-helper';
import { COURSE_SCHEMAS } from './services/database';
import { CoreCourseSyncCronHandler } from './services/handlers/sync-cron';
import type { CoreCourseModuleData } from './types';

const COURSE = 2;

judge('the site has what somebody has marked as done last', {
  username: 'student',
  schemas: COURSE_SCHEMAS,
  syncs: [CoreCourseSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    const course = demoSite.courses.find(({ id }) => id === COURSE)!;
    const read = async (): Promise<CoreCourseModuleData[]> => {
      const sections = await CoreCourse.getSections(COURSE);
      await CoreCourseHelper.loadOfflineCompletion(COURSE, sections);
      return CoreCourse.getSectionsModules(sections).filter(
        ({ completiondata }) => completiondata?.tracking === CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL,
      );
    };
    // The app's state and the site's both go through this, so that equal states give equal texts.
    // A missing state counts as 0: activity 7 is then `7 not done`.
    const describe = (id: number, state?: number): string => `${id} ${state ? 'done' : 'not done'}`;
    const works = new Map<number, PlayedWork>();
    for (const { id, completiondata } of await read()) works.set(id, play.add(describe(id, completiondata?.state)));
    return {
      // Reads the records of the demo site directly, not through the app, and leaves out
      // activities that aren't works.
      onSite: () =>
        [...completionOf(demoSite, demoSite.user('student'), course)]
          .filter(([id]) => works.has(id))
          .map(([id, { state }]) => describe(id, state)),
      acts: {
        async mark() {
          const modules = await read();
          for (const { id, completiondata } of modules)
            play.expect(works.get(id)!, describe(id, completiondata?.state), 'the course');
          // Runs once more than the picked number, so a pick of 0 still marks one activity.
          for (let count = play.pick(3); count >= 0; count--) {
            const { id, completiondata } = play.pickFrom(modules);
            play.passTime(1);
            // `1 - state` swaps 0 and 1: an activity with state 0 is saved as done.
            await play.save(works.get(id)!, describe(id, 1 - completiondata!.state), () =>
              toggleManualCompletion({ ...completiondata!, cmid: id, courseId: COURSE }),
            );
          }
        },
        'read the course again': () => CoreCourse.invalidateSections(COURSE),
      },
    };
  },
});
