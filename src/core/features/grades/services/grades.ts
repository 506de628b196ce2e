import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreGradesCourseGradeRecord, CoreGradesItemRecord, CoreGradesReportTable } from '../types';

export type * from '../types';

const CACHE_PREFIX = 'qzGrades:';
const ACCESS_FUNCTION = 'gradereport_user_get_access_information';

/** Reads the grades of a site. */
@Injectable({ providedIn: 'root' })
export class CoreGradesProvider {
  static readonly TYPE_NONE = 0;
  static readonly TYPE_VALUE = 1;
  static readonly TYPE_SCALE = 2;
  static readonly TYPE_TEXT = 3;

  /** The same as `getCourseGradesItems`. */
  getGradeItems(
    courseId: number,
    userId?: number,
    groupId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreGradesItemRecord[]> {
    return this.getCourseGradesItems(courseId, userId, groupId, siteId, ignoreCache);
  }

  async getCourseGradesItems(
    courseId: number,
    userId?: number,
    groupId = 0,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreGradesItemRecord[]> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    const { usergrades } = await site.read<{ usergrades?: { gradeitems: CoreGradesItemRecord[] }[] }>(
      'gradereport_user_get_grade_items',
      { courseid: courseId, userid, groupid: groupId },
      { cacheKey: this.getCourseGradesItemsCacheKey(courseId, userid, groupId), ...freshOnly(ignoreCache) },
    );
    if (!usergrades?.[0]) throw new CoreError("Couldn't get course grades items");
    return usergrades[0].gradeitems ?? [];
  }

  async getCourseGradesTable(
    courseId: number,
    userId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreGradesReportTable> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    const { tables } = await site.read<{ tables?: CoreGradesReportTable[] }>(
      'gradereport_user_get_grades_table',
      { courseid: courseId, userid },
      { cacheKey: this.getCourseGradesCacheKey(courseId, userid), ...freshOnly(ignoreCache) },
    );
    if (!tables?.[0]) throw new CoreError("Couldn't get course grades table");
    return { ...tables[0], tabledata: tables[0].tabledata ?? [] };
  }

  /** The user's grades for whole courses. */
  async getCoursesGrades(siteId?: string): Promise<CoreGradesCourseGradeRecord[]> {
    const site = await CoreSites.getSite(siteId);
    const { grades } = await site.read<{ grades?: CoreGradesCourseGradeRecord[] | null }>(
      'gradereport_overview_get_course_grades',
      {},
      { cacheKey: this.getCoursesGradesCacheKey() },
    );
    if (grades === undefined) throw new CoreError("Couldn't get course grades");
    return grades ?? []; // some sites send null instead of a list without entries
  }

  /** Whether the user may see the grades of everybody in a course. */
  async canViewAllGrades(courseId: number, siteId?: string): Promise<boolean> {
    const site = siteId ? await CoreSites.getSite(siteId) : CoreSites.getRequiredCurrentSite();
    if (!site.wsAvailable(ACCESS_FUNCTION)) return false;
    const { canviewallgrades } = await site.read<{ canviewallgrades: boolean }>(
      ACCESS_FUNCTION,
      { courseid: courseId },
      { cacheKey: this.getCourseGradesPermissionsCacheKey(courseId) },
    );
    return canviewallgrades;
  }

  /** Whether the site shows its users the grades of all their courses. */
  async isCourseGradesEnabled(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    return !!site.getStoredConfig('mygradesurl')?.includes('/grade/report/overview/');
  }

  /** Whether a course shows grades to its students. Rejects when the user isn't enrolled. */
  async isPluginEnabledForCourse(courseId?: number, siteId?: string): Promise<boolean> {
    if (!courseId) return false;
    const { showgrades } = await CoreCourses.getUserCourse(courseId, true, siteId);
    return !CoreUtils.isFalseOrZero(showgrades);
  }

  isGradeItemsAvailable(): Promise<boolean> {
    return Promise.resolve(true);
  }

  async logCourseGradesView(courseId: number, userId = CoreSites.getCurrentSiteUserId()): Promise<void> {
    await CoreSites.getCurrentSite()?.write('gradereport_user_view_grade_report', {
      courseid: courseId,
      userid: userId,
    });
  }

  async logCoursesGradesView(courseId = CoreSites.getCurrentSiteHomeId()): Promise<void> {
    await CoreSites.getCurrentSite()?.write('gradereport_overview_view_grade_report', { courseid: courseId });
  }

  async invalidateAllCourseGradesData(courseId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getCourseGradesPrefixCacheKey(courseId), siteId);
  }

  async invalidateCourseGradesData(courseId: number, userId?: number, siteId?: string): Promise<void> {
    await this.invalidate((site) => this.getCourseGradesCacheKey(courseId, userId || site.getUserId()), siteId);
  }

  async invalidateCourseGradesItemsData(
    courseId: number,
    userId: number,
    groupId?: number,
    siteId?: string,
  ): Promise<void> {
    await this.invalidate(() => this.getCourseGradesItemsCacheKey(courseId, userId, groupId), siteId);
  }

  async invalidateCoursesGradesData(siteId?: string): Promise<void> {
    await this.invalidate(() => this.getCoursesGradesCacheKey(), siteId);
  }

  async invalidateCourseGradesPermissionsData(courseId: number): Promise<void> {
    await CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(this.getCourseGradesPermissionsCacheKey(courseId));
  }

  /** The first part of the cache keys for all answers about a course. */
  getCourseGradesPrefixCacheKey(courseId: number): string {
    return `${CACHE_PREFIX}items:${courseId}:`;
  }

  getCourseGradesCacheKey(courseId: number, userId: number): string {
    return this.getCourseGradesPrefixCacheKey(courseId) + userId;
  }

  getCourseGradesItemsCacheKey(courseId: number, userId: number, groupId = 0): string {
    return `${this.getCourseGradesPrefixCacheKey(courseId)}${userId}:${groupId}`;
  }

  getCourseGradesPermissionsCacheKey(courseId: number): string {
    return `${this.getCourseGradesPrefixCacheKey(courseId)}:canviewallgrades`;
  }

  getCoursesGradesCacheKey(): string {
    return `${CACHE_PREFIX}coursesgrades`;
  }

  private async invalidate(keyFor: (site: CoreSite) => string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(keyFor(site));
  }
}

export const CoreGrades = makeSingletonProxy(CoreGradesProvider);

function freshOnly(isWanted: boolean): object {
  return isWanted ? CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK) : {};
}
