/*
 * Keeps the state of one short-answer question in an attempt: the text entered so far, whether it
 * is finished, and a counter of changes. Answers arrive as form fields whose names start with the
 * prefix of the question. describe() writes the current counter into the form, and checkSequence()
 * compares it when the form comes back, so that check has to run before process() or finish()
 * moves the counter on.
 */
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { SiteRefusal } from '../refusal';

/** Values of a form by the names of its fields. */
export type Fields = Record<string, string>;

interface BankQuestion {
  text: string;
  /**
   * In lower case and without outer spaces, because the mark compares it with an answer in that
   * form.
   */
  right: string;
}

const BANK: Record<string, BankQuestion | undefined> = {
  beam: { text: 'Which side of a loaded beam is stretched?', right: 'bottom' },
  stone: { text: 'What does stone bear badly: pushing or pulling?', right: 'pulling' },
  longest: { text: 'Which kind of bridge spans the widest gaps?', right: 'suspension' },
  arches: { text: 'What is the last stone of an arch called?', right: 'keystone' },
  span: { text: 'How many supports does the simplest beam need?', right: '2' },
};

/** A question in an attempt. */
export class QuestionAttempt {
  readonly isNumbered = true;
  readonly maxMark = 1;
  private sequence = 1;
  private answer = '';
  private isFinished = false;

  constructor(private readonly name: string, readonly prefix: string) {}

  /**
   * Null until finish() was called, then 1 or 0. For 'beam', the answer ' Bottom ' becomes
   * 'bottom' and gets 1; an empty answer gets 0.
   */
  get mark(): number | null {
    if (!this.isFinished) return null;
    return this.answer.trim().toLowerCase() === BANK[this.name]?.right ? 1 : 0;
  }

  /** @throws SiteRefusal When the answers belong to an earlier state of the question. */
  checkSequence(fields: Fields): void {
    const check = fields[`${this.prefix}:sequencecheck`];
    if (check !== undefined && Number(check) !== this.sequence) {
      throw new SiteRefusal('submissionoutofsequencefriendlymessage', 'Your answers have been entered elsewhere since this page was shown.');
    }
  }

  /**
   * Unlike process(), this leaves the counter alone, so a page that is already open still passes
   * checkSequence().
   */
  save(fields: Fields): void {
    this.answer = fields[`${this.prefix}answer`] ?? this.answer;
  }

  process(fields: Fields): void {
    const answer = fields[`${this.prefix}answer`];
    if (answer === undefined) return;
    this.answer = answer;
    // The first processed answer raises the counter from 1 to 2, so a form that still carries 1 is
    // refused.
    this.sequence++;
  }

  finish(): void {
    this.isFinished = true;
    this.sequence++;
  }

  describe({ slot, page, number, isReview }: { slot: number; page: number; number: number; isReview: boolean }): CoreQuestionRecord {
    const { prefix, sequence, answer, mark } = this, question = BANK[this.name]!;
    // Right or wrong only shows in a review. There, mark 0 is 'gradedwrong' with a text and
    // 'gaveup' with an empty answer.
    const state = isReview ? mark ? 'gradedright' : answer ? 'gradedwrong' : 'gaveup' : answer ? 'complete' : 'todo';
    const status = { gradedright: 'Correct', gradedwrong: 'Incorrect', gaveup: 'Not answered', complete: 'Answer saved', todo: 'Not yet answered' }[state];
    const html = `<div class="que shortanswer"><div class="info"><h3 class="no">Question ${number}</h3><div class="state">${status}</div>`
      + `<div class="grade">${mark === null ? 'Marked out of 1.00' : `Mark ${mark}.00 out of 1.00`}</div></div>`
      + `<div class="content"><div class="formulation"><input type="hidden" name="${prefix}:sequencecheck" value="${sequence}">`
      + `<div class="qtext"><p>${question.text}</p></div><div class="ablock"><label for="${prefix}answer">Answer:</label>`
      + `<input type="text" name="${prefix}answer" id="${prefix}answer" value="${answer.replaceAll('"', '&quot;')}"${isReview ? ' readonly' : ''}></div></div></div></div>`;
    return { slot, type: 'shortanswer', page, html, sequencecheck: sequence, state, status, number, questionnumber: String(number), responsefileareas: [] } as CoreQuestionRecord;
  }
}

export const startQuestion = (name: string, _behaviour: string, prefix: string): QuestionAttempt => new QuestionAttempt(name, prefix);
