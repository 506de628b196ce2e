/*
 * Asks the site for everything that is shown of a workshop, and brings the answers into the form
 * that the rest of the code uses. Each public method names a web service, its parameters and a
 * cache key, and ends up in the private read, which picks the site and adds the reading strategy.
 * Methods without a workshop id in their request still take one, because the key needs it for
 * invalidation. Most answers are only unwrapped; workshops, plans and forms are reshaped as well.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import {
  ADDON_MOD_WORKSHOP_COMPONENT,
  ADDON_MOD_WORKSHOP_PER_PAGE,
  AddonModWorkshopAssessmentMode,
  AddonModWorkshopSubmissionType as SubmissionType,
} from '../../constants';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopFormField,
  AddonModWorkshopFormOptions,
  AddonModWorkshopGrades,
  AddonModWorkshopPhaseData,
  AddonModWorkshopPhases,
  AddonModWorkshopReadOptions,
  AddonModWorkshopReport,
  AddonModWorkshopReportOptions,
  AddonModWorkshopReportRow,
  AddonModWorkshopSubmission,
  AddonModWorkshopSubmissionsOptions,
  AddonModWorkshopUserOptions,
  AddonModWorkshopWorkshop,
} from '../../types';
import * as keys from './cache-keys';
import { parseFields } from './form-fields';

/**
 * The form as the site sends it, with three flat lists of names and values. They are left out of
 * the final type first, because there they have other types.
 */
type FormAnswer = Omit<AddonModWorkshopAssessmentForm, 'fields' | 'current' | 'options'> &
  Record<'fields' | 'current' | 'options', AddonModWorkshopFormField[]>;

const { OFTEN, RARELY } = CoreSiteUpdateFrequency;

