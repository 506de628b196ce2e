import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import type { CoreCourseModulePrefetchHandler } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getAnswerTexts } from '../classes/answer-texts';
import { hasArrived } from '../classes/has-arrived';
import {
  ADDON_MOD_FEEDBACK_AUTO_SYNCED,
  ADDON_MOD_FEEDBACK_COMPONENT as COMPONENT,
  ADDON_MOD_FEEDBACK_SYNC_INTERVAL,
} from '../constants';
import type { AddonModFeedbackFeedback, AddonModFeedbackResponses } from '../types';
import {
  ADDON_MOD_FEEDBACK_RESPONSES_TABLE,
  type AddonModFeedbackOfflineResponse,
  type AddonModFeedbackResponseDBRecord,
} from './database';
import { AddonModFeedback } from './feedback';
import { hasMovedOn, storeAnswers } from './feedback/current-answers';
import { AddonModFeedbackOffline } from './feedback-offline';
import { AddonModFeedbackPrefetchHandler } from './handlers/prefetch';

export interface AddonModFeedbackSyncResult {
  warnings: string[];
  /** Whether answers were sent to the site, or deleted because the site has refused them or had them already. */
  updated: boolean;
}

const RESPONSES: CoreCourseActivityTable<AddonModFeedbackResponseDBRecord> = {
  table: ADDON_MOD_FEEDBACK_RESPONSES_TABLE,
  idColumn: 'feedbackid',
  getTexts: (record, siteId) => getAnswerTexts(AddonModFeedbackOffline.parseResponse(record), siteId),
};

