import type { CoreQuestionRecord } from '@/core/features/question/types';
import { SiteRefusal } from '../refusal';
import { BANK } from './bank';
import { BEHAVIOURS, countCertainty } from './behaviours';
import type { Fields, ResponseFiles, SiteQuestion } from './question-type';
import { renderQuestion } from './render';

/**
 * What a question needs from the site: the addresses of files, and the place for the files of its answer. `answer` is a
 * number that belongs to this answer alone.
 */
export interface QuestionPlace {
  fileUrl(path: string): string;
  answerFiles(answer: number): ResponseFiles[number]['files'];
  /** Copies the files of the answer, for the user to change them. Answers the id of the new draft area. */
  openDraft(answer: number): number;
  /** Replaces the files of the answer by those of a draft area. */
  takeDraft(draftId: number, answer: number): void;
}

export interface QuestionPosition {
  slot: number;
  page: number;
  /** The number that users see. */
  number: number;
  isReview: boolean;
}

const STATUS: Record<string, string> = {
  todo: 'Not yet answered',
  invalid: 'Incomplete answer',
  complete: 'Answer saved',
  needsgrading: 'Complete',
  finished: '',
  gaveup: 'Not answered',
  gradedwrong: 'Incorrect',
  gradedpartial: 'Partially correct',
  gradedright: 'Correct',
};

/** A question in an attempt, with its answer, the number of checks and the mark. */
export class QuestionAttempt {
  readonly question: SiteQuestion;
  readonly behaviourName: string;
  answers: Fields = {};
  /** How good the answer was at the last check, from 0 to 1. */
  checkedShare?: number | null;
  checks = 0;
  /** Whether the user has to press "Try again" before answering once more. */
  isBetweenTries = false;
  isFinished = false;
  sequence = 1;

  /** @param prefix Beginning of the names of all fields. */
  constructor(
    name: string,
    preferredBehaviour: string,
    readonly prefix: string,
    readonly place?: QuestionPlace,
  ) {
    const question = BANK[name];
    if (!question) throw new Error(`There is no question "${name}"`);
    this.question = question;
    this.behaviourName = question.behaviour ?? preferredBehaviour;
  }

  get behaviour() {
    return BEHAVIOURS[this.behaviourName] ?? BEHAVIOURS['deferredfeedback']!;
  }

  get isNumbered(): boolean {
    return this.question.type !== 'description';
  }

  get maxMark(): number {
    return this.question.maxMark ?? 1;
  }

  /** The mark. Null while the question can still be answered, and if a teacher has to grade it. */
  get mark(): number | null {
    if (!this.maxMark) return 0;
    if (!this.isFinished) return null;
    if (!this.isAnswered) return 0;
    const share = this.question.mark(this.answers);
    const { hasCertainty, penalty } = this.behaviour;
    if (share === null) return null;
    const counted = hasCertainty
      ? countCertainty(share, this.answers)
      : Math.max(0, share - penalty * Math.max(0, this.checks - 1));
    return Math.round(counted * this.maxMark * 100) / 100;
  }

  get isAnswered(): boolean {
    return this.question.isAnswered(this.answers) || this.responseFiles().some(({ files }) => files.length);
  }

  get state(): string {
    if (!this.isNumbered) return this.answers['-seen'] ? (this.isFinished ? 'finished' : 'complete') : 'todo';
    if (!this.isFinished) return this.openState();
    if (!this.isAnswered) return 'gaveup';
    const share = this.question.mark(this.answers);
    if (share === null) return 'needsgrading';
    return share >= 1 ? 'gradedright' : share > 0 ? 'gradedpartial' : 'gradedwrong';
  }

  /** @throws SiteRefusal If the question has changed since the user has loaded it. */
  checkSequence(fields: Fields): void {
    const check = fields[`${this.prefix}:sequencecheck`];
    if (check !== undefined && Number(check) !== this.sequence) {
      throw new SiteRefusal(
        'submissionoutofsequencefriendlymessage',
        'Your answers have been entered elsewhere since this page was shown.',
      );
    }
  }

  /** Stores the answers. Buttons such as "Check" have no effect. */
  save(fields: Fields): void {
    if (!this.isFinished && !this.isBetweenTries) this.take(this.ownFields(fields));
  }

  /** Stores the answers and carries out the action of a button, such as "Check". */
  process(fields: Fields): void {
    const own = this.ownFields(fields);
    const { '-submit': submit, '-tryagain': tryAgain } = own;
    if (!Object.keys(own).length || this.isFinished) return;
    this.sequence++;
    if (tryAgain) this.isBetweenTries = false;
    if (this.isBetweenTries) return;

    delete own['-submit'];
    delete own['-tryagain'];
    this.take(own);
    if (submit) this.check();
  }

  finish(): void {
    if (this.isFinished) return;
    this.isFinished = true;
    this.isBetweenTries = false;
    this.sequence++;
  }

  describe({ slot, page, number, isReview }: QuestionPosition): CoreQuestionRecord {
    const { question, sequence, state, isNumbered, maxMark, mark, place } = this;
    // each time, as somebody may have left the last one with files that he has not saved
    if (question.hasFiles && place) this.answers['attachments'] = String(place.openDraft(this.answerId));
    return {
      slot,
      type: question.type,
      page,
      html: renderQuestion(this, { slot, page, number, isReview }),
      sequencecheck: sequence,
      state,
      status: STATUS[state],
      flagged: false,
      maxmark: maxMark,
      ...(isNumbered ? { number, questionnumber: String(number) } : { questionnumber: 'i' }),
      ...(mark !== null && isReview && { mark: mark.toFixed(2) }),
      settings: question.settings && JSON.stringify(question.settings),
      responsefileareas: this.responseFiles(),
    };
  }

  responseFiles(): ResponseFiles {
    return this.question.hasFiles ? [{ area: 'attachments', files: this.place?.answerFiles(this.answerId) ?? [] }] : [];
  }

  private get answerId(): number {
    return Number(this.prefix.replace(/\D/g, ''));
  }

  private take(own: Fields): void {
    Object.assign(this.answers, own);
    if (this.question.hasFiles && own['attachments']) this.place?.takeDraft(Number(own['attachments']), this.answerId);
  }

  private openState(): string {
    const isComplete =
      this.question.isComplete(this.answers) && (!this.behaviour.hasCertainty || !!this.answers['-certainty']);
    if (this.behaviour.isChecked) return isComplete && this.behaviour.isAdaptive ? 'complete' : 'todo';
    if (isComplete) return 'complete';
    return this.isAnswered ? 'invalid' : 'todo';
  }

  private check(): void {
    if (!this.question.isComplete(this.answers)) return;
    const { tries, isAdaptive } = this.behaviour;
    this.checkedShare = this.question.mark(this.answers);
    this.checks++;
    if (isAdaptive) return;
    if (this.checkedShare === 1 || this.checks >= tries) this.finish();
    else this.isBetweenTries = true;
  }

  /** The fields of this question. The prefix is removed from their names. */
  private ownFields(fields: Fields): Fields {
    return Object.fromEntries(
      Object.entries(fields)
        .filter(([name]) => name.startsWith(this.prefix) && !/:(sequencecheck|flagged)$/.test(name))
        .map(([name, value]) => [name.slice(this.prefix.length), value]),
    );
  }
}

/** Creates the attempt at a question. If only the maximum mark is needed, the place can be left out. */
export const startQuestion = (
  name: string,
  preferredBehaviour: string,
  prefix: string,
  place?: QuestionPlace,
): QuestionAttempt => new QuestionAttempt(name, preferredBehaviour, prefix, place);
