/*
 * Draws lesson pages and the feedback on answers as HTML. The names of the fields must match what
 * `judge` reads, and a stored attempt is read back in the form that `judge` wrote, so a change to
 * either needs the same change there. `drawPage` leaves the fields of questions to `drawFields`,
 * while `drawFeedback` works from a finished verdict.
 */
import type { SiteLesson } from './lessons';
import type { Verdict } from './judge';
import { isQuestion, type SiteLessonAnswer, type SiteLessonPage, Types } from './pages';
import type { SiteLessonAttempt } from './retakes';

const hidden = (name: string, value: number | string): string =>
  `<input type="hidden" name="${name}" value="${value}">`;

/** The HTML of a page, as the site shows it. With an attempt, it contains the user's answer. */
export function drawPage(page: SiteLessonPage, attempt?: SiteLessonAttempt): string {
  const fields = hidden('pageid', page.id) + hidden('sesskey', 'x7Kq2');
  const contents = `<div class="contents">${page.contents}</div>`;
  if (!isQuestion(page)) {
    // Every button has a form of its own, so that only its own jump is sent.
    const buttons = page.answers.map(
      ({ id, answer, jumpto }) =>
        `<form method="post" action="continue.php">${fields}${hidden('jumpto', jumpto)}<button type="submit" id="button-${id}">${answer}</button></form>`,
    );
    return `<div class="box contents">${page.contents}</div><div class="branchbuttoncontainer horizontal">${buttons.join('')}</div>`;
  }
  return (
    `<form method="post" action="continue.php">${contents}${fields}<div class="fcontainer">${drawFields(page, attempt)}</div>` +
    '<input type="submit" name="submitbutton" value="Submit"></form>'
  );
}

function drawFields({ id, qtype, several, answers }: SiteLessonPage, attempt?: SiteLessonAttempt): string {
  const given = attempt?.useranswer ?? '';
  // Choices are stored as numbers joined by commas. Splitting compares whole numbers, so 1 is not
  // found in "12,15".
  const isGiven = (answer: SiteLessonAnswer): boolean => given.split(',').includes(String(answer.id));
  if (qtype === Types.choice || qtype === Types.trueFalse) {
    return answers
      .map((answer) => {
        // Ticked boxes arrive as separate fields such as "answer[12]", while radio buttons share
        // one field whose value is the answer's number.
        const field = several
          ? `type="checkbox" name="answer[${answer.id}]" value="1"`
          : `type="radio" name="answerid" value="${answer.id}"`;
        return `<div class="answeroption"><label><input ${field} id="id_answer_${answer.id}"${isGiven(answer) ? ' checked' : ''}> ${answer.answer}</label></div>`;
      })
      .join('');
  }
  if (qtype === Types.essay) {
    // A stored essay is JSON with the text under `answer`. It is shown as plain content, without a
    // field to change it.
    return attempt
      ? `<div class="reviewessay">${(JSON.parse(given) as { answer: string }).answer}</div>`
      : `<textarea name="answer[text]" id="id_answer_${id}"></textarea>`;
  }
  if (qtype !== Types.matching)
    return `<input type="text" name="answer" id="id_answer_${id}" maxlength="200" value="${given}">`;

  // The first two answers hold the results for right and wrong pairs, as in `judgePairs`, so they
  // are not drawn.
  const pairs = answers.slice(2);
  // Sorted, as the order of the pairs would give the solution away.
  const matches = pairs.map(({ response }) => response).sort();
  return pairs
    .map(({ id: answerId, answer }, index) => {
      // The stored responses follow the order of the pairs, so the position tells which one
      // belongs here.
      const chosen = given.split(',')[index];
      // The empty option stands for no choice, and one pair left on it makes `judgePairs` treat
      // the whole answer as not given.
      const options = ['', ...matches].map(
        (match) =>
          `<option value="${match}"${match && match === chosen ? ' selected' : ''}>${match || 'Choose…'}</option>`,
      );
      return (
        `<div class="answeroption"><label for="id_response_${answerId}">${answer}</label>` +
        `<select name="response[${answerId}]" id="id_response_${answerId}">${options.join('')}</select></div>`
      );
    })
    .join('');
}

/** What users see after an answer. Can be empty. */
export function drawFeedback(
  { feedback, review }: SiteLesson,
  page: SiteLessonPage,
  verdict: Verdict,
  attempts: number,
): string {
  const { isCorrect, isEssay, told } = verdict;
  // Essays are never marked as correct, so they have to be excluded here.
  const canTryAgain = review && !isCorrect && !isEssay;
  const general = isEssay ? 'Your essay waits for your teacher.' : isCorrect ? "That's right." : "That's not it.";
  const isTold = told.some(({ response }) => response);
  // Nothing is drawn if the lesson has no response to the answer, its feedback is off and no other
  // try is offered.
  if (!isTold && !feedback && !canTryAgain) return '';

  const rows = told.map(({ given, response }, index) => {
    // Responses of the lesson replace the general sentence. Without any, that sentence stands
    // below the first part only, so three ticked boxes don't repeat it three times.
    const text = isTold ? response : index ? '' : general;
    const kind = isEssay ? '' : isCorrect ? ' correct' : ' incorrect';
    return `<tr><td class="cell">${given}</td></tr>${text && `<tr><td class="cell"><div class="response${kind}">${text}</div></td></tr>`}`;
  });
  const again = canTryAgain
    ? `<div class="box feedback">${attempts > 1 ? 'Still not right.' : 'Not quite.'} Would you like to try again?</div>`
    : '';
  return (
    `${again}<div class="box generalbox boxaligncenter py-3">${page.contents}</div><div class="correctanswer generalbox"><em>Your answer</em> : ` +
    `<div class="studentanswer mt-2 mb-2"><table class="generaltable"><tbody>${rows.join('')}</tbody></table></div></div>`
  );
}
