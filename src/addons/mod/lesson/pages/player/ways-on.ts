import { CoreUrlUtils } from '@/core/services/url-utils';
import { AddonModLessonHelper, type AddonModLessonNextActivityLink } from '../../services/lesson-helper';
import type { AddonModLessonEOLData, AddonModLessonLessonWSData, AddonModLessonProcessPageResponse } from '../../types';

/** A way on from the feedback. */
export interface AddonModLessonFeedbackButton {
  /** Key of its text. */
  label: string;
  pageId: number;
}

/**
 * Where the user can go after an answer: back, if a second try is offered, and on.
 *
 * @param answeredPageId The page that the user comes from.
 */
export function getFeedbackButtons(
  { review }: AddonModLessonLessonWSData,
  result: AddonModLessonProcessPageResponse,
  answeredPageId: number,
): AddonModLessonFeedbackButton[] {
  const { correctanswer, noanswer, isessayquestion, maxattemptsreached, reviewmode, newpageid: pageId } = result;
  const isSettled = correctanswer || noanswer || isessayquestion || maxattemptsreached;
  if (!review || isSettled) return [{ label: 'addon.mod_lesson.continue', pageId }];
  return [
    ...(reviewmode ? [] : [{ label: 'addon.mod_lesson.reviewquestionback', pageId: answeredPageId }]),
    ...(pageId === answeredPageId ? [] : [{ label: 'addon.mod_lesson.reviewquestioncontinue', pageId }]),
  ];
}

/** Where the user can go from the end: to the next activity, and through the lesson once more. */
export function getWaysOn({ activitylink, reviewlesson }: AddonModLessonEOLData): {
  activityLink: AddonModLessonNextActivityLink | undefined;
  reviewPageId: number | undefined;
} {
  const { pageid } = CoreUrlUtils.extractUrlParams(String(reviewlesson?.value ?? ''));
  return {
    activityLink: activitylink?.value ? AddonModLessonHelper.formatActivityLink(String(activitylink.value)) : undefined,
    reviewPageId: pageid ? Number(pageid) : undefined,
  };
}
