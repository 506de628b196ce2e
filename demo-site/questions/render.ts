/*
 * Turns the current state of an attempt into HTML without changing that state. `renderQuestion`
 * prepares a view for the renderer of the question type, then puts the heading, the controls and
 * the feedback around its result. The names of the fields begin with the prefix of the attempt,
 * because `QuestionAttempt` uses it to pick out its own fields when the form comes back.
 */
import type { QuestionAttempt, QuestionPosition } from './attempt';
import { renderButton, renderCertainty } from './behaviours';
import { correctness, type QuestionView } from './question-type';

const CORRECTNESS = { correct: 'Correct', partiallycorrect: 'Partially correct', incorrect: 'Incorrect' };

/** The complete HTML of a question, as the site shows it. */
export function renderQuestion(attempt: QuestionAttempt, { slot, number }: QuestionPosition): string {
  const { question, prefix, sequence, behaviourName, isFinished, isBetweenTries, answers, place, isNumbered } = attempt;
  // Between two tries the answer is locked as well, until the user presses "Try again".
  const isReadOnly = isFinished || isBetweenTries;
  const view: QuestionView = {
    slot,
    answers,
    isReadOnly,
    usage: Number(/\d+/.exec(prefix)?.[0]),
    name: (field) => prefix + field,
    fileUrl: (path) => place?.fileUrl(path) ?? path,
    showsMarks: isReadOnly && question.behaviour !== 'manualgraded',
  };
  const info =
    `<div class="info"><h3 class="no">${isNumbered ? `Question <span class="qno">${number}</span>` : 'Information'}</h3>` +
    `${isNumbered ? `<div class="grade">${renderMark(attempt)}</div>` : ''}</div>`;
  return (
    `<div id="question-${view.usage}-${slot}" class="que ${question.type} ${behaviourName}">${info}<div class="content"><div class="formulation clearfix">` +
    `<input type="hidden" name="${prefix}:sequencecheck" value="${sequence}">${question.render(view)}${renderControls(attempt)}</div>` +
    `${renderOutcome(attempt)}</div></div>`
  );
}

function renderMark({ mark, maxMark }: QuestionAttempt): string {
  return mark === null ? `Marked out of ${maxMark.toFixed(2)}` : `Mark ${mark.toFixed(2)} out of ${maxMark.toFixed(2)}`;
}

function renderControls({
  behaviour,
  prefix,
  answers,
  isFinished,
  isBetweenTries,
  isNumbered,
}: QuestionAttempt): string {
  if (!isNumbered) return isFinished || answers['-seen'] ? '' : `<input type="hidden" name="${prefix}-seen" value="1">`;
  const certainty = behaviour.hasCertainty
    ? renderCertainty(`${prefix}-certainty`, answers['-certainty'], isFinished)
    : '';
  // Between tries the button "Try again" from `renderOutcome` takes the place of this one.
  const button = behaviour.isChecked && !isFinished && !isBetweenTries ? renderButton(`${prefix}-submit`, 'Check') : '';
  return certainty || button ? `<div class="im-controls">${certainty}${button}</div>` : '';
}

function renderOutcome({
  question,
  behaviour,
  checkedShare,
  checks,
  isFinished,
  isBetweenTries,
  isAnswered,
  isNumbered,
  answers,
  prefix,
}: QuestionAttempt): string {
  // While the question is open, the result of the last check counts, so an answer that was only
  // saved since then doesn't change the feedback.
  const share = isFinished ? question.mark(answers) : checkedShare;
  // The share is undefined before the first check and null if a teacher has to grade the answer.
  // Neither gets feedback.
  if (!isNumbered || typeof share !== 'number' || (!isFinished && !checks)) return '';

  // A finished question without an answer is shown as incorrect, whatever share its type computes.
  const className = correctness(isAnswered ? share : 0);
  // With 3 tries and 1 check, 2 are left. The number is shown only between tries, a state that the
  // behaviours with infinite tries don't enter.
  const left = behaviour.tries - checks;
  return (
    `<div class="outcome clearfix"><h4 class="accesshide">Feedback</h4><div class="feedback"><span class="correctness ${className} badge">${CORRECTNESS[className]}</span>` +
    (isFinished && question.solution
      ? `<div class="rightanswer">The correct answer is: ${question.solution}</div>`
      : '') +
    `${isBetweenTries ? `<p>Look at it once more. Tries remaining: ${left}</p>${renderButton(`${prefix}-tryagain`, 'Try again')}` : ''}</div></div>`
  );
}
