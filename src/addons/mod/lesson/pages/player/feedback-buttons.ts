import type { AddonModLessonLessonWSData, AddonModLessonProcessPageResponse } from '../../types';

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
  { review }: AddonModLessonLessonWSData, result: AddonModLessonProcessPageResponse, answeredPageId: number,
): AddonModLessonFeedbackButton[] {
  const { correctanswer, noanswer, isessayquestion, maxattemptsreached, reviewmode, newpageid: pageId } = result;
  const isSettled = correctanswer || noanswer || isessayquestion || maxattemptsreached;
  if (!review || isSettled) return [{ label: 'addon.mod_lesson.continue', pageId }];
  return [
    ...reviewmode ? [] : [{ label: 'addon.mod_lesson.reviewquestionback', pageId: answeredPageId }],
    ...pageId === answeredPageId ? [] : [{ label: 'addon.mod_lesson.reviewquestioncontinue', pageId }],
  ];
}
