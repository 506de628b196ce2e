/*
 * Turns questions about a feedback into web service calls and returns their typed answers.
 * Feedback records themselves go through one shared records object, looked up by course and then
 * by a field. The other reads meet in the private read method, which finds the site, merges the
 * settings of the call with the caller's reading strategy and sends the request. Two reads take a
 * web service error as "there is none" and turn it into a plain result; elsewhere a failure
 * reaches the caller.
 */
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_FEEDBACK_COMPONENT as COMPONENT, ADDON_MOD_FEEDBACK_PER_PAGE as PER_PAGE } from '../../constants';
import type {
  AddonModFeedbackAccess,
  AddonModFeedbackAnalysis,
  AddonModFeedbackFeedback,
  AddonModFeedbackGroupReadOptions,
  AddonModFeedbackItem,
  AddonModFeedbackNonRespondents,
  AddonModFeedbackPagedReadOptions,
  AddonModFeedbackReadOptions,
  AddonModFeedbackResponsesAnalysis,
} from '../../types';
import { AddonModFeedbackCacheKeys } from './cache-keys';

/**
 * One answer of the user, in the shape that both services behind getCurrentValues return.
 */
export interface AddonModFeedbackCurrentValue {
  /** Id of the item. */
  item: number;
  value: string;
}

/** Reads feedbacks and their responses from the site. */
export class AddonModFeedbackReads extends AddonModFeedbackCacheKeys {
  /**
   * Has to stay above the two fields below, because field initialisers run in order and both of
   * them read it.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModFeedbackFeedback>(
    'mod_feedback_get_feedbacks_by_courses',
    'feedbacks',
    COMPONENT,
    'AddonModFeedback:feedback:',
  );

  readonly getFeedbackCacheKey = this.records.getCacheKey;
  /**
   * Bound to the records object, as a call through this class would otherwise run the method with
   * the wrong "this".
   */
  readonly invalidateFeedbackData = this.records.invalidate.bind(this.records);

  /**
   * Finds the record by its course module id; getFeedbackById finds the same kind of record by the
   * feedback's own id. The two numbers are not interchangeable.
   */
  getFeedback(
    courseId: number,
    cmId: number,
    options?: AddonModFeedbackReadOptions,
  ): Promise<AddonModFeedbackFeedback> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  getFeedbackById(
    courseId: number,
    id: number,
    options?: AddonModFeedbackReadOptions,
  ): Promise<AddonModFeedbackFeedback> {
    return this.records.get(courseId, 'id', id, options);
  }

  /**
   * Items get their own update frequency here, unlike the access and analysis reads, which pass
   * none.
   */
  getItems(feedbackId: number, options?: AddonModFeedbackReadOptions): Promise<{ items: AddonModFeedbackItem[] }> {
    return this.read(
      'mod_feedback_get_items',
      { feedbackid: feedbackId },
      {
        cacheKey: this.getItemsDataCacheKey(feedbackId),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      },
      options,
    );
  }

  getFeedbackAccessInformation(
    feedbackId: number,
    options?: AddonModFeedbackReadOptions,
  ): Promise<AddonModFeedbackAccess> {
    return this.read(
      'mod_feedback_get_feedback_access_information',
      { feedbackid: feedbackId },
      {
        cacheKey: this.getFeedbackAccessInformationDataCacheKey(feedbackId),
      },
      options,
    );
  }

  getAnalysis(feedbackId: number, options: AddonModFeedbackGroupReadOptions = {}): Promise<AddonModFeedbackAnalysis> {
    // No default is set, so the cache key receives exactly what the caller gave: undefined and 0
    // reach it as different values.
    const { groupId } = options;
    // Spreading undefined or 0 adds nothing, so groupid is sent just for a real group: group 5
    // gives { feedbackid, groupid: 5 }, group 0 gives { feedbackid } alone.
    return this.read(
      'mod_feedback_get_analysis',
      { feedbackid: feedbackId, ...(groupId && { groupid: groupId }) },
      {
        cacheKey: this.getAnalysisDataCacheKey(feedbackId, groupId),
      },
      options,
    );
  }

  /**
   * Reads one page, counted from 0. The cache key is built from the feedback and the group and
   * leaves out the page, so it does not tell pages apart by itself.
   */
  getResponsesAnalysis(
    feedbackId: number,
    options: AddonModFeedbackPagedReadOptions = {},
  ): Promise<AddonModFeedbackResponsesAnalysis> {
    const { groupId = 0, page = 0 } = options;
    return this.read(
      'mod_feedback_get_responses_analysis',
      { feedbackid: feedbackId, groupid: groupId, page, perpage: PER_PAGE },
      {
        cacheKey: this.getResponsesAnalysisDataCacheKey(feedbackId, groupId),
      },
      options,
    );
  }

