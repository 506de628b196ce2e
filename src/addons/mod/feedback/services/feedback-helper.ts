import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import * as forms from '../classes/item-form';
import { getPageItemsResponses } from '../classes/page-answers';
import { ADDON_MOD_FEEDBACK_PAGE_NAME } from '../constants';
import type {
  AddonModFeedbackItem,
  AddonModFeedbackNonRespondents,
  AddonModFeedbackPagedReadOptions,
  AddonModFeedbackResponsesAnalysis,
} from '../types';
import { AddonModFeedback } from './feedback';

/** Prepares what the site sends for the pages, and opens pages for links of the site. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackHelperProvider extends joinParts(() => [forms]) {
  readonly getPageItemsResponses = getPageItemsResponses;

  isMultiChoiceItem({ typ }: Pick<AddonModFeedbackItem, 'typ'>): boolean {
    return typ === 'multichoice';
  }

  isNumericItem({ typ }: Pick<AddonModFeedbackItem, 'typ'>): boolean {
    return typ === 'numeric';
  }

  /** People without a response, with their pictures. */
  async getNonRespondents(
    feedbackId: number,
    options?: AddonModFeedbackPagedReadOptions,
  ): Promise<AddonModFeedbackNonRespondents> {
    const answer = await AddonModFeedback.getNonRespondents(feedbackId, options);
    return { ...answer, users: await this.addImageProfile(answer.users) };
  }

  /** The responses, with the pictures of people who are named. */
  async getResponsesAnalysis(
    feedbackId: number,
    options?: AddonModFeedbackPagedReadOptions,
  ): Promise<AddonModFeedbackResponsesAnalysis> {
    const answer = await AddonModFeedback.getResponsesAnalysis(feedbackId, options);
    return { ...answer, attempts: await this.addImageProfile(answer.attempts) };
  }

  async addImageProfile<T extends { userid: number; courseid: number; profileimageurl?: string }>(
    entries: T[],
  ): Promise<T[]> {
    await Promise.all(
      entries.map(async (entry) => {
        const user = await CoreUser.getProfile(entry.userid, entry.courseid, true).catch(() => undefined);
        if (user) entry.profileimageurl = user.profileimageurl;
      }),
    );
    return entries;
  }

  /** Opens the responses of a feedback, or one of them, for a link of the site. */
  async handleShowEntriesLink(
    { id, showcompleted }: { id?: string | number; showcompleted?: string | number },
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await follow(async () => {
      const { path, instance, cmId } = await locate(Number(id), siteId);
      // a notification tells of a response that the device may not have yet
      await CoreUtils.ignoreErrors(AddonModFeedback.invalidateResponsesAnalysisData(instance, siteId));
      if (showcompleted === undefined) return CoreNavigator.navigateToSitePath(`${path}/attempts`, { siteId });

      const attempt = await AddonModFeedback.getAttempt(instance, Number(showcompleted), {
        cmId,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
        siteId,
      });
      return CoreNavigator.navigateToSitePath(`${path}/attempts/${attempt.id}`, { siteId });
    });
  }

  /** Opens the analysis of a feedback for a link of the site. */
  async openAnalysisLink(cmId: number, siteId: string): Promise<void> {
    await follow(async () => {
      const module = await CoreCourse.getModule(cmId, undefined, undefined, false, false, siteId);
      const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${module.course}/${module.id}`;
      await CoreNavigator.navigateToSitePath(path, { siteId, params: { module, tab: 'analysis' } });
    });
  }

  /** Opens another page of a feedback for a link of the site. */
  async openSubpageLink(
    cmId: number,
    subpage: string,
    siteId: string,
    params: CoreNavigationParams = {},
  ): Promise<void> {
    await follow(async () => {
      const { path } = await locate(cmId, siteId);
      await CoreNavigator.navigateToSitePath(`${path}/${subpage}`, { siteId, params });
    });
  }
}

export const AddonModFeedbackHelper = makeSingletonProxy(AddonModFeedbackHelperProvider);

/** Finds out where the pages of a feedback are in the app. */
async function locate(moduleId: number, siteId: string): Promise<{ path: string; instance: number; cmId: number }> {
  const { id, course, instance } = await CoreCourse.getModuleBasicInfo(moduleId, {
    siteId,
    readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
  });
  return { path: `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${course}/${id}`, instance, cmId: id };
}

/** Shows a loading dialog while a link is followed, and an error if that fails. */
async function follow(open: () => Promise<unknown>): Promise<void> {
  await CoreDomUtils.showOperationModals('core.loading', true, open, 'Error opening link.');
}
