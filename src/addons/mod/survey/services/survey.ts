/*
 * Reads surveys and their questions through the site's cache, and submits answers with the device
 * as a fallback. Surveys are read from a list per course, and questions are cached per survey, so
 * the two are invalidated separately. submitAnswers goes through trySending, which gets
 * submitAnswersOnline to send and AddonModSurveyOffline to build or delete the waiting row. A
 * successful submission also marks the survey as done in the stored list, so cached reads agree
 * with the site.
 */
import { Injectable } from '@angular/core';
import { withSendingTime } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { trySending } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, updateStored } from '@/core/classes/site/invalidate';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SURVEY_COMPONENT } from '../constants';
import type { AddonModSurveyAnswer, AddonModSurveyQuestion, AddonModSurveySurvey } from '../types';
import { AddonModSurveyOffline } from './survey-offline';

const COMPONENT = ADDON_MOD_SURVEY_COMPONENT;

/** Reads surveys from the site, and sends answers. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyProvider {
  static readonly COMPONENT = COMPONENT;

  /**
   * Must stay above the two fields below, as they read it while the instance is being created.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModSurveySurvey>(
    'mod_survey_get_surveys_by_courses',
    'surveys',
    COMPONENT,
    `${COMPONENT}:survey:`,
  );

  readonly getSurveyCacheKey = this.records.getCacheKey;
  /**
   * Bound to records, since a call through this provider would otherwise run with the provider as
   * its this.
   */
  readonly invalidateSurveyData = this.records.invalidate.bind(this.records);

  /**
   * Survey 12 gives 'qzaModSurvey:questions:12'. Reading and invalidating must use the same key.
   */
  getQuestionsCacheKey(surveyId: number): string {
    return `${COMPONENT}:questions:${surveyId}`;
  }

  /**
   * Finds the survey by its course module id; getSurveyById takes the id of the survey itself. The
   * two are different numbers and must not be swapped.
   */
  getSurvey(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModSurveySurvey> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  getSurveyById(courseId: number, id: number, options?: CoreCourseReadOptions): Promise<AddonModSurveySurvey> {
    return this.records.get(courseId, 'id', id, options);
  }

  async getQuestions(
    surveyId: number,
    { cmId, readingStrategy, siteId }: CoreCourseReadOptions & { cmId?: number } = {},
  ): Promise<AddonModSurveyQuestion[]> {
    const site = await CoreSites.getSite(siteId);
    // The settings of the reading strategy are spread last, so they win over the defaults above
    // them, such as the update frequency.
    const { questions } = await site.read<{ questions?: AddonModSurveyQuestion[] }>(
      'mod_survey_get_questions',
      { surveyid: surveyId },
      {
        cacheKey: this.getQuestionsCacheKey(surveyId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        component: COMPONENT,
        componentId: cmId,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    // A reply without the field is an error, but an empty list is returned as it is.
    if (!questions) throw new CoreError('No questions were found.');
    return questions;
  }

  /** Sends the answers. Answers true when the site has them, and false when they wait on the device. */
  async submitAnswers(
    surveyId: number,
    name: string,
    courseId: number,
    answers: AddonModSurveyAnswer[],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    return trySending({
      siteId,
      // no versions: the user answers a survey only once
      version: null,
      dropsOlderIfRefused: true,
      send: () => this.submitAnswersOnline(surveyId, answers, siteId, courseId),
      // No user id is passed, so the row belongs to the user of the site. That is the same record
      // that forget deletes.
      rows: async (sent) =>
        withSendingTime(await AddonModSurveyOffline.toAnswersRow(surveyId, name, courseId, answers, siteId), sent),
      forget: () => AddonModSurveyOffline.deleteSurveyAnswers(surveyId, siteId),
    });
  }

  /** @param courseId The course whose stored list of surveys then says that this one is done. */
  async submitAnswersOnline(
    surveyId: number,
    answers: AddonModSurveyAnswer[],
    siteId?: string,
    courseId?: number,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.write<{ status: boolean; warnings?: CoreWSExternalWarning[] }>(
      'mod_survey_submit_answers',
      { surveyid: surveyId, answers },
      { membersExpected: { status: 'boolean' } },
    );
    // The request can succeed while the site still turns the answers down. The first warning is
    // spread last, so its fields replace the default message and code; without warnings the
    // defaults stay.
    if (!answer.status) {
      // The error code marks this as a refusal by the site. Without it, the app would try again for ever.
      throw new CoreWSError({
        message: 'Error submitting answers.',
        errorcode: 'cannotsubmitanswers',
        ...answer.warnings?.at(0),
      });
    }
    // The answers are already on the site here. Without a course there is no key for the stored
    // list, so it is left as it is.
    if (!courseId) return;
    // Edits the stored list in place and leaves the other surveys of the course alone.
    const change = ({ surveys }: { surveys: AddonModSurveySurvey[] }): void => {
      for (const survey of surveys) if (survey.id === surveyId) survey.surveydone = true;
    };
    await updateStored(this.getSurveyCacheKey(courseId), change, siteId);
  }

  async invalidateQuestions(surveyId: number, siteId?: string): Promise<void> {
    await invalidate(this.getQuestionsCacheKey(surveyId), siteId);
  }

  /** Makes everything about the activity old, files included, so that the site is asked again. */
  async invalidateContent(moduleId: number, courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    const invalidateData = async (): Promise<void> => {
      // The caller knows just the module, but the questions are cached under the survey id, so the
      // survey is read first.
      const { id } = await this.getSurvey(courseId, moduleId, { siteId });
      await CoreUtils.allPromises([this.invalidateSurveyData(courseId, siteId), this.invalidateQuestions(id, siteId)]);
    };
    // The files are found by module id, so they don't have to wait for the survey.
    await CoreUtils.allPromises([
      invalidateData(),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
    ]);
  }

  /**
   * The id is that of the survey, not of the course module.
   */
  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_survey_view_survey', { surveyid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModSurvey = makeSingletonProxy(AddonModSurveyProvider);
