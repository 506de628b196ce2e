/*
 * Builds the keys under which a feedback's data is cached, and makes that data old again by key or
 * by prefix. Each key is the root, the feedback's id and a word for the kind of data, and some
 * kinds end in a group id. The invalidating methods get their text from the key methods, so the
 * two can't drift apart.
 */
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';

const ROOT = 'AddonModFeedback:';

/** The names under which answers of the site are stored. Without a group, they are about everybody. */
export class AddonModFeedbackCacheKeys {
  /**
   * Has no colon at the end, so as a bare prefix the text for feedback 1 would also begin the keys
   * of feedback 12.
   */
  getFeedbackDataPrefixCacheKey(feedbackId: number): string {
    return ROOT + feedbackId;
  }

  getAnalysisDataPrefixCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:analysis:`;
  }

  /**
   * Feedback 5 without a group gives "AddonModFeedback:5:analysis:0".
   */
  getAnalysisDataCacheKey(feedbackId: number, groupId = 0): string {
    return this.getAnalysisDataPrefixCacheKey(feedbackId) + groupId;
  }

  getCompletedDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:completed:`;
  }

  getCurrentCompletedTimeModifiedDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:completedtime:`;
  }

  /**
   * storeAnswers merges the answers of a page that has arrived into the entry with this key.
   */
  getCurrentValuesDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:currentvalues`;
  }

  getFeedbackAccessInformationDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:access`;
  }

  getItemsDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:items`;
  }

  getNonRespondentsDataPrefixCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:nonrespondents:`;
  }

  getNonRespondentsDataCacheKey(feedbackId: number, groupId = 0): string {
    return this.getNonRespondentsDataPrefixCacheKey(feedbackId) + groupId;
  }

  getResponsesAnalysisDataPrefixCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:responsesanalysis:`;
  }

  getResponsesAnalysisDataCacheKey(feedbackId: number, groupId = 0): string {
    return this.getResponsesAnalysisDataPrefixCacheKey(feedbackId) + groupId;
  }

  /**
   * storeAnswers sets gopage in this entry, to 0 once the form is completed.
   */
  getResumePageDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:launch`;
  }

  /** Makes everything about one feedback old, so that the site is asked again. */
  async invalidateAllFeedbackData(feedbackId: number, siteId?: string): Promise<void> {
    const prefix = this.getFeedbackDataPrefixCacheKey(feedbackId);
    // The colon ends the id, so feedback 12 keeps its data when feedback 1 is invalidated.
    await invalidateStartingWith(`${prefix}:`, siteId);
  }

  async invalidateAnalysisData(feedbackId: number, siteId?: string): Promise<void> {
    // Covers the analysis of all groups, but not "responsesanalysis:", which differs right after
    // the id.
    await invalidateStartingWith(this.getAnalysisDataPrefixCacheKey(feedbackId), siteId);
  }

  async invalidateResponsesAnalysisData(feedbackId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getResponsesAnalysisDataPrefixCacheKey(feedbackId), siteId);
  }

  async invalidateNonRespondentsData(feedbackId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getNonRespondentsDataPrefixCacheKey(feedbackId), siteId);
  }

  async invalidateCurrentValuesData(feedbackId: number, siteId?: string): Promise<void> {
    // This key has no group part, so the exact key is enough.
    await invalidate(this.getCurrentValuesDataCacheKey(feedbackId), siteId);
  }

  async invalidateFeedbackAccessInformationData(feedbackId: number, siteId?: string): Promise<void> {
    await invalidate(this.getFeedbackAccessInformationDataCacheKey(feedbackId), siteId);
  }

  async invalidateResumePageData(feedbackId: number, siteId?: string): Promise<void> {
    await invalidate(this.getResumePageDataCacheKey(feedbackId), siteId);
  }
}
