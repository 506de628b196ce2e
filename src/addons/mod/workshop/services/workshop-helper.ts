import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { joinParts } from '@/core/classes/join-parts';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreSites } from '@/core/services/sites';
import { CoreTextFormat } from '@/core/services/text-utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonModWorkshopOverallFeedbackMode } from '../constants';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentData,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopFieldErrors,
  AddonModWorkshopFormOptions,
  AddonModWorkshopReadOptions,
  AddonModWorkshopSelectedValue,
  AddonModWorkshopSubmission,
  AddonModWorkshopUserOptions,
  AddonModWorkshopWorkshop,
} from '../types';
import { AddonWorkshopAssessmentStrategyDelegate } from './assessment-strategy-delegate';
import * as files from './helper/files';
import * as grades from './helper/grades';
import { applyOfflineData, getActionsOn } from './helper/offline-data';
import * as rules from './helper/rules';
import { AddonModWorkshop } from './workshop';

/** What pages, syncs and downloads of workshops share. The functions and their comments are in `helper/`. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopHelperProvider extends joinParts(() => [rules, files, grades]) {
  readonly getActionsOn = getActionsOn;
  readonly applyOfflineData = applyOfflineData;

  /** What somebody, or else the user, has handed in. */
  async getUserSubmission(
    workshopId: number,
    options: AddonModWorkshopUserOptions = {},
  ): Promise<AddonModWorkshopSubmission | undefined> {
    const userId = options.userId ?? (await CoreSites.getSite(options.siteId)).getUserId();
    return (await AddonModWorkshop.getSubmissions(workshopId, options)).find(({ authorid }) => authorid === userId);
  }

  /** Reads a submission. If the site doesn't show it by itself, it may still be in a list. */
  async getSubmissionById(
    workshopId: number,
    submissionId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopSubmission> {
    try {
      return await AddonModWorkshop.getSubmission(workshopId, submissionId, options);
    } catch {
      const submission = (await AddonModWorkshop.getSubmissions(workshopId, options)).find(
        ({ id }) => id === submissionId,
      );
      if (!submission) throw new CoreError('Submission not found');
      return submission;
    }
  }

  /** An assessment, with its form. */
  async getReviewerAssessmentById(
    workshopId: number,
    assessmentId: number,
    options: AddonModWorkshopUserOptions & AddonModWorkshopFormOptions = {},
  ): Promise<AddonModWorkshopAssessment> {
    const assessment = await this.findAssessment(workshopId, assessmentId, options);
    assessment.form = await AddonModWorkshop.getAssessmentForm(workshopId, assessmentId, options);
    return assessment;
  }

  /** Reads an assessment. If the site doesn't show it by itself, it may still be in a list. */
  async findAssessment(
    workshopId: number,
    assessmentId: number,
    options: AddonModWorkshopUserOptions = {},
  ): Promise<AddonModWorkshopAssessment> {
    try {
      return await AddonModWorkshop.getAssessment(workshopId, assessmentId, options);
    } catch (error) {
      // the list of the user's own assessments is stored without `userId`
      const isOwn = options.userId === (await CoreSites.getSite(options.siteId)).getUserId();
      const assessments = await AddonModWorkshop.getReviewerAssessments(workshopId, {
        ...options,
        ...(isOwn && { userId: undefined }),
      });
      const assessment = assessments.find(({ id }) => id === assessmentId);
      if (!assessment) throw error;
      return assessment;
    }
  }

  /** What somebody, or else the user, has to assess, with the submissions and the forms. */
  async getReviewerAssessments(
    workshopId: number,
    options: AddonModWorkshopUserOptions = {},
  ): Promise<AddonModWorkshopAssessment[]> {
    const assessments = await AddonModWorkshop.getReviewerAssessments(workshopId, options);
    await Promise.all(
      assessments.map(async (assessment) => {
        [assessment.submission, assessment.form] = await Promise.all([
          this.getSubmissionById(workshopId, assessment.submissionid, options),
          AddonModWorkshop.getAssessmentForm(workshopId, assessment.id, options),
        ]);
      }),
    );
    return assessments;
  }

  /**
   * Makes what a reviewer has filled in what the site takes. Rejects with `AddonModWorkshopFieldErrors` when something
   * is missing.
   *
   * @param attachmentsId Draft item of the files, or what is stored of them.
   */
  async prepareAssessmentData(
    { strategy = '', overallfeedbackmode }: AddonModWorkshopWorkshop,
    selectedValues: AddonModWorkshopSelectedValue[],
    feedbackText: string,
    form: AddonModWorkshopAssessmentForm,
    attachmentsId: number | CoreFileUploaderStoreFilesResult = 0,
  ): Promise<AddonModWorkshopAssessmentData> {
    if (overallfeedbackmode === AddonModWorkshopOverallFeedbackMode.ENABLED_REQUIRED && !feedbackText) {
      const errors: AddonModWorkshopFieldErrors = { feedbackauthor: Translate.instant('core.err_required') };
      // the form shows it beside the field
      throw errors;
    }
    return {
      ...(await AddonWorkshopAssessmentStrategyDelegate.prepareAssessmentData(strategy, selectedValues, form)),
      feedbackauthor: feedbackText,
      feedbackauthorformat: CoreTextFormat.FORMAT_HTML,
      feedbackauthorattachmentsid: attachmentsId,
      nodims: form.dimenssionscount,
    };
  }
}

export const AddonModWorkshopHelper = makeSingletonProxy(AddonModWorkshopHelperProvider);
