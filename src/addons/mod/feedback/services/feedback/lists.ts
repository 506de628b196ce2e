import { CoreError } from '@/core/classes/errors/error';
import type {
  AddonModFeedbackAnonymousAttempt,
  AddonModFeedbackAttempt,
  AddonModFeedbackGroupReadOptions,
  AddonModFeedbackNamedAttempt,
  AddonModFeedbackNonRespondent,
  AddonModFeedbackNonRespondents,
  AddonModFeedbackResponsesAnalysis,
} from '../../types';
import { AddonModFeedbackReads } from './reads';

// The site sends long lists page by page. An empty page ends the list, even if the total says that there are more:
// people may have been removed since the first page.

/** Whole lists of responses, and of people without one. */
export class AddonModFeedbackLists extends AddonModFeedbackReads {
  async getAllResponsesAnalysis(
    feedbackId: number,
    options?: AddonModFeedbackGroupReadOptions,
  ): Promise<AddonModFeedbackResponsesAnalysis & { page: number }> {
    const attempts: AddonModFeedbackNamedAttempt[] = [];
    const anonattempts: AddonModFeedbackAnonymousAttempt[] = [];
    let page = 0,
      totalattempts = 0,
      totalanonattempts = 0;
    for await (const answer of this.eachPage(feedbackId, options)) {
      ({ page, totalattempts, totalanonattempts } = answer);
      attempts.push(...answer.attempts);
      anonattempts.push(...answer.anonattempts);
    }
    return { page, attempts, anonattempts, totalattempts, totalanonattempts };
  }

  async getAllNonRespondents(
    feedbackId: number,
    options?: AddonModFeedbackGroupReadOptions,
  ): Promise<AddonModFeedbackNonRespondents & { page: number }> {
    const all: AddonModFeedbackNonRespondent[] = [];
    for (let page = 0; ; page++) {
      const { users, total } = await this.getNonRespondents(feedbackId, { ...options, page });
      if (all.length < total) all.push(...users);
      if (all.length >= total || !users.length) return { page, users: all, total };
    }
  }

  /** One response. Rejects when the group has no response with that id. */
  async getAttempt(
    feedbackId: number,
    attemptId: number,
    options?: AddonModFeedbackGroupReadOptions,
  ): Promise<AddonModFeedbackAttempt> {
    for await (const { attempts, anonattempts } of this.eachPage(feedbackId, options)) {
      const found = [...attempts, ...anonattempts].find(({ id }) => id === attemptId);
      if (found) return found;
    }
    throw new CoreError('Attempt not found.');
  }

  /**
   * Loads the pages of both lists together. When one list has ended, the site sends its entries again with each later
   * page, so they are left out.
   */
  private async *eachPage(
    feedbackId: number,
    options?: AddonModFeedbackGroupReadOptions,
  ): AsyncGenerator<AddonModFeedbackResponsesAnalysis & { page: number }> {
    let named = 0,
      anonymous = 0;
    for (let page = 0; ; page++) {
      const { totalattempts, totalanonattempts, ...answer } = await this.getResponsesAnalysis(feedbackId, {
        ...options,
        page,
      });
      const attempts = named < totalattempts ? answer.attempts : [];
      const anonattempts = anonymous < totalanonattempts ? answer.anonattempts : [];
      named += attempts.length;
      anonymous += anonattempts.length;
      yield { page, attempts, anonattempts, totalattempts, totalanonattempts };
      if ((named >= totalattempts && anonymous >= totalanonattempts) || !(attempts.length + anonattempts.length))
        return;
    }
  }
}
