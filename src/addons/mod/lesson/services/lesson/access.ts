import {
  AddonModLessonJumps,
  AddonModLessonPageSubtypes,
  AddonModLessonPageTypes,
  AddonModLessonPreventReasons as Reasons,
} from '../../constants';
import type {
  AddonModLessonAnswerPageWSData,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPreventAccessReason,
} from '../../types';

/**
 * What keeps the user out; nothing when the way is free. Dates come first, then the password, which the user can do
 * something about.
 *
 * @param isReview Whether the user wants to go through a finished retake, for which no other retake has to be possible.
 */
export function getPreventAccessReason(
  info?: AddonModLessonGetAccessInformationWSResponse,
  isPasswordGiven = false,
  isReview = false,
): AddonModLessonPreventAccessReason | undefined {
  const reasons = info?.preventaccessreasons ?? [];
  return (
    reasons.find(({ reason }) => reason === Reasons.NOT_OPEN || reason === Reasons.CLOSED) ??
    (isPasswordGiven ? undefined : reasons.find(({ reason }) => reason === Reasons.PASSWORD)) ??
    reasons.find(({ reason }) => reason !== Reasons.PASSWORD && !(isReview && reason === Reasons.NO_RETAKE))
  );
}

export function isPasswordProtected(info?: AddonModLessonGetAccessInformationWSResponse): boolean {
  return !!info?.preventaccessreasons?.some(({ reason }) => reason === Reasons.PASSWORD);
}

/** Whether nothing, or only the password, keeps the user out: then the lesson can be downloaded. */
export function needsAtMostPassword({
  preventaccessreasons: reasons = [],
}: AddonModLessonGetAccessInformationWSResponse): boolean {
  return !reasons.length || (reasons.length === 1 && reasons[0].reason === Reasons.PASSWORD);
}

export function isLessonOffline(lesson: AddonModLessonLessonWSData): boolean {
  return !!lesson.allowofflineattempts;
}

/** Whether the user has left the lesson in the middle. */
export function leftDuringTimed(info?: AddonModLessonGetAccessInformationWSResponse): boolean {
  return (
    !!info?.lastpageseen && info.lastpageseen !== AddonModLessonJumps.END_OF_LESSON && !!info.leftduringtimedsession
  );
}

/** @param type The `type` of a page. */
export function isQuestionPage(type?: number): boolean {
  return type === AddonModLessonPageTypes.QUESTION;
}

/** Whether the answers on a page of a report are the buttons of a content page. */
export function answerPageIsContent({ page }: AddonModLessonAnswerPageWSData): boolean {
  return page?.qtype === AddonModLessonPageSubtypes.BRANCH_TABLE;
}

/** Whether the answers on a page of a report are those to a question. */
export function answerPageIsQuestion(answerPage: AddonModLessonAnswerPageWSData): boolean {
  return !answerPageIsContent(answerPage) && isQuestionPage(answerPage.page?.type);
}
