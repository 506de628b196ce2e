import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCompetencyPlanStatus, AddonCompetencyReviewStatus } from '../constants';
import type {
  AddonCompetencyDataForCourseCompetenciesPage,
  AddonCompetencyDataForPlanPage,
  AddonCompetencyPlan,
  AddonCompetencyUserCompetencySummary,
  AddonCompetencyUserCompetencySummaryInCourse,
  AddonCompetencyUserCompetencySummaryInPlan,
} from '../types';
import { allCompetenciesDisabled } from './availability';

export type * from '../types';

const CACHE_PREFIX = 'qzaCompetency:';
const { RARELY, SOMETIMES } = CoreSiteUpdateFrequency;

const freshOnly = (isWanted: boolean): object =>
  isWanted ? CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK) : {};

/** What people want to learn, and how well they master it. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyProvider {
  static readonly STATUS_DRAFT = AddonCompetencyPlanStatus.DRAFT;
  static readonly STATUS_ACTIVE = AddonCompetencyPlanStatus.ACTIVE;
  static readonly STATUS_COMPLETE = AddonCompetencyPlanStatus.COMPLETE;
  static readonly STATUS_WAITING_FOR_REVIEW = AddonCompetencyPlanStatus.WAITING_FOR_REVIEW;
  static readonly STATUS_IN_REVIEW = AddonCompetencyPlanStatus.IN_REVIEW;
  static readonly REVIEW_STATUS_IDLE = AddonCompetencyReviewStatus.IDLE;
  static readonly REVIEW_STATUS_WAITING_FOR_REVIEW = AddonCompetencyReviewStatus.WAITING_FOR_REVIEW;
  static readonly REVIEW_STATUS_IN_REVIEW = AddonCompetencyReviewStatus.IN_REVIEW;

  readonly allCompetenciesDisabled = allCompetenciesDisabled;

  // Wherever a user may be given, the user of the site is meant by default.

  async getLearningPlans(userId?: number, siteId?: string): Promise<AddonCompetencyPlan[]> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    const { plans } = await site.read<{ plans: AddonCompetencyPlan[] }>(
      'tool_lp_data_for_plans_page',
      { userid },
      { cacheKey: this.getLearningPlansCacheKey(userid), updateFrequency: RARELY },
    );
    return plans;
  }

  async getLearningPlan(planId: number, siteId?: string): Promise<AddonCompetencyDataForPlanPage> {
    const site = await CoreSites.getSite(siteId);
    return site.read(
      'tool_lp_data_for_plan_page',
      { planid: planId },
      { cacheKey: this.getLearningPlanCacheKey(planId), updateFrequency: RARELY },
    );
  }

  async getCompetencyInPlan(
    planId: number,
    competencyId: number,
    siteId?: string,
  ): Promise<AddonCompetencyUserCompetencySummaryInPlan> {
    const site = await CoreSites.getSite(siteId);
    return site.read(
      'tool_lp_data_for_user_competency_summary_in_plan',
      { planid: planId, competencyid: competencyId },
      { cacheKey: this.getCompetencyInPlanCacheKey(planId, competencyId), updateFrequency: SOMETIMES },
    );
  }

  async getCompetencyInCourse(
    courseId: number,
    competencyId: number,
    userId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<AddonCompetencyUserCompetencySummaryInCourse> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    return site.read(
      'tool_lp_data_for_user_competency_summary_in_course',
      { courseid: courseId, competencyid: competencyId, userid },
      {
        cacheKey: this.getCompetencyInCourseCacheKey(courseId, competencyId, userid),
        updateFrequency: SOMETIMES,
        ...freshOnly(ignoreCache),
      },
    );
  }

  async getCompetencySummary(
    competencyId: number,
    userId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<AddonCompetencyUserCompetencySummary> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    return site.read(
      'tool_lp_data_for_user_competency_summary',
      { competencyid: competencyId, userid },
      {
        cacheKey: this.getCompetencySummaryCacheKey(competencyId, userid),
        updateFrequency: SOMETIMES,
        ...freshOnly(ignoreCache),
      },
    );
  }

  /** The competencies of a course as the user of the site sees them. */
  async getCourseCompetenciesPage(
    courseId: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<AddonCompetencyDataForCourseCompetenciesPage> {
    const site = await CoreSites.getSite(siteId);
    return site.read(
      'tool_lp_data_for_course_competencies_page',
      { courseid: courseId },
      { cacheKey: this.getCourseCompetenciesCacheKey(courseId), updateFrequency: SOMETIMES, ...freshOnly(ignoreCache) },
    );
  }

  /** The same with the ratings of somebody else. */
  async getCourseCompetencies(
    courseId: number,
    userId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<AddonCompetencyDataForCourseCompetenciesPage> {
    const page = await this.getCourseCompetenciesPage(courseId, siteId, ignoreCache);
    if (!userId || userId === CoreSites.getCurrentSiteUserId()) return page;

    const competencies = await Promise.all(
      page.competencies.map(async (entry) => {
        const { usercompetencysummary } = await this.getCompetencyInCourse(
          courseId,
          entry.competency.id,
          userId,
          siteId,
        );
        return { ...entry, usercompetencycourse: usercompetencysummary.usercompetencycourse };
      }),
    );
    return { ...page, competencies };
  }

  // Keys of stored answers, and how they are made old.

  getLearningPlansCacheKey(userId: number): string {
    return `${CACHE_PREFIX}userplans:${userId}`;
  }

  getLearningPlanCacheKey(planId: number): string {
    return `${CACHE_PREFIX}learningplan:${planId}`;
  }

  getCompetencyInPlanCacheKey(planId: number, competencyId: number): string {
    return `${CACHE_PREFIX}plancompetency:${planId}:${competencyId}`;
  }

  getCompetencyInCourseCacheKey(courseId: number, competencyId: number, userId: number): string {
    return `${CACHE_PREFIX}coursecompetency:${userId}:${courseId}:${competencyId}`;
  }

  getCompetencySummaryCacheKey(competencyId: number, userId: number): string {
    return `${CACHE_PREFIX}competencysummary:${userId}:${competencyId}`;
  }

  getCourseCompetenciesCacheKey(courseId: number): string {
    return `${CACHE_PREFIX}coursecompetencies:${courseId}`;
  }

  async invalidateLearningPlans(userId?: number, siteId?: string): Promise<void> {
    await this.invalidate((site) => this.getLearningPlansCacheKey(userId || site.getUserId()), siteId);
  }

  async invalidateLearningPlan(planId: number, siteId?: string): Promise<void> {
    await this.invalidate(() => this.getLearningPlanCacheKey(planId), siteId);
  }

  async invalidateCompetencyInPlan(planId: number, competencyId: number, siteId?: string): Promise<void> {
    await this.invalidate(() => this.getCompetencyInPlanCacheKey(planId, competencyId), siteId);
  }

  async invalidateCompetencyInCourse(
    courseId: number,
    competencyId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    await this.invalidate(
      (site) => this.getCompetencyInCourseCacheKey(courseId, competencyId, userId || site.getUserId()),
      siteId,
    );
  }

  async invalidateCompetencySummary(competencyId: number, userId?: number, siteId?: string): Promise<void> {
    await this.invalidate(
      (site) => this.getCompetencySummaryCacheKey(competencyId, userId || site.getUserId()),
      siteId,
    );
  }

  async invalidateCourseCompetencies(courseId: number, userId?: number, siteId?: string): Promise<void> {
    await this.invalidate(() => this.getCourseCompetenciesCacheKey(courseId), siteId);
    if (!userId || userId === CoreSites.getCurrentSiteUserId()) return;

    const { competencies } = await this.getCourseCompetencies(courseId, undefined, siteId);
    await Promise.all(
      competencies.map(({ competency }) => this.invalidateCompetencyInCourse(courseId, competency.id, userId, siteId)),
    );
  }

  // Who may see what.

  /** Whether a course shows its competencies to the user. */
  async isPluginForCourseEnabled(courseId: number, siteId?: string): Promise<boolean> {
    return CoreSites.isLoggedIn() && CoreUtils.promiseWorks(this.getCourseCompetencies(courseId, undefined, siteId));
  }

  /** Whether the user may see how well somebody masters what a course is about. */
  async canViewUserCompetenciesInCourse(courseId: number, userId?: number, siteId?: string): Promise<boolean> {
    if (!CoreSites.isLoggedIn()) return false;
    try {
      const {
        competencies: [first],
      } = await this.getCourseCompetenciesPage(courseId, siteId);
      if (!first) return false;
      if (userId && userId !== CoreSites.getCurrentSiteUserId())
        await this.getCompetencyInCourse(courseId, first.competency.id, userId, siteId);
      return true;
    } catch {
      // the site answers with an error if the user may not see them
      return false;
    }
  }

  // Views that the site logs. Scripts that follow what people look at get the names.

  async logCompetencyInPlanView(
    planId: number,
    competencyId: number,
    planStatus: number,
    name?: string,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const isComplete = planStatus === AddonCompetencyPlanStatus.COMPLETE;
    await this.log(
      isComplete ? 'core_competency_user_competency_plan_viewed' : 'core_competency_user_competency_viewed_in_plan',
      (site) => ({ planid: planId, competencyid: competencyId, userid: userId || site.getUserId() }),
      siteId,
    );
  }

  async logCompetencyInCourseView(
    courseId: number,
    competencyId: number,
    name?: string,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    await this.log(
      'core_competency_user_competency_viewed_in_course',
      (site) => ({ courseid: courseId, competencyid: competencyId, userid: userId || site.getUserId() }),
      siteId,
    );
  }

  async logCompetencyView(competencyId: number, name?: string, siteId?: string): Promise<void> {
    await this.log('core_competency_competency_viewed', () => ({ id: competencyId }), siteId);
  }

  private async log(method: string, getParams: (site: CoreSite) => object, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write<boolean>(method, getParams(site), { typeExpected: 'boolean' });
  }

  private async invalidate(keyFor: (site: CoreSite) => string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(keyFor(site));
  }
}

export const AddonCompetency = makeSingletonProxy(AddonCompetencyProvider);
