/*
 * Turns the table of a matching question into rows, each with its stem, its select model and
 * whether the answer was right. A malformed row throws, and loaded is set only after the last row
 * has been read.
 */
import type { CoreQuestionMatchRow, CoreQuestionRecord } from '../../types';
import { readCorrectness, readSelect } from './controls';
import { required } from './parse-error';

/** Reads a table of things to match, each with a list of what could belong to it. */
export function readMatchRows(question: CoreQuestionRecord, element: HTMLElement): void {
  const rows = Array.from(element.querySelectorAll('table.answer tr'));
  required(rows.length, "Aborting because couldn't find any row.");
  question.rows = [];
  for (const row of rows) question.rows.push(readRow(row));
  question.loaded = true;
}

function readRow(row: Element): CoreQuestionMatchRow {
  const [stem, answer] = Array.from(row.querySelectorAll('td'));
  required(answer, "Aborting because couldn't the right columns.");
  const select = answer.querySelector('select');
  // A select without options fails here as well, because required rejects 0 just like undefined.
  required(select?.options.length, "Aborting because couldn't find select or options.");

  const model = readSelect(select!, "Aborting because couldn't find the value of an option.");
  // The id must come after the spread to replace the one from the model; a:1 is stored with a
  // backslash before the colon.
  return {
    ...model,
    id: model.id.replaceAll(':', '\\:'),
    text: stem.innerHTML,
    isCorrect: readCorrectness(answer),
    accessibilityLabel: answer.querySelector('label.accesshide')?.innerHTML,
  };
}