/** Sends the answers that wait on the device, page by page. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModFeedbackSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_FEEDBACK_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_FEEDBACK_SYNC_INTERVAL;
  protected override componentTranslatableString = 'feedback';
  protected override readonly tables = [RESPONSES];

  constructor() {
    super('AddonModFeedbackSyncProvider');
  }

  /** Also updates the download when the site's opening times have changed, as the user sees them. */
  override prefetchAfterUpdate(
    prefetchHandler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    courseId: number,
    regex = /^.*files$|^timers/,
    siteId?: string,
  ): Promise<boolean> {
    return super.prefetchAfterUpdate(prefetchHandler, module, courseId, regex, siteId);
  }

  /** @param force Whether to sync also what was synced a short while ago. */
  async syncAllFeedbacks(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites(
      'all feedbacks',
      async (site) => {
        const ids = new Set(
          (await AddonModFeedbackOffline.getAllFeedbackResponses(site)).map(({ feedbackid }) => feedbackid),
        );
        await CoreUtils.allPromises(
          [...ids].map(async (feedbackId) => {
            const result = await this.syncUnlessDeleted(feedbackId, site, () =>
              force ? this.syncFeedback(feedbackId, site) : this.syncFeedbackIfNeeded(feedbackId, site),
            );
            // the warnings are shown when the user opens the feedback
            if (result) await this.keepSyncWarnings(feedbackId, result.warnings, site);
            if (result?.updated)
              CoreEvents.trigger(ADDON_MOD_FEEDBACK_AUTO_SYNCED, { feedbackId, warnings: result.warnings }, site);
          }),
        );
      },
      siteId,
    );
  }

  async syncFeedbackIfNeeded(feedbackId: number, siteId?: string): Promise<AddonModFeedbackSyncResult | undefined> {
    return (await this.isSyncNeeded(feedbackId, siteId)) ? this.syncFeedback(feedbackId, siteId) : undefined;
  }

  async syncFeedback(feedbackId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModFeedbackSyncResult> {
    return this.startSync(feedbackId, siteId, () => this.performSyncFeedback(feedbackId, siteId), COMPONENT);
  }

  protected async performSyncFeedback(feedbackId: number, siteId: string): Promise<AddonModFeedbackSyncResult> {
    const result: AddonModFeedbackSyncResult = { warnings: [], updated: false };
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(COMPONENT, feedbackId, siteId));

    const pages = await AddonModFeedbackOffline.getFeedbackResponses(feedbackId, siteId);
    if (pages.length) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      const feedback = await AddonModFeedback.getFeedbackById(pages[0].courseid, feedbackId, { siteId });
      const isOver = await this.isOver(feedback, siteId);
      const isKnown =
        (isOver || (await this.hasEndedBefore(feedback, pages, siteId))) && (await hasArrived(feedback, pages, siteId));
      if (isOver && !isKnown)
        await this.refusePages(
          pages,
          feedback,
          'addon.mod_feedback.this_feedback_is_already_submitted',
          result,
          siteId,
        );
      else if (isKnown) {
        const responses = Object.assign({}, ...pages.map((page) => page.responses)) as AddonModFeedbackResponses;
        await storeAnswers(AddonModFeedback, feedbackId, responses, { completed: true }, siteId);
        await this.dropPages(pages, result, siteId);
      } else await this.waitForChanges(feedbackId, result, [this.sendPages(pages, feedback, result, siteId)], siteId);
      if (result.updated) {
        // the user may have completed the feedback with these answers, so the stored data about it are old
        await CoreUtils.ignoreErrors(AddonModFeedback.invalidateAllFeedbackData(feedbackId, siteId));
        await this.prefetchInstanceAfterUpdate(AddonModFeedbackPrefetchHandler, feedbackId, siteId);
      }
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(feedbackId, siteId));
    return result;
  }

  /** Whether the site takes one response of each user, and has it already. */
  private async isOver(
    { id, coursemodule, multiple_submit: acceptsMore }: AddonModFeedbackFeedback,
    siteId: string,
  ): Promise<boolean> {
    return !acceptsMore && AddonModFeedback.isCompleted(id, { cmId: coursemodule, siteId });
  }

  /**
   * Whether the pages may be the last ones of a response that has ended, on a site that takes several. With the first
   * page among them, that response must be newer than the first attempt to send the page: a new response may have the
   * same answers as the one before.
   */
  private async hasEndedBefore(
    { id, coursemodule: cmId, multiple_submit: acceptsMore }: AddonModFeedbackFeedback,
    pages: AddonModFeedbackOfflineResponse[],
    siteId: string,
  ): Promise<boolean> {
    const first = pages.find(({ page }) => page === 0);
    if (!acceptsMore || (first && !first.sentat)) return false;
    const time = await AddonModFeedback.getLastCompletedTime(id, {
      cmId,
      siteId,
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
    });
    return time !== undefined && time >= (first?.sentat ?? 0);
  }

  /** @param reason Key of the text that tells why the site doesn't take the pages. */
  private async refusePages(
    pages: AddonModFeedbackOfflineResponse[],
    { name }: AddonModFeedbackFeedback,
    reason: string,
    result: AddonModFeedbackSyncResult,
    siteId: string,
  ): Promise<void> {
    const texts = (await Promise.all(pages.map((page) => getAnswerTexts(page, siteId)))).flat();
    await this.keepRefusedWork(result.warnings, name, Translate.instant(reason), { siteId, texts });
    await this.dropPages(pages, result, siteId);
  }

  private async dropPages(
    pages: AddonModFeedbackOfflineResponse[],
    result: AddonModFeedbackSyncResult,
    siteId: string,
  ): Promise<void> {
    await Promise.all(
      pages.map(({ feedbackid, page }) =>
        AddonModFeedbackOffline.deleteFeedbackPageResponses(feedbackid, page, siteId),
      ),
    );
    result.updated = true;
  }

  /** What was written for questions that are removed by now. The site takes its page without it, and doesn't say so. */
  private async findWordsOfRemovedQuestions(
    pages: AddonModFeedbackOfflineResponse[],
    feedbackId: number,
    siteId: string,
  ): Promise<{ page: number; text: unknown }[]> {
    const words = pages.flatMap(({ page, responses }) =>
      Object.entries(responses).flatMap(([field, text]) => {
        const [type, itemId] = field.split('_');
        return type.startsWith('text') && text ? [{ page, text, itemId: Number(itemId) }] : [];
      }),
    );
    if (!words.length) return [];
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const known = (await CoreUtils.ignoreErrors(AddonModFeedback.getItems(feedbackId, options)))?.items;
    return words.filter(({ itemId }) => known?.every(({ id }) => id !== itemId));
  }

  private async sendPages(
    stored: AddonModFeedbackOfflineResponse[],
    feedback: AddonModFeedbackFeedback,
    result: AddonModFeedbackSyncResult,
    siteId: string,
  ): Promise<void> {
    const { id, name } = feedback;
    const lastChange = await AddonModFeedback.getCurrentCompletedTimeModified(id, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      siteId,
    });
    // the site may have got a page, without an answer, after the user had gone on to the next one
    const sentUntil = Math.max(...stored.filter(({ sentat }) => sentat).map(({ timemodified }) => timemodified));
    const isOutdated = ({ timemodified }: AddonModFeedbackOfflineResponse): boolean =>
      lastChange > Math.max(timemodified, sentUntil);
    const outdated = stored.filter(isOutdated);
    if (outdated.length)
      await this.refusePages(outdated, feedback, 'core.warningofflinedatadeletedreason', result, siteId);

    const pages = stored.filter((page) => !isOutdated(page)).sort((a, b) => a.page - b.page);
    const removed = await this.findWordsOfRemovedQuestions(pages, id, siteId);
    for (const [index, waiting] of pages.entries()) {
      const { page } = waiting;
      await AddonModFeedbackOffline.dateAnew(pages.slice(index), siteId);
      await AddonModFeedbackOffline.noteSent(waiting, siteId);
      const change = { ...RESPONSES, siteId, key: { feedbackid: id, page } };
      await this.sendStoredChange(result, name, change, async (record) => {
        const { responses } = AddonModFeedbackOffline.parseResponse(record);
        const answer = await AddonModFeedback.processPageOnline(id, page, responses, !!record.goprevious, siteId);
        // The site wants the page again: by now it has another question that must be answered, or the answer to its
        // security question is too old. It takes the same answers with a step back, so the form begins with them.
        if (!record.goprevious && !hasMovedOn(answer, page)) {
          await AddonModFeedback.processPageOnline(id, page, responses, true, siteId);
          throw new CoreWSError({ errorcode: 'invalidform', message: Translate.instant('core.errorinvalidform') });
        }
        const texts = removed.filter((words) => words.page === page).map(({ text }) => text);
        if (texts.length) await this.keepRefusedPart(result.warnings, name, { siteId, texts });
      });
    }
  }
}

export const AddonModFeedbackSync = makeSingletonProxy(AddonModFeedbackSyncProvider);
