import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import * as constants from '../constants';
import * as cacheKeys from './workshop/cache-keys';
import { parseFields } from './workshop/form-fields';
import { AddonModWorkshopInvalidation } from './workshop/invalidation';
import { AddonModWorkshopReads } from './workshop/reads';
import { AddonModWorkshopWrites } from './workshop/writes';

/** Workshops, in which people hand in work and judge that of each other. The parts in `workshop/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopProvider {
  static readonly PER_PAGE = constants.ADDON_MOD_WORKSHOP_PER_PAGE;
  static readonly SUBMISSION_CHANGED = constants.ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED;
  static readonly ASSESSMENT_SAVED = constants.ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED;
  static readonly ASSESSMENT_INVALIDATED = constants.ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED;

  private readonly reads = inject(AddonModWorkshopReads);
  private readonly writes = inject(AddonModWorkshopWrites);
  private readonly invalidation = inject(AddonModWorkshopInvalidation);

  readonly getWorkshop = this.reads.getWorkshop.bind(this.reads);
  readonly getWorkshopById = this.reads.getWorkshopById.bind(this.reads);
  readonly getWorkshopByKey = this.reads.getWorkshopByKey.bind(this.reads);
  readonly getWorkshopAccessInformation = this.reads.getWorkshopAccessInformation.bind(this.reads);
  readonly getUserPlanPhases = this.reads.getUserPlanPhases.bind(this.reads);
  readonly getSubmissions = this.reads.getSubmissions.bind(this.reads);
  readonly getSubmission = this.reads.getSubmission.bind(this.reads);
  readonly getGrades = this.reads.getGrades.bind(this.reads);
  readonly getGradesReport = this.reads.getGradesReport.bind(this.reads);
  readonly fetchAllGradeReports = this.reads.fetchAllGradeReports.bind(this.reads);
  readonly getSubmissionAssessments = this.reads.getSubmissionAssessments.bind(this.reads);
  readonly getReviewerAssessments = this.reads.getReviewerAssessments.bind(this.reads);
  readonly getAssessment = this.reads.getAssessment.bind(this.reads);
  readonly getAssessmentForm = this.reads.getAssessmentForm.bind(this.reads);

  readonly addSubmission = this.writes.addSubmission.bind(this.writes);
  readonly addSubmissionOnline = this.writes.addSubmissionOnline.bind(this.writes);
  readonly updateSubmission = this.writes.updateSubmission.bind(this.writes);
  readonly updateSubmissionOnline = this.writes.updateSubmissionOnline.bind(this.writes);
  readonly deleteSubmission = this.writes.deleteSubmission.bind(this.writes);
  readonly deleteSubmissionOnline = this.writes.deleteSubmissionOnline.bind(this.writes);
  readonly updateAssessment = this.writes.updateAssessment.bind(this.writes);
  readonly updateAssessmentOnline = this.writes.updateAssessmentOnline.bind(this.writes);
  readonly evaluateSubmission = this.writes.evaluateSubmission.bind(this.writes);
  readonly evaluateSubmissionOnline = this.writes.evaluateSubmissionOnline.bind(this.writes);
  readonly evaluateAssessment = this.writes.evaluateAssessment.bind(this.writes);
  readonly evaluateAssessmentOnline = this.writes.evaluateAssessmentOnline.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);
  readonly logViewSubmission = this.writes.logViewSubmission.bind(this.writes);

  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateContentById = this.invalidation.invalidateContentById.bind(this.invalidation);
  readonly invalidateWorkshopData = this.invalidation.invalidateWorkshopData.bind(this.invalidation);
  readonly invalidateWorkshopWSData = this.invalidation.invalidateWorkshopWSData.bind(this.invalidation);
  readonly invalidateWorkshopAccessInformationData = this.invalidation.invalidateWorkshopAccessInformationData.bind(
    this.invalidation,
  );
  readonly invalidateUserPlanPhasesData = this.invalidation.invalidateUserPlanPhasesData.bind(this.invalidation);
  readonly invalidateSubmissionsData = this.invalidation.invalidateSubmissionsData.bind(this.invalidation);
  readonly invalidateSubmissionData = this.invalidation.invalidateSubmissionData.bind(this.invalidation);
  readonly invalidateGradesData = this.invalidation.invalidateGradesData.bind(this.invalidation);
  readonly invalidateGradeReportData = this.invalidation.invalidateGradeReportData.bind(this.invalidation);
  readonly invalidateSubmissionAssesmentsData = this.invalidation.invalidateSubmissionAssesmentsData.bind(
    this.invalidation,
  );
  readonly invalidateReviewerAssesmentsData = this.invalidation.invalidateReviewerAssesmentsData.bind(
    this.invalidation,
  );
  readonly invalidateAssessmentData = this.invalidation.invalidateAssessmentData.bind(this.invalidation);
  readonly invalidateAssessmentFormData = this.invalidation.invalidateAssessmentFormData.bind(this.invalidation);

  readonly parseFields = parseFields;

  readonly getWorkshopDataCacheKey = cacheKeys.getWorkshopDataCacheKey;
  readonly getWorkshopDataPrefixCacheKey = cacheKeys.getWorkshopDataPrefixCacheKey;
  readonly getWorkshopAccessInformationDataCacheKey = cacheKeys.getWorkshopAccessInformationDataCacheKey;
  readonly getUserPlanDataCacheKey = cacheKeys.getUserPlanDataCacheKey;
  readonly getSubmissionsDataCacheKey = cacheKeys.getSubmissionsDataCacheKey;
  readonly getSubmissionDataCacheKey = cacheKeys.getSubmissionDataCacheKey;
  readonly getGradesDataCacheKey = cacheKeys.getGradesDataCacheKey;
  readonly getGradesReportDataCacheKey = cacheKeys.getGradesReportDataCacheKey;
  readonly getSubmissionAssessmentsDataCacheKey = cacheKeys.getSubmissionAssessmentsDataCacheKey;
  readonly getReviewerAssessmentsDataCacheKey = cacheKeys.getReviewerAssessmentsDataCacheKey;
  readonly getAssessmentDataCacheKey = cacheKeys.getAssessmentDataCacheKey;
  readonly getAssessmentFormDataCacheKey = cacheKeys.getAssessmentFormDataCacheKey;
}

export const AddonModWorkshop = makeSingletonProxy(AddonModWorkshopProvider);
