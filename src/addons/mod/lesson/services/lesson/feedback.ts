/*
 * Builds the HTML that tells a user how an answer was judged. makeFeedback opens the boxes and the
 * table around the page's contents, has addAnswerAndResponseToFeedback append rows for each part
 * of the answer, and closes the tags at the end. Both work on plain strings, so the opening and
 * closing pieces have to match.
 */
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_LESSON_MULTIANSWER_DELIMITER, AddonModLessonPageSubtypes } from '../../constants';
import type { AddonModLessonAnswerCheck, AddonModLessonLessonWSData, AddonModLessonPageWSData } from '../../types';

/** Adds an answer to a table, and below it what there is to say of it. */
export function addAnswerAndResponseToFeedback(
  feedback: string,
  answer: string,
  answerFormat: number,
  response: string,
  className: string,
): string {
  // Only HTML goes in as it is; in other formats a typed < is shown as a character instead of
  // starting a tag.
  const html = answerFormat === CoreTextFormat.FORMAT_HTML ? answer : CoreTextUtils.escapeHTML(answer);
  const responseRow = response ? `<tr><td class="cell"><div class="${className}">${response}</div></td></tr>` : '';
  return `${feedback}<tr><td class="cell">${html}</td></tr>${responseRow}`;
}

/**
 * What the user sees after an answer, as the site writes it.
 *
 * @param attempts How often the user has answered the question.
 */
export function makeFeedback(
  lesson: AddonModLessonLessonWSData,
  page: AddonModLessonPageWSData,
  check: AddonModLessonAnswerCheck,
  attempts: number,
): string {
  const {
    correctanswer,
    isessayquestion,
    studentanswer,
    studentanswerformat = CoreTextFormat.FORMAT_HTML,
    response,
  } = check;
  const text = (key: string): string => Translate.instant(`addon.mod_lesson.${key}`);
  // Shown in review only, after a wrong answer that isn't an essay. One attempt picks the first
  // text, any other number the second.
  const again =
    lesson.review && !correctanswer && !isessayquestion
      ? `<div class="box feedback">${text(attempts === 1 ? 'firstwrong' : 'secondpluswrong')}</div>`
      : '';
  // Leaves two boxes, the table and its body open, which the last line of the function closes in
  // reverse order.
  const table =
    `${again}<div class="box generalbox boxaligncenter p-y-1">${page.contents ?? ''}</div>` +
    `<div class="correctanswer generalbox"><em>${text('youranswer')}</em> : ` +
    '<div class="studentanswer m-t-2 m-b-2"><table class="generaltable"><tbody>';

  const className = isessayquestion ? 'response' : `response ${correctanswer ? 'correct' : 'incorrect'}`;
  const isNumber = page.qtype === AddonModLessonPageSubtypes.NUMERICAL;
  // With several answers, both strings are split at the same delimiter, so that the response at an
  // index belongs to the answer there. A missing response becomes empty text and gets no row.
  const [answers, responses] = page.qoption
    ? [studentanswer, response].map((joined) => joined.split(ADDON_MOD_LESSON_MULTIANSWER_DELIMITER))
    : [[isNumber ? CoreUtils.formatFloat(studentanswer) : studentanswer], [response]];
  const rows = answers.reduce(
    (html, answer, index) =>
      addAnswerAndResponseToFeedback(html, answer, studentanswerformat, responses[index] ?? '', className),
    table,
  );
  return `${rows}</tbody></table></div></div>`;
}
