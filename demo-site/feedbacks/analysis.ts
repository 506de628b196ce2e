/*
 * Turns stored answers into results and readable text. Answers to choices are numbers that count
 * from 1, which both functions match with the list from `choicesOf`; other answers pass through as
 * they are.
 */
import type { AddonModFeedbackItem } from '@/addons/mod/feedback/types';
import { choicesOf } from './questions';
import type { SiteResponse } from './responses';

/** Summarises all answers to a question as the site does. The results are texts, some of them JSON. */
export function analyse(item: AddonModFeedbackItem, responses: SiteResponse[]): string[] {
  // Skipped questions don't count, so shares refer to those who answered.
  const answers = responses.map((response) => response.answers[item.id]).filter(Boolean);
  if (!item.typ.startsWith('multichoice')) return answers;

  // "1####Could be better|3####Good" gives 1 and 3. Without ratings the list is empty, and `value`
  // and `avg` are left out.
  const values = [...item.presentation.matchAll(/(?:>|\|)(\d+)####/g)].map(([, value]) => Number(value));
  return choicesOf(item).map((answertext, index) => {
    // Splitting keeps choice 1 from matching "10".
    const answercount = answers.filter((answer) => answer.split('|').includes(String(index + 1))).length;
    const quotient = answers.length ? answercount / answers.length : 0;
    return JSON.stringify({
      answertext,
      answercount,
      quotient,
      ...(values.length && { value: values[index], avg: values[index] * quotient }),
    });
  });
}

/** An answer as text. */
export function printAnswer(item: AddonModFeedbackItem, answer = ''): string {
  if (!item.typ.startsWith('multichoice')) return answer;
  return answer
    .split('|')
    .map((number) => choicesOf(item)[Number(number) - 1])
    .filter(Boolean)
    .join('<br>');
}
