/*
 * Builds matching questions, either with lists alone or with lists and draggable answers. Both
 * forms share the rules for marking and store the same values, so they differ only in type and
 * HTML. The answers are offered in reverse order but keep their original numbers, by which they
 * are marked.
 */
import { correctness, type Fields, icon, shareOf, type SiteQuestion } from '../question-type';
import { renderSelect } from './select';

/**
 * "0" is the value of the "Choose…" option, so it counts as no choice.
 */
const isChosen = (value?: string): boolean => !!value && value !== '0';

/** Rules for marking: the correct answer for each item has the same number as the item, counted from 1. */
function rules(pairs: [string, string][]): Pick<SiteQuestion, 'mark' | 'isAnswered' | 'isComplete' | 'solution'> {
  // Field names count from 0 but answers from 1: the first item is correct if sub0 is "1", the
  // second if sub1 is "2".
  const values = (answers: Fields): (string | undefined)[] => pairs.map((_, index) => answers[`sub${index}`]);
  return {
    mark: (answers) => shareOf(values(answers).map((value, index) => value === String(index + 1))),
    isAnswered: (answers) => values(answers).some(isChosen),
    isComplete: (answers) => values(answers).every(isChosen),
    solution: pairs.map((pair) => pair.join(' → ')).join(', '),
  };
}

/** Changes the order of the answers, so that they aren't next to their items. */
const mixed = (pairs: [string, string][]): [string, string][] =>
  pairs.map(([, answer], index): [string, string] => [String(index + 1), answer]).reverse();

/** A question in which items are matched by choosing from lists. */
export const match = (text: string, pairs: [string, string][], type = 'match'): SiteQuestion => ({
  type,
  ...rules(pairs),
  render: (view) =>
    `<div class="qtext"><p>${text}</p></div><div class="ablock"><table class="answer"><tbody>` +
    pairs
      .map(([stem], index) => {
        const field = `sub${index}`;
        const right = String(index + 1);
        // The table cell gets its own class for the result, in addition to what renderSelect shows
        // on the list.
        const mark = view.showsMarks ? correctness(Number(view.answers[field] === right)) : '';
        return (
          `<tr class="r${index % 2}"><td class="text"><p>${stem}</p></td><td class="control ${mark}">` +
          `${renderSelect(view, { field, right, label: `Answer ${index + 1}`, options: [['0', 'Choose…'], ...mixed(pairs)] })}</td></tr>`
        );
      })
      .join('') +
    '</tbody></table></div>',
});

/** The same, but with dragging. */
export const dragMatch = (text: string, pairs: [string, string][]): SiteQuestion => ({
  type: 'ddmatch',
  ...rules(pairs),
  render: (view) =>
    `<div class="qtext"><p>${text}</p></div><div class="ablock"><div class="divanswer"><table class="answer"><tbody>` +
    pairs
      .map(([stem], index) => {
        const field = `sub${index}`;
        // Stays undefined until the item has an answer, which then counts as wrong in the
        // comparison below.
        const value = view.answers[field];
        const share = Number(value === String(index + 1));
        // "2" finds the answer of pairs[1]. For "0" or a missing value, the index is -1 or NaN,
        // which finds nothing, so that no answer is shown in the target.
        const answer = pairs[Number(value) - 1]?.[1];
        // The list is rendered without marks, as the cell shows the class and the icon itself.
        // Otherwise the icon would appear twice.
        const select = renderSelect(
          { ...view, showsMarks: false },
          { field, right: '', label: `Answer ${index + 1}`, options: [['0', 'Choose…'], ...mixed(pairs)] },
        );
        return (
          `<tr><td class="text"><p>${stem}</p></td><td class="control ${view.showsMarks ? correctness(share) : ''}">${select}` +
          `<ul class="matchtarget"><li class="placeholder">Drag an answer here</li>` +
          `${answer ? `<li class="matchdrag copy" data-id="${value}"><p>${answer}</p></li>` : ''}</ul>${view.showsMarks ? icon(share) : ''}</td></tr>`
        );
      })
      .join('') +
    '</tbody></table></div>' +
    `<ul class="matchorigin">${mixed(pairs)
      .map(([id, answer]) => `<li class="matchdrag" data-id="${id}"><p>${answer}</p></li>`)
      .join('')}</ul></div>`,
});
