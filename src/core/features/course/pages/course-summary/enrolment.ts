import type { CoreEnrolMethodRecord } from '@/core/features/enrol/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreUtils } from '@/core/services/utils';
import { ActionSheetController, Translate } from '@/core/singletons';
import { whileComing } from '@/core/singletons/coming-overlays';

/** How long it may take until the site lists a new course, and how often it is asked, in milliseconds. */
const WAIT_FOR_ENROLLED = 60000;
const RETRY_INTERVAL = 5000;

/** Lets the user choose one of several ways to enrol. Each of them has a text and a function. */
export async function showWaysIn(title: string, ways: [text: string, handler: () => void][]): Promise<void> {
  const options = {
    header: Translate.instant(title),
    buttons: [
      ...ways.map(([text, handler]) => ({ text, handler })),
      { text: Translate.instant('core.cancel'), role: 'cancel' },
    ],
  };
  await whileComing(ActionSheetController.create(options).then((sheet) => sheet.present()));
}

export function describeMethods(
  methods: CoreEnrolMethodRecord[],
  use: (method: CoreEnrolMethodRecord) => void,
): [string, () => void][] {
  return methods.map((method) => [method.name, () => use(method)]);
}

/** Waits until the site lists a course as one of the user's. Stops waiting when `isWanted` answers false. */
export async function waitForEnrolled(courseId: number, isWanted: () => boolean): Promise<void> {
  const start = Date.now();
  for (;;) {
    await CoreUtils.ignoreErrors(CoreCourses.invalidateUserCourses());
    if (await CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId))) return;
    if (!isWanted() || Date.now() - start > WAIT_FOR_ENROLLED) return;

    await CoreUtils.wait(RETRY_INTERVAL);
    if (!isWanted()) return;
  }
}
