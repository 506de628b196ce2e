/*
 * Marks stored answers as outdated, from a whole workshop down to a single assessment form. The
 * wide methods combine two steps, one for the list of the course and one for everything that
 * begins with the key of the workshop. The others each build one key with the functions that
 * reading uses, so they need the same ids, user, group and mode that the answer was read with.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import * as keys from './cache-keys';
import { AddonModWorkshopReads } from './reads';

/** Has the site asked again for what is stored of workshops. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopInvalidation {
  private readonly reads = inject(AddonModWorkshopReads);

  /** Everything about a workshop. */
  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    // The keys hold the workshop id and not that of the course module, so it has to be looked up
    // first. A stored record will do for that. If the course has no such workshop, this rejects
    // and nothing is invalidated.
    const { id } = await this.reads.getWorkshop(courseId, cmId, {
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      siteId,
    });
    await this.invalidateContentById(id, courseId, siteId);
  }

  async invalidateContentById(workshopId: number, courseId: number, siteId?: string): Promise<void> {
    // Both are needed: the record of the workshop is stored under the course, where the prefix of
    // the workshop doesn't reach.
    await Promise.all([
      this.invalidateWorkshopData(courseId, siteId),
      this.invalidateWorkshopWSData(workshopId, siteId),
    ]);
  }

  /**
   * Concerns every workshop of the course, as they are read in one list.
   */
  invalidateWorkshopData(courseId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getWorkshopDataCacheKey(courseId), siteId);
  }

  /** All but the record of the workshop itself. */
  async invalidateWorkshopWSData(workshopId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(keys.getWorkshopDataPrefixCacheKey(workshopId), siteId);
  }

  invalidateWorkshopAccessInformationData(workshopId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getWorkshopAccessInformationDataCacheKey(workshopId), siteId);
  }

  invalidateUserPlanPhasesData(workshopId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getUserPlanDataCacheKey(workshopId), siteId);
  }

  /**
   * Reaches one combination: user 7 in group 0 leaves the list for user 0 as it is.
   */
  invalidateSubmissionsData(workshopId: number, userId = 0, groupId = 0, siteId?: string): Promise<void> {
    return invalidate(keys.getSubmissionsDataCacheKey(workshopId, userId, groupId), siteId);
  }

  invalidateSubmissionData(workshopId: number, submissionId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getSubmissionDataCacheKey(workshopId, submissionId), siteId);
  }

  invalidateGradesData(workshopId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getGradesDataCacheKey(workshopId), siteId);
  }

  invalidateGradeReportData(workshopId: number, groupId = 0, siteId?: string): Promise<void> {
    return invalidate(keys.getGradesReportDataCacheKey(workshopId, groupId), siteId);
  }

  invalidateSubmissionAssesmentsData(workshopId: number, submissionId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getSubmissionAssessmentsDataCacheKey(workshopId, submissionId), siteId);
  }

  /**
   * Without a user, the key falls back to 0, as it does in getReviewerAssessments.
   */
  invalidateReviewerAssesmentsData(workshopId: number, userId?: number, siteId?: string): Promise<void> {
    return invalidate(keys.getReviewerAssessmentsDataCacheKey(workshopId, userId), siteId);
  }

  invalidateAssessmentData(workshopId: number, assessmentId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAssessmentDataCacheKey(workshopId, assessmentId), siteId);
  }

  /**
   * Without a mode, this is the form for assessing; forms read in another mode stay stored.
   */
  invalidateAssessmentFormData(
    workshopId: number,
    assessmentId: number,
    mode?: string,
    siteId?: string,
  ): Promise<void> {
    return invalidate(keys.getAssessmentFormDataCacheKey(workshopId, assessmentId, mode), siteId);
  }
}