/** Reads workshops from the site, or from what is stored of its answers. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopReads {
  getWorkshop(
    courseId: number,
    cmId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopWorkshop> {
    // This id is that of the activity in the course; getWorkshopById takes the workshop's own.
    // They are different numbers, so they can't be exchanged.
    return this.getWorkshopByKey(courseId, 'coursemodule', cmId, options);
  }

  getWorkshopById(
    courseId: number,
    workshopId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopWorkshop> {
    return this.getWorkshopByKey(courseId, 'id', workshopId, options);
  }

  /**
   * Reads the list of the whole course and picks one from it, so several workshops of a course
   * share one stored answer.
   */
  async getWorkshopByKey(
    courseId: number,
    key: keyof AddonModWorkshopWorkshop,
    value: unknown,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopWorkshop> {
    // The module id is taken out of the options, because the answer belongs to the course and not
    // to one activity.
    const { workshops } = await this.read<{ workshops: AddonModWorkshopWorkshop[] }>(
      'mod_workshop_get_workshops_by_courses',
      { courseids: [courseId] },
      { ...options, cmId: undefined },
      { cacheKey: keys.getWorkshopDataCacheKey(courseId), updateFrequency: RARELY },
    );
    // Compares strictly, so an id given as a string doesn't match a number.
    const workshop = workshops.find((candidate) => candidate[key] === value);
    if (!workshop) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    if (workshop.submissiontypetext !== undefined) return workshop;

    const hasFiles = (workshop.nattachments ?? 0) > 0; // older sites only tell the number of files
    // Three files give text and files that are both available. With 0, or no number at all, text
    // is the only way to hand in, so it is required. The result is a copy, and the record from the
    // answer keeps its fields.
    return {
      ...workshop,
      submissiontypetext: hasFiles ? SubmissionType.SUBMISSION_TYPE_AVAILABLE : SubmissionType.SUBMISSION_TYPE_REQUIRED,
      submissiontypefile: hasFiles ? SubmissionType.SUBMISSION_TYPE_AVAILABLE : SubmissionType.SUBMISSION_TYPE_DISABLED,
    };
  }

  getWorkshopAccessInformation(
    workshopId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopAccess> {
    return this.read('mod_workshop_get_workshop_access_information', { workshopid: workshopId }, options, {
      cacheKey: keys.getWorkshopAccessInformationDataCacheKey(workshopId),
    });
  }

  /** What the user has to do in each phase. */
  async getUserPlanPhases(workshopId: number, options?: AddonModWorkshopReadOptions): Promise<AddonModWorkshopPhases> {
    const { userplan } = await this.read<{ userplan: { phases: AddonModWorkshopPhaseData[] } }>(
      'mod_workshop_get_user_plan',
      { workshopid: workshopId },
      options,
      { cacheKey: keys.getUserPlanDataCacheKey(workshopId), updateFrequency: OFTEN },
    );
    // Makes an object with the code of each phase as its key. If a code came twice, the later
    // phase would win.
    return Object.fromEntries(userplan.phases.map((phase) => [phase.code, phase]));
  }

  async getSubmissions(
    workshopId: number,
    options: AddonModWorkshopSubmissionsOptions = {},
  ): Promise<AddonModWorkshopSubmission[]> {
    // The defaults are filled in here so that the request and the key are made of the same values,
    // and lists of different users or groups don't mix.
    const { userId = 0, groupId = 0 } = options;
    const { submissions } = await this.read<{ submissions: AddonModWorkshopSubmission[] }>(
      'mod_workshop_get_submissions',
      { workshopid: workshopId, userid: userId, groupid: groupId },
      options,
      { cacheKey: keys.getSubmissionsDataCacheKey(workshopId, userId, groupId), updateFrequency: OFTEN },
    );
    return submissions;
  }

  /**
   * The site finds the submission by its own id; the workshop id only goes into the key. With a
   * wrong one, the answer would be stored where invalidating the workshop doesn't find it.
   */
  async getSubmission(
    workshopId: number,
    submissionId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopSubmission> {
    const { submission } = await this.read<{ submission: AddonModWorkshopSubmission }>(
      'mod_workshop_get_submission',
      { submissionid: submissionId },
      options,
      { cacheKey: keys.getSubmissionDataCacheKey(workshopId, submissionId) },
    );
    return submission;
  }

  /** The user's own. */
  getGrades(workshopId: number, options?: AddonModWorkshopReadOptions): Promise<AddonModWorkshopGrades> {
    return this.read('mod_workshop_get_grades', { workshopid: workshopId }, options, {
      cacheKey: keys.getGradesDataCacheKey(workshopId),
    });
  }

  /** Some of what everybody has handed in, and got. */
  async getGradesReport(
    workshopId: number,
    options: AddonModWorkshopReportOptions = {},
  ): Promise<AddonModWorkshopReport> {
    const { groupId, page = 0, perPage = ADDON_MOD_WORKSHOP_PER_PAGE } = options;
    // A group of 0 is sent, while an undefined one is left out of the request. In the key both
    // become 0.
    const { report } = await this.read<{ report: AddonModWorkshopReport }>(
      'mod_workshop_get_grades_report',
      { workshopid: workshopId, ...(groupId !== undefined && { groupid: groupId }), page, perpage: perPage },
      options,
      { cacheKey: keys.getGradesReportDataCacheKey(workshopId, groupId), updateFrequency: OFTEN },
    );
    return report;
  }

  /**
   * Gets the pages one after another, as only an answer tells how many rows there are. One page
   * that fails rejects the whole, without the rows read so far. It needs a perPage above 0 to come
   * to an end.
   */
  async fetchAllGradeReports(
    workshopId: number,
    options: AddonModWorkshopReportOptions = {},
  ): Promise<AddonModWorkshopReportRow[]> {
    const { perPage = ADDON_MOD_WORKSHOP_PER_PAGE } = options;
    const rows: AddonModWorkshopReportRow[] = [];
    // The total starts at 1 so that page 0 is always asked for. With 30 rows and 12 on a page, 0,
    // 12 and 24 are below the total and 36 ends the loop. If there are no rows, it ends after the
    // first answer.
    for (let page = 0, total = 1; page * perPage < total; page++) {
      // The page comes after the options, so one that the caller gave is ignored.
      const { grades = [], totalcount } = await this.getGradesReport(workshopId, { ...options, perPage, page });
      rows.push(...grades);
      // Taken from each answer anew, so the loop follows a total that changes on the way.
      total = totalcount;
    }
    return rows;
  }

  async getSubmissionAssessments(
    workshopId: number,
    submissionId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopAssessment[]> {
    const { assessments } = await this.read<{ assessments: AddonModWorkshopAssessment[] }>(
      'mod_workshop_get_submission_assessments',
      { submissionid: submissionId },
      options,
      { cacheKey: keys.getSubmissionAssessmentsDataCacheKey(workshopId, submissionId) },
    );
    return assessments;
  }

  /** What somebody, or else the user, has to assess. */
  async getReviewerAssessments(
    workshopId: number,
    options: AddonModWorkshopUserOptions = {},
  ): Promise<AddonModWorkshopAssessment[]> {
    // Neither undefined nor 0 is sent as a user, and both give a key with 0, so the request and
    // the key agree.
    const { userId } = options;
    const { assessments } = await this.read<{ assessments: AddonModWorkshopAssessment[] }>(
      'mod_workshop_get_reviewer_assessments',
      { workshopid: workshopId, ...(userId && { userid: userId }) },
      options,
      { cacheKey: keys.getReviewerAssessmentsDataCacheKey(workshopId, userId) },
    );
    return assessments;
  }

  async getAssessment(
    workshopId: number,
    assessmentId: number,
    options?: AddonModWorkshopReadOptions,
  ): Promise<AddonModWorkshopAssessment> {
    const { assessment } = await this.read<{ assessment: AddonModWorkshopAssessment }>(
      'mod_workshop_get_assessment',
      { assessmentid: assessmentId },
      options,
      { cacheKey: keys.getAssessmentDataCacheKey(workshopId, assessmentId) },
    );
    return assessment;
  }

  async getAssessmentForm(
    workshopId: number,
    assessmentId: number,
    options: AddonModWorkshopFormOptions = {},
  ): Promise<AddonModWorkshopAssessmentForm> {
    // Settled before the call, as the mode is both sent and part of the key. Forms for different
    // modes are stored apart.
    const { mode = AddonModWorkshopAssessmentMode.ASSESSMENT } = options;
    const answer = await this.read<FormAnswer>(
      'mod_workshop_get_assessment_form_definition',
      { assessmentid: assessmentId, mode },
      options,
      { cacheKey: keys.getAssessmentFormDataCacheKey(workshopId, assessmentId, mode), updateFrequency: RARELY },
    );
    // Fields and current values are sorted by the same rule, so the same index in both is the same
    // criterion. Options become an object in which a value is found by its name.
    return {
      ...answer,
      fields: parseFields(answer.fields),
      current: parseFields(answer.current),
      options: CoreUtils.objectToKeyValueMap<string>(answer.options, 'name', 'value'),
    };
  }

  /**
   * The one way to the site for all methods here. Options may be undefined, which then counts as
   * none, even though another parameter follows.
   */
  private async read<T>(
    ws: string,
    params: object,
    options: AddonModWorkshopReadOptions = {},
    preSets: CoreSiteWSPreSets,
  ): Promise<T> {
    const { cmId, readingStrategy, siteId } = options;
    const site = await CoreSites.getSite(siteId);
    // Later entries win: what a method sets, such as its key and update frequency, goes over the
    // presets of the reading strategy.
    return site.read<T>(ws, params, {
      component: ADDON_MOD_WORKSHOP_COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      ...preSets,
    });
  }
}