  /**
   * Pages work as in getResponsesAnalysis: page 0 and group 0 are the defaults, and both are sent
   * explicitly.
   */
  getNonRespondents(
    feedbackId: number,
    options: AddonModFeedbackPagedReadOptions = {},
  ): Promise<AddonModFeedbackNonRespondents> {
    const { groupId = 0, page = 0 } = options;
    return this.read(
      'mod_feedback_get_non_respondents',
      { feedbackid: feedbackId, groupid: groupId, page, perpage: PER_PAGE },
      {
        cacheKey: this.getNonRespondentsDataCacheKey(feedbackId, groupId),
      },
      options,
    );
  }

  /** The page of the form on which the user goes on. */
  async getResumePage(feedbackId: number, options?: AddonModFeedbackReadOptions): Promise<number> {
    const { gopage } = await this.read<{ gopage: number }>(
      'mod_feedback_launch_feedback',
      { feedbackid: feedbackId },
      {
        cacheKey: this.getResumePageDataCacheKey(feedbackId),
      },
      options,
    );
    // A negative page number from the site becomes the first page: -1 gives 0, while 3 stays 3.
    return Math.max(gopage, 0);
  }

  /**
   * When the site last got a part of the response that the user has begun, in seconds; 0 when there is no such
   * response.
   */
  async getCurrentCompletedTimeModified(feedbackId: number, options?: AddonModFeedbackReadOptions): Promise<number> {
    // Only an error answered by the web service counts as "no response begun". Others, such as a
    // failed connection, are thrown again, or being offline would look like having no response.
    try {
      const { feedback } = await this.read<{ feedback: { timemodified: number } }>(
        'mod_feedback_get_current_completed_tmp',
        { feedbackid: feedbackId },
        {
          cacheKey: this.getCurrentCompletedTimeModifiedDataCacheKey(feedbackId),
        },
        options,
      );
      return feedback.timemodified;
    } catch (error) {
      // the site answers an error when there is none
      if (!CoreUtils.isWebServiceError(error)) throw error;
      // The prefetch handler tests for a time above 0 to decide whether it must begin a response,
      // so this value has to stay 0.
      return 0;
    }
  }

  /**
   * The user's answers that the site has: those of the response that was begun or, if there is none, of the last one.
   */
  async getCurrentValues(
    feedbackId: number,
    options?: AddonModFeedbackReadOptions,
  ): Promise<AddonModFeedbackCurrentValue[]> {
    // Both services take the same parameters and cache key and differ in name alone. A reply
    // without responses counts as an empty list, but an error is not caught and ends
    // getCurrentValues.
    const ask = async (name: string): Promise<AddonModFeedbackCurrentValue[]> =>
      (
        await this.read<{ responses?: AddonModFeedbackCurrentValue[] }>(
          name,
          { feedbackid: feedbackId },
          { cacheKey: this.getCurrentValuesDataCacheKey(feedbackId) },
          options,
        )
      ).responses ?? [];
    const unfinished = await ask('mod_feedback_get_unfinished_responses');
    // Finished responses are requested just when the first list is empty, so answers from the two
    // are never mixed. With 2 unfinished answers, those 2 are returned and no second request is
    // made.
    return unfinished.length ? unfinished : ask('mod_feedback_get_finished_responses');
  }

  /** Whether the user has submitted a response. */
  async isCompleted(feedbackId: number, options?: AddonModFeedbackReadOptions): Promise<boolean> {
    // Compares with undefined instead of testing for truth, because a time of 0 still means that a
    // response was submitted.
    return (await this.getLastCompletedTime(feedbackId, options)) !== undefined;
  }

  /** When the user has submitted the last response, in seconds. Nothing when there is none. */
  async getLastCompletedTime(
    feedbackId: number,
    { readingStrategy, siteId }: AddonModFeedbackReadOptions = {},
  ): Promise<number | undefined> {
    // Takes just two of the options, so a cmId given by the caller is not passed on and the stored
    // answer gets no componentId.
    try {
      const { completed } = await this.read<{ completed?: { timemodified?: number } }>(
        'mod_feedback_get_last_completed',
        { feedbackid: feedbackId },
        {
          cacheKey: this.getCompletedDataCacheKey(feedbackId),
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
        },
        { readingStrategy, siteId },
      );
      // A reply without a time gives 0, which keeps it distinct from undefined, the result for no
      // submission.
      return completed?.timemodified ?? 0;
    } catch (error) {
      // the site answers an error when there is none
      if (!CoreUtils.isWebServiceError(error)) throw error;
      return undefined;
    }
  }

  /**
   * Without a siteId, undefined goes to getSite, which then chooses the site. The type parameter
   * is a promise by the caller; the reply is not checked against it here.
   */
  private async read<T>(
    name: string,
    params: object,
    preSets: CoreSiteWSPreSets,
    { cmId, readingStrategy, siteId }: AddonModFeedbackReadOptions = {},
  ): Promise<T> {
    // Later spreads win: the settings of the single read can replace the component defaults, and
    // those of the reading strategy can replace both. Changing this order could let a cached
    // answer through where the caller demanded the network.
    return (await CoreSites.getSite(siteId)).read<T>(name, params, {
      component: COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }
}
