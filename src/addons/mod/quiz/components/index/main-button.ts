import type {
  AddonModQuizGetAttemptAccessInformationWSResponse,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizQuizData,
} from '../../types';

/** The way into an attempt. */
export interface AddonModQuizMainButton {
  /** Key of what stands on it; empty when there is no way in. */
  text: string;
  /** What the site says to that. */
  preventMessages: string[];
}

interface Situation {
  quizAccessInfo: AddonModQuizGetQuizAccessInformationWSResponse;
  attemptAccessInfo: AddonModQuizGetAttemptAccessInformationWSResponse;
  hasAttempts: boolean;
  /** Whether the last attempt is not finished. */
  goesOn: boolean;
  /** Whether the user has something left to do, and the app can show it. */
  isPossible: boolean;
}

/** What the user can do with a quiz: begin, go on, or try it out as a teacher. */
export function getMainButton({ hasquestions }: AddonModQuizQuizData, situation: Situation): AddonModQuizMainButton {
  const { canattempt, preventaccessreasons = [] } = situation.quizAccessInfo;
  const newAttemptReasons = situation.attemptAccessInfo.preventnewattemptreasons ?? [];
  if (hasquestions === 0) return { text: '', preventMessages: [] };
  if (canattempt && !situation.goesOn && newAttemptReasons.length)
    return { text: '', preventMessages: newAttemptReasons };

  const text = getText(situation);
  if (!text) return { text: '', preventMessages: [] };
  // teachers can always try the quiz out, and are told what will keep students out
  const isPrevented = canattempt && preventaccessreasons.length > 0;
  return { text: situation.isPossible && !isPrevented ? text : '', preventMessages: preventaccessreasons };
}

function getText({ quizAccessInfo: { canattempt, canpreview }, hasAttempts, goesOn }: Situation): string {
  if (canattempt) {
    if (goesOn) return 'addon.mod_quiz.continueattemptquiz';
    return hasAttempts ? 'addon.mod_quiz.reattemptquiz' : 'addon.mod_quiz.attemptquiznow';
  }
  if (!canpreview) return '';
  return goesOn ? 'addon.mod_quiz.continuepreview' : 'addon.mod_quiz.previewquiznow';
}
