import { CoreSites } from '@/core/services/sites';

const ROOT = 'AddonModFeedback:';

/** The names under which answers of the site are stored. Without a group, they are about everybody. */
export class AddonModFeedbackCacheKeys {
  getFeedbackDataPrefixCacheKey(feedbackId: number): string {
    return ROOT + feedbackId;
  }

  getAnalysisDataPrefixCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:analysis:`;
  }

  getAnalysisDataCacheKey(feedbackId: number, groupId = 0): string {
    return this.getAnalysisDataPrefixCacheKey(feedbackId) + groupId;
  }

  getCompletedDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:completed:`;
  }

  getCurrentCompletedTimeModifiedDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:completedtime:`;
  }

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

  getResumePageDataCacheKey(feedbackId: number): string {
    return `${ROOT}${feedbackId}:launch`;
  }

  /** Makes everything about one feedback old, so that the site is asked again. */
  async invalidateAllFeedbackData(feedbackId: number, siteId?: string): Promise<void> {
    const prefix = this.getFeedbackDataPrefixCacheKey(feedbackId);
    const site = await CoreSites.getSite(siteId);
    // the colon keeps feedback 1 from matching feedback 10
    await site.invalidateWsCacheForKeyStartingWith(`${prefix}:`);
  }

  async invalidateAnalysisData(feedbackId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKeyStartingWith(this.getAnalysisDataPrefixCacheKey(feedbackId));
  }

  async invalidateResponsesAnalysisData(feedbackId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKeyStartingWith(this.getResponsesAnalysisDataPrefixCacheKey(feedbackId));
  }

  async invalidateNonRespondentsData(feedbackId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKeyStartingWith(this.getNonRespondentsDataPrefixCacheKey(feedbackId));
  }

  async invalidateCurrentValuesData(feedbackId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.getCurrentValuesDataCacheKey(feedbackId));
  }

  async invalidateFeedbackAccessInformationData(feedbackId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKey(this.getFeedbackAccessInformationDataCacheKey(feedbackId));
  }

  async invalidateResumePageData(feedbackId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.getResumePageDataCacheKey(feedbackId));
  }
}
