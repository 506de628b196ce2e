/*
 * Marks stored answers as old, with the keys under which the reading part stores them. Some
 * methods hit one exact key, others all keys that start with a prefix. `invalidateContent` looks
 * up the id of the assignment and then runs the broader ones side by side.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreGrades } from '@/core/features/grades/services/grades';
import * as keys from './cache-keys';
import { AddonModAssignReads, fixStatusParams } from './reads';

/** Makes stored answers about assignments old, so that the site is asked again. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignInvalidation {
  private readonly reads = inject(AddonModAssignReads);

  /** Makes everything old that is stored about an assignment. */
  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    // Callers know the course module, but most keys contain the id of the assignment, so it is
    // looked up first. If that fails, nothing is made old.
    const { id } = await this.reads.getAssignment(courseId, cmId, { siteId });
    await Promise.all([
      this.invalidateAllSubmissionData(id, siteId),
      this.invalidateAssignmentUserMappingsData(id, siteId),
      this.invalidateAssignmentGradesData(id, siteId),
      this.invalidateListParticipantsData(id, siteId),
      CoreComments.invalidateCommentsByInstance('module', cmId, siteId),
      this.invalidateAssignmentData(courseId, siteId),
      CoreGrades.invalidateAllCourseGradesData(courseId, siteId),
    ]);
  }

  /**
   * The assignments of a course are stored as one answer, so this affects all of them.
   */
  invalidateAssignmentData(courseId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAssignmentDataCacheKey(courseId), siteId);
  }

  invalidateAssignmentUserMappingsData(assignId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getUserMappingsCacheKey(assignId), siteId);
  }

  invalidateAssignmentGradesData(assignId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getGradesCacheKey(assignId), siteId);
  }

  /**
   * The key must match exactly: the list becomes old, while the status of single users, stored
   * under longer keys, stays as it is.
   */
  invalidateSubmissionData(assignId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getSubmissionsCacheKey(assignId), siteId);
  }

  /** The same for the list of submissions, and for the submission status of all users. */
  invalidateAllSubmissionData(assignId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getSubmissionsCacheKey(assignId), siteId);
  }

  async invalidateSubmissionStatusData(
    assignId: number,
    userId?: number,
    groupId?: number,
    isBlind?: boolean,
    siteId?: string,
  ): Promise<void> {
    // Missing values have to be filled in just as they are for reading. Without a user id, for
    // example, the stored key contains the id of the current user, and a key built from the raw
    // parameters would match nothing.
    const fixed = await fixStatusParams({ userId, groupId, isBlind, siteId });
    await invalidate(keys.getSubmissionStatusCacheKey(assignId, fixed.userId, fixed.groupId, fixed.isBlind), siteId);
  }

  /**
   * Each group has a list under its own key, and 0 stands for no particular group. The prefix
   * covers them all.
   */
  invalidateListParticipantsData(assignId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getParticipantsPrefixCacheKey(assignId), siteId);
  }
}
