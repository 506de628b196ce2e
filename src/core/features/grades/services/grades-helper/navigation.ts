/*
 * Chooses the page that shows a user's grades and opens it behind a loading indicator. Another
 * user's grades open below the participants of the course, the own grade of an activity on the
 * grades page, and everything else in a tab of the course. The grade id is looked up first, since
 * this choice depends on it.
 */
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { GRADES_PAGE_NAME } from '../../constants';
import { CoreGrades } from '../grades';

/** Opens a user's grades in a course. If an activity is given, opens its grade there. */
export async function goToGrades(courseId: number, userId?: number, moduleId?: number, siteId?: string): Promise<void> {
  const loading = await CoreDomUtils.showModalLoading();
  try {
    const site = await CoreSites.getSite(siteId);
    const user = userId || site.getUserId();
    const id = site.getId();
    const gradeId = moduleId && (await findGradeId(courseId, user, moduleId, id));
    // Without a grade id, the spread adds nothing and `params` is absent.
    const options = { siteId: id, ...(gradeId && { params: { gradeId } }) };

    if (user !== site.getUserId()) {
      await CoreNavigator.navigateToSitePath(
        `course/${courseId}/${PARTICIPANTS_PAGE_NAME}/${user}/${GRADES_PAGE_NAME}`,
        options,
      );
    } else if (gradeId) {
      await CoreUtils.ignoreErrors(CoreNavigator.navigateToSitePath(`/${GRADES_PAGE_NAME}/${courseId}`, options));
    } else {
      await openCourseTab(courseId, id);
    }
  } finally {
    await loading.dismiss();
  }
}

async function findGradeId(
  courseId: number,
  userId: number,
  moduleId: number,
  siteId: string,
): Promise<number | undefined> {
  // if this fails, the grades of the whole course are opened
  const items = await CoreGrades.getGradeItems(courseId, userId, undefined, siteId).catch(() => []);
  // If an activity has several grade items, the first one counts.
  return items.find(({ cmid }) => Number(cmid) === moduleId)?.id;
}

async function openCourseTab(courseId: number, siteId: string): Promise<void> {
  try {
    // A failed check counts as no permission, which selects the tab with the user's own grades.
    const seesAll = await CoreGrades.canViewAllGrades(courseId, siteId).catch(() => false);
    const selectedTab = seesAll ? 'CoreGradesParticipants' : 'CoreGrades';
    // The site is compared as well, because another site can have a course with the same id.
    // `await` in the other branch is needed for `catch` to see its failure.
    if (CoreSites.isCurrentSite(siteId) && CoreCourse.currentViewIsCourse(courseId))
      CoreCourse.selectCourseTab(selectedTab);
    else await CoreCourseHelper.getAndOpenCourse(courseId, { selectedTab }, siteId);
  } catch {
    // The grades page doesn't need the course to be opened first.
    await CoreNavigator.navigateToSitePath(`/${GRADES_PAGE_NAME}/${courseId}`, { siteId });
  }
}
