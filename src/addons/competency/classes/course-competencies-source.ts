/*
 * Holds the competencies of one course with the ratings of one user, as a list that pages can show
 * or step through. loadPageItems has loadCourseCompetencies fill both fields and then hands out
 * the competencies among them. invalidateCache leaves the fields as they are, so it takes another
 * load to replace them.
 */
import { CoreError } from '@/core/classes/errors/error';
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreUserProfile } from '@/core/features/user/services/user';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreUtils } from '@/core/services/utils';
import {
  AddonCompetency,
  type AddonCompetencyDataForCourseCompetenciesPage,
  type AddonCompetencyDataForCourseCompetenciesPageCompetency,
} from '../services/competency';
import { AddonCompetencyHelper } from '../services/competency-helper';

/** What a course is about, and how well somebody masters it. */
export class AddonCompetencyCourseCompetenciesSource extends CoreRoutedItemsManagerSource<AddonCompetencyDataForCourseCompetenciesPageCompetency> {
  courseCompetencies?: AddonCompetencyDataForCourseCompetenciesPage;
  /** Whose ratings are shown, if not the user's own. */
  user?: CoreUserProfile;

  constructor(
    readonly COURSE_ID: number,
    readonly USER_ID?: number,
  ) {
    super();
  }

  static getSourceId(courseId: number, userId?: number): string {
    // Course 2 gives "2-current-user", and with user 5 "2-5". An id of 0 shares the key of a
    // missing one.
    return `${courseId}-${userId || 'current-user'}`;
  }

  override getItemPath({ competency }: AddonCompetencyDataForCourseCompetenciesPageCompetency): string {
    return String(competency.id);
  }

  override getItemQueryParams(): CoreNavigationParams {
    // getCourseCompetenciesSource reads userId from the route again. Without it, the page of an
    // item would get the list of the current user.
    return this.USER_ID ? { userId: this.USER_ID } : {};
  }

  async loadCourseCompetencies(): Promise<void> {
    // Neither field changes unless both calls succeed, so data and profile stay a pair.
    [this.courseCompetencies, this.user] = await Promise.all([
      AddonCompetency.getCourseCompetencies(this.COURSE_ID, this.USER_ID),
      AddonCompetencyHelper.getProfile(this.USER_ID),
    ]);
  }

  async invalidateCache(): Promise<void> {
    // if this fails, the stored ones are shown again
    await CoreUtils.ignoreErrors(AddonCompetency.invalidateCourseCompetencies(this.COURSE_ID, this.USER_ID));
  }

  /** All at once, as they come with the data of the course. */
  protected override async loadPageItems(): Promise<
    CoreItemsPage<AddonCompetencyDataForCourseCompetenciesPageCompetency>
  > {
    await this.loadCourseCompetencies();
    if (!this.courseCompetencies) throw new CoreError("Can't load competencies without course data");
    return { items: this.courseCompetencies.competencies };
  }
}
