/*
 * Turns the server's account of one retake into something a template can show without further
 * parsing. The exported function copies the statistics and pages, and passes each pair of answer
 * HTML and statistics to a private function that picks one form for it. That choice depends first
 * on the kind of page and then on what the lesson helper can parse from the HTML; whatever it
 * can't parse stays HTML.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModLesson } from '../../services/lesson';
import {
  type AddonModLessonContentAnswer,
  AddonModLessonHelper,
  type AddonModLessonReportAnswer,
} from '../../services/lesson-helper';
import type { AddonModLessonAnswerPageWSData, AddonModLessonGetUserAttemptWSResponse } from '../../types';

/** An answer, ready to be shown, in one of its forms. */
export interface AddonModLessonShownAnswer {
  /** A button of a content page. */
  button?: AddonModLessonContentAnswer;
  checkbox?: Extract<AddonModLessonReportAnswer, { isCheckbox: true }>;
  text?: string;
  select?: Extract<AddonModLessonReportAnswer, { isSelect: true }>;
  /** Anything else, as HTML. */
  html?: string;
  /** How many have given the same answer, as HTML. Not told of buttons. */
  statistics?: string;
}

export type AddonModLessonFormattedPage = AddonModLessonAnswerPageWSData & { answers: AddonModLessonShownAnswer[] };

export interface AddonModLessonFormattedRetake {
  userstats: AddonModLessonGetUserAttemptWSResponse['userstats'];
  answerpages: AddonModLessonFormattedPage[];
}

export function formatRetake({
  userstats,
  answerpages,
}: AddonModLessonGetUserAttemptWSResponse): AddonModLessonFormattedRetake {
  // Copies are returned, so the response itself stays as it was. Missing userstats spread to an
  // empty object and missing pages or answers become empty lists, so readers need no checks for
  // them.
  return {
    userstats: {
      ...userstats,
      ...(userstats?.gradeinfo && { grade: CoreTextUtils.roundToDecimals(userstats.grade, 2) }),
    },
    answerpages: (answerpages ?? []).map((page) => ({
      ...page,
      answers: (page.answerdata?.answers ?? []).map(([html, statistics]) => formatAnswer(page, html, statistics)),
    })),
  };
}

function formatAnswer(
  page: AddonModLessonAnswerPageWSData,
  html: string,
  statistics?: string,
): AddonModLessonShownAnswer {
  if (AddonModLesson.answerPageIsContent(page))
    return { button: AddonModLessonHelper.getContentPageAnswerDataFromHtml(html) };
  if (!AddonModLesson.answerPageIsQuestion(page)) return { html, statistics };

  const answer = AddonModLessonHelper.getQuestionPageAnswerDataFromHtml(html);
  // A string means that no input was recognised, so the original HTML is shown. This test must
  // come first, as the "in" operator below throws on a string.
  if (typeof answer === 'string') return { html, statistics };
  if ('isCheckbox' in answer) return { checkbox: answer, statistics };
  return 'isText' in answer ? { text: answer.value, statistics } : { select: answer, statistics };
}
