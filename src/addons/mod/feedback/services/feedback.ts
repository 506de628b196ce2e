import { Injectable } from '@angular/core';
import { sendOrStore } from '@/core/classes/send-or-store';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_FEEDBACK_COMPONENT,
  ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
  ADDON_MOD_FEEDBACK_PER_PAGE,
} from '../constants';
import type {
  AddonModFeedbackItem,
  AddonModFeedbackPageItems,
  AddonModFeedbackProcessPageResult,
  AddonModFeedbackReadOptions,
  AddonModFeedbackResponses,
} from '../types';
import { AddonModFeedbackOffline } from './feedback-offline';
import * as choices from './feedback/choices';
import { fillValues, hasMovedOn, storeAnswers } from './feedback/current-answers';
import { checkDependencyItem, compareDependItemMultichoice } from './feedback/dependencies';
import { getPageFromItems } from './feedback/device-pages';
import { AddonModFeedbackLists } from './feedback/lists';

export interface AddonModFeedbackProcessPageOptions {
  goPrevious?: boolean;
  /** Whether a required answer is missing, or an answer is wrong. */
  formHasErrors?: boolean;
  courseId: number;
  cmId?: number;
  siteId?: string;
}

/** Feedbacks: forms of several pages, in which some questions depend on earlier answers. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackProvider extends AddonModFeedbackLists {
  static readonly COMPONENT = ADDON_MOD_FEEDBACK_COMPONENT;
  static readonly FORM_SUBMITTED = ADDON_MOD_FEEDBACK_FORM_SUBMITTED;
  static readonly PER_PAGE = ADDON_MOD_FEEDBACK_PER_PAGE;
  static readonly LINE_SEP = choices.LINE_SEP;
  static readonly MULTICHOICE_TYPE_SEP = choices.MULTICHOICE_TYPE_SEP;
  static readonly MULTICHOICE_ADJUST_SEP = choices.MULTICHOICE_ADJUST_SEP;
  static readonly MULTICHOICE_HIDENOSELECT = choices.MULTICHOICE_HIDENOSELECT;
  static readonly MULTICHOICERATED_VALUE_SEP = choices.MULTICHOICERATED_VALUE_SEP;

  readonly checkDependencyItem = checkDependencyItem;
  readonly compareDependItemMultichoice = compareDependItemMultichoice;

  /** Sets the current answers of the items. */
  fillValues(
    feedbackId: number,
    items: AddonModFeedbackItem[],
    options: AddonModFeedbackReadOptions = {},
  ): Promise<AddonModFeedbackItem[]> {
    return fillValues(this, feedbackId, items, options);
  }

  /** The questions that the site shows on a page. */
  async getPageItems(feedbackId: number, page: number, siteId?: string): Promise<AddonModFeedbackPageItems> {
    const site = await CoreSites.getSite(siteId);
    // which questions are on the page depends on earlier answers, so a stored answer of the site may be wrong
    return site.write(
      'mod_feedback_get_page_items',
      { feedbackid: feedbackId, page },
      { membersExpected: { items: 'object' } },
    );
  }

  /**
   * The questions on a page, with the current answers. When answers wait on the device, the site doesn't know them all,
   * and the app works out the page itself.
   */
  async getPageItemsWithValues(
    feedbackId: number,
    page: number,
    options: AddonModFeedbackReadOptions = {},
  ): Promise<AddonModFeedbackPageItems> {
    const hasAll = !(await AddonModFeedbackOffline.hasFeedbackOfflineData(feedbackId, options.siteId));
    const answer = hasAll
      ? await this.getPageItems(feedbackId, page, options.siteId).catch(() => undefined)
      : undefined;
    if (answer) return { ...answer, items: await this.fillValues(feedbackId, answer.items, options) };
    const { items } = await this.getItems(feedbackId, options);
    return getPageFromItems(await this.fillValues(feedbackId, items, options), page);
  }

  /** Sends the answers of a page, or keeps them on the device. Answers the page on which the user goes on. */
  async processPage(
    feedbackId: number,
    page: number,
    responses: AddonModFeedbackResponses,
    options: AddonModFeedbackProcessPageOptions,
  ): Promise<AddonModFeedbackProcessPageResult> {
    const { courseId, goPrevious = false, formHasErrors, siteId = CoreSites.getCurrentSiteId() } = options;
    // the site would refuse a step forward from a page on which something is missing
    const staysOrGoesBack = goPrevious || formHasErrors;
    // Pages have to arrive in their order. If this one overtook those that wait, these would be outdated, or the form
    // would end without them.
    const isNext = (await AddonModFeedbackOffline.getFeedbackResponses(feedbackId, siteId)).every(
      (waiting) => waiting.page === page,
    );
    const result = await sendOrStore({
      siteId,
      version: null,
      mustWait: !isNext,
      dropsOlderIfRefused: true,
      send: () => this.processPageOnline(feedbackId, page, responses, goPrevious, siteId),
      rows: (sent) =>
        AddonModFeedbackOffline.toResponsesRow(
          feedbackId,
          page,
          responses,
          courseId,
          siteId,
          staysOrGoesBack,
          sent?.since,
        ),
      forget: () => AddonModFeedbackOffline.deleteFeedbackPageResponses(feedbackId, page, siteId),
    });
    return result || this.findNextPage(feedbackId, page, { ...options, siteId });
  }

  /** Whether a whole response waits on the device. */
  async isCompletedOffline(feedbackId: number, options: AddonModFeedbackReadOptions = {}): Promise<boolean> {
    const pages = await AddonModFeedbackOffline.getFeedbackResponses(feedbackId, options.siteId);
    const last = pages.sort((first, second) => second.page - first.page).at(0);
    if (!last || last.goprevious) return false;
    return (await this.findNextPage(feedbackId, last.page, { ...options, courseId: last.courseid })).completed;
  }

  async processPageOnline(
    feedbackId: number,
    page: number,
    responses: AddonModFeedbackResponses,
    goPrevious = false,
    siteId?: string,
  ): Promise<AddonModFeedbackProcessPageResult> {
    const site = await CoreSites.getSite(siteId);
    const result = await site.write<AddonModFeedbackProcessPageResult>(
      'mod_feedback_process_page',
      {
        feedbackid: feedbackId,
        page,
        responses: Object.entries(responses).map(([name, value]) => ({ name, value })),
        goprevious: goPrevious,
      },
      { membersExpected: { jumpto: 'any' } },
    );
    if (goPrevious || hasMovedOn(result, page)) await storeAnswers(this, feedbackId, responses, result, siteId);
    // who may answer, the analysis and more are different now
    if (result.completed) await CoreUtils.ignoreErrors(this.invalidateAllFeedbackData(feedbackId, siteId));
    return result;
  }

  /**
   * Looks for the nearest page in a direction that has something to show, beginning with `page`. Answers false when
   * there is none.
   */
  async getPageJumpTo(
    feedbackId: number,
    page: number,
    direction: 1 | -1,
    options: AddonModFeedbackReadOptions = {},
  ): Promise<number | false> {
    for (let candidate = page; ; candidate += direction) {
      const { items, hasnextpage, hasprevpage } = await this.getPageItemsWithValues(feedbackId, candidate, {
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
        ...options,
      });
      if (items.length) return candidate;
      if (!(direction > 0 ? hasnextpage : hasprevpage)) return false;
    }
  }

  async logView(id: number, moduleViewed = false, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log(
      'mod_feedback_view_feedback',
      { feedbackid: id, moduleviewed: moduleViewed },
      ADDON_MOD_FEEDBACK_COMPONENT,
      id,
      siteId,
    );
  }

  /** Makes everything about the activity old, so that the site is asked again. */
  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    const { id } = await this.getFeedback(courseId, moduleId, { siteId });
    await CoreUtils.allPromises([
      this.invalidateFeedbackData(courseId, siteId),
      this.invalidateAllFeedbackData(id, siteId),
    ]);
  }

  async invalidateFiles(moduleId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreFilepool.invalidateFilesByComponent(siteId, ADDON_MOD_FEEDBACK_COMPONENT, moduleId);
  }

  /** Works out the next page after one whose answers wait on the device. */
  private async findNextPage(
    feedbackId: number,
    page: number,
    { goPrevious, formHasErrors, cmId, siteId }: AddonModFeedbackProcessPageOptions,
  ): Promise<AddonModFeedbackProcessPageResult> {
    const result = { jumpto: page, completed: false, offline: true };
    const options = { cmId, siteId };
    if (goPrevious ? !page : formHasErrors) return result;
    if (goPrevious) return { ...result, jumpto: (await this.getPageJumpTo(feedbackId, page - 1, -1, options)) || 0 };

    const { hasnextpage } = await this.getPageItemsWithValues(feedbackId, page, {
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      ...options,
    });
    const next = hasnextpage && (await this.getPageJumpTo(feedbackId, page + 1, 1, options));
    return next === false ? { ...result, completed: true } : { ...result, jumpto: next };
  }
}

export const AddonModFeedback = makeSingletonProxy(AddonModFeedbackProvider);
