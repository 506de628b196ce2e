import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import * as constants from '../constants';
import type { AddonModAssignPlugin, AddonModAssignSubmissionFormatted } from '../types';
import { AddonModAssignInvalidation } from './assign/invalidation';
import { AddonModAssignReads } from './assign/reads';
import * as states from './assign/states';
import { AddonModAssignWrites } from './assign/writes';
import { AddonModAssignSubmissionDelegate } from './submission-delegate';

/**
 * Reads assignments from the site, and sends submissions and grades. The files in `assign/` contain most of the code.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignProvider {
  static readonly COMPONENT = constants.ADDON_MOD_ASSIGN_COMPONENT;
  static readonly UNLIMITED_ATTEMPTS = constants.ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS;
  static readonly WARN_GROUPS_REQUIRED = constants.ADDON_MOD_ASSIGN_WARN_GROUPS_REQUIRED;
  static readonly WARN_GROUPS_OPTIONAL = constants.ADDON_MOD_ASSIGN_WARN_GROUPS_OPTIONAL;
  static readonly SUBMISSION_SAVED_EVENT = constants.ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT;
  static readonly SUBMITTED_FOR_GRADING_EVENT = constants.ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT;
  static readonly GRADED_EVENT = constants.ADDON_MOD_ASSIGN_GRADED_EVENT;
  static readonly STARTED_EVENT = constants.ADDON_MOD_ASSIGN_STARTED_EVENT;

  private readonly reads = inject(AddonModAssignReads);
  private readonly writes = inject(AddonModAssignWrites);
  private readonly invalidation = inject(AddonModAssignInvalidation);

  readonly getAssignment = this.reads.getAssignment.bind(this.reads);
  readonly getAssignmentById = this.reads.getAssignmentById.bind(this.reads);
  readonly getAssignmentByField = this.reads.getAssignmentByField.bind(this.reads);
  readonly getAssignmentUserMappings = this.reads.getAssignmentUserMappings.bind(this.reads);
  readonly getAssignmentGrades = this.reads.getAssignmentGrades.bind(this.reads);
  readonly getSubmissions = this.reads.getSubmissions.bind(this.reads);
  readonly getSubmissionStatus = this.reads.getSubmissionStatus.bind(this.reads);
  readonly getSubmissionStatusWithRetry = this.reads.getSubmissionStatusWithRetry.bind(this.reads);
  readonly listParticipants = this.reads.listParticipants.bind(this.reads);

  readonly saveSubmission = this.writes.saveSubmission.bind(this.writes);
  readonly saveSubmissionOnline = this.writes.saveSubmissionOnline.bind(this.writes);
  readonly startSubmission = this.writes.startSubmission.bind(this.writes);
  readonly submitForGrading = this.writes.submitForGrading.bind(this.writes);
  readonly submitForGradingOnline = this.writes.submitForGradingOnline.bind(this.writes);
  readonly submitGradingForm = this.writes.submitGradingForm.bind(this.writes);
  readonly submitGradingFormOnline = this.writes.submitGradingFormOnline.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);
  readonly logSubmissionView = this.writes.logSubmissionView.bind(this.writes);
  readonly logGradingView = this.writes.logGradingView.bind(this.writes);

  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateAssignmentData = this.invalidation.invalidateAssignmentData.bind(this.invalidation);
  readonly invalidateAssignmentUserMappingsData = this.invalidation.invalidateAssignmentUserMappingsData.bind(
    this.invalidation,
  );
  readonly invalidateAssignmentGradesData = this.invalidation.invalidateAssignmentGradesData.bind(this.invalidation);
  readonly invalidateSubmissionData = this.invalidation.invalidateSubmissionData.bind(this.invalidation);
  readonly invalidateAllSubmissionData = this.invalidation.invalidateAllSubmissionData.bind(this.invalidation);
  readonly invalidateSubmissionStatusData = this.invalidation.invalidateSubmissionStatusData.bind(this.invalidation);
  readonly invalidateListParticipantsData = this.invalidation.invalidateListParticipantsData.bind(this.invalidation);

  readonly getSubmissionObjectFromAttempt = states.getSubmissionObjectFromAttempt;
  readonly getSubmissionPluginAttachments = states.getSubmissionPluginAttachments;
  readonly getSubmissionPluginText = states.getSubmissionPluginText;
  readonly getSubmissionStatusColor = states.getSubmissionStatusColor;
  readonly getSubmissionGradingStatusColor = states.getSubmissionGradingStatusColor;
  readonly getSubmissionGradingStatusTranslationId = states.getSubmissionGradingStatusTranslationId;
  readonly isSubmissionOpen = states.isSubmissionOpen;
  readonly canSubmitOffline = states.canSubmitOffline;

  /** Names of the plugins that can't be edited in the app. */
  async getUnsupportedEditPlugins(plugins: AddonModAssignPlugin[]): Promise<string[]> {
    const unsupported: string[] = [];
    await Promise.all(
      plugins.map(async ({ type, name }) => {
        if (!(await AddonModAssignSubmissionDelegate.isPluginSupportedForEdit(type))) unsupported.push(name);
      }),
    );
    return unsupported;
  }

  /** Whether the submission has not been graded yet, or was changed since. */
  async needsSubmissionToBeGraded(submission: AddonModAssignSubmissionFormatted, assignId: number): Promise<boolean> {
    const { status, gradingstatus, submitid: userId, blindid, timemodified } = submission;
    if (status !== constants.AddonModAssignSubmissionStatuses.SUBMITTED) return false;
    if (!gradingstatus || states.getSubmissionGradingStatusColor(gradingstatus) !== 'success') return true;

    const { feedback } = await this.getSubmissionStatus(assignId, { userId, isBlind: !!blindid });
    return !feedback?.gradeddate || feedback.gradeddate < timemodified;
  }
}

export const AddonModAssign = makeSingletonProxy(AddonModAssignProvider);
