/*
 * Recognises addresses of attempt reviews and offers one action for them. The action hands
 * attempt, page and quiz to the quiz helper, which finds the course module and navigates.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type {
  CoreContentLinksData,
  CoreContentLinksParams,
  CoreLinkHandlerAction,
} from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_FEATURE_NAME } from '../../constants';

/** Opens links to the review of an attempt. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizReviewLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModQuizReviewLinkHandler';
  override featureName = ADDON_MOD_QUIZ_FEATURE_NAME;
  /**
   * The attempt may stand anywhere in the query but needs digits: review.php?page=1&attempt=5
   * matches, review.php?attempt= doesn't.
   */
  override pattern = /\/mod\/quiz\/review\.php.*[?&]attempt=\d+/;

  override getActions(
    _siteIds: string[],
    _url: string,
    { attempt, page }: CoreContentLinksParams,
    _courseId?: number,
    data?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] {
    // Left undefined when the link data names no quiz, and the helper then finds it through the
    // attempt.
    const quizId = data?.['instance'] ? Number(data['instance']) : undefined;
    return [
      {
        action: async (siteId) => {
          const { AddonModQuizHelper } = await import('../quiz-helper');
          await AddonModQuizHelper.handleReviewLink(parseInt(attempt, 10), parseInt(page, 10), quizId, siteId);
        },
      },
    ];
  }
}

export const AddonModQuizReviewLinkHandler = makeSingletonProxy(AddonModQuizReviewLinkHandlerService);
