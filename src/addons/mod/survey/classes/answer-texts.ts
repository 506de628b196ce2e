/*
 * Turns a stored set of survey answers into readable lines. The key of an answer is matched with
 * the field name that formatQuestions gives, and an answer whose question can't be found, or read
 * at all, is shown as its raw value.
 */
import { toAnswerText } from '@/core/features/course/classes/answer-text';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModSurveyOfflineData } from '../services/database';
import { AddonModSurvey } from '../services/survey';
import { AddonModSurveyHelper } from '../services/survey-helper';

/** The answers to a survey, each with its question. */
export async function getAnswerTexts(
  { surveyid, answers = [] }: AddonModSurveyOfflineData,
  siteId: string,
): Promise<string[]> {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
  const questions = AddonModSurveyHelper.formatQuestions(
    await CoreUtils.ignoreErrors(AddonModSurvey.getQuestions(surveyid, options), []),
  );
  return answers.flatMap(({ key, value }) => {
    const question = questions.find(({ name }) => name === key);
    // Choices count from 1: '2' gives optionsArray[1], while '0' and '-1' give undefined.
    const answer = question?.type ? question.optionsArray[Number(value) - 1] : value;
    // the user has chosen nothing
    if (!answer) return [];
    return [question ? toAnswerText(question.text, answer) : answer];
  });
}
