import type { CoreQuestionRecord } from '@/core/features/question/types';
import { SiteRefusal } from '../refusal';
import { BANK } from './bank';
import { BEHAVIOURS, countCertainty } from './behaviours';
import type { Fields, ResponseFiles, SiteQuestion } from './question-type';
import { renderQuestion } from './render';

/** What a question needs of the site: files, and where those of the answer are. */
export interface QuestionPlace {
  fileUrl(path: string): string;
  draftFiles(draftId: number): ResponseFiles[number]['files'];
}

export interface QuestionPosition {
  slot: number;
  page: number;
  /** What people read as its number. */
  number: number;
  isReview: boolean;
}

const STATUS: Record<string, string> = {
  todo: 'Not yet answered', invalid: 'Incomplete answer', complete: 'Answer saved', needsgrading: 'Complete', finished: '', gaveup: 'Not answered',
  gradedwrong: 'Incorrect', gradedpartial: 'Partially correct', gradedright: 'Correct',
};

/** A question in an attempt: what was answered, how often it was checked, and what it is worth. */
export class QuestionAttempt {
  readonly question: SiteQuestion;
  readonly behaviourName: string;
  answers: Fields = {};
  /** How good the answer was at the last check. */
  checkedShare?: number | null;
  checks = 0;
  /** Whether the question waits until somebody wants another try. */
  isBetweenTries = false;
  isFinished = false;
  sequence = 1;

  /** @param prefix What the names of its fields begin with. */
  constructor(name: string, preferredBehaviour: string, readonly prefix: string, readonly place?: QuestionPlace) {
    const question = BANK[name];
    if (!question) throw new Error(`There is no question "${name}"`);
    this.question = question;
    this.behaviourName = question.behaviour ?? preferredBehaviour;
    if (question.hasFiles) this.answers['attachments'] = prefix.replace(/\D/g, ''); // the draft area is the answer's own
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

  /** Null while the question can be answered, and when a person has to look at the answer. */
  get mark(): number | null {
    if (!this.maxMark) return 0;
    if (!this.isFinished) return null;
    if (!this.isAnswered) return 0;
    const share = this.question.mark(this.answers);
    const { hasCertainty, penalty } = this.behaviour;
    if (share === null) return null;
    const counted = hasCertainty ? countCertainty(share, this.answers) : Math.max(0, share - penalty * Math.max(0, this.checks - 1));
    return Math.round(counted * this.maxMark * 100) / 100;
  }

  get isAnswered(): boolean {
    return this.question.isAnswered(this.answers) || this.responseFiles().some(({ files }) => files.length);
  }

  get state(): string {
    if (!this.isNumbered) return this.answers['-seen'] ? this.isFinished ? 'finished' : 'complete' : 'todo';
    if (!this.isFinished) return this.openState();
    if (!this.isAnswered) return 'gaveup';
    const share = this.question.mark(this.answers);
    if (share === null) return 'needsgrading';
    return share >= 1 ? 'gradedright' : share > 0 ? 'gradedpartial' : 'gradedwrong';
  }

  /** @throws SiteRefusal When the answers belong to an earlier state of the question. */
  checkSequence(fields: Fields): void {
    const check = fields[`${this.prefix}:sequencecheck`];
    if (check !== undefined && Number(check) !== this.sequence) {
      throw new SiteRefusal('submissionoutofsequencefriendlymessage', 'Your answers have been entered elsewhere since this page was shown.');
    }
  }

  /** Keeps answers; buttons have no effect. */
  save(fields: Fields): void {
    if (!this.isFinished && !this.isBetweenTries) Object.assign(this.answers, this.ownFields(fields));
  }

  /** Takes answers, and does what a button says. */
  process(fields: Fields): void {
    const own = this.ownFields(fields);
    const { '-submit': submit, '-tryagain': tryAgain } = own;
    if (!Object.keys(own).length || this.isFinished) return;
    this.sequence++;
    if (tryAgain) this.isBetweenTries = false;
    if (this.isBetweenTries) return;

    delete own['-submit'];
    delete own['-tryagain'];
    Object.assign(this.answers, own);
    if (submit) this.check();
  }

  finish(): void {
    if (this.isFinished) return;
    this.isFinished = true;
    this.isBetweenTries = false;
    this.sequence++;
  }

  describe({ slot, page, number, isReview }: QuestionPosition): CoreQuestionRecord {
    const { question, sequence, state, isNumbered, maxMark, mark } = this;
    return {
      slot, type: question.type, page, html: renderQuestion(this, { slot, page, number, isReview }), sequencecheck: sequence, state, status: STATUS[state],
      flagged: false, maxmark: maxMark, ...isNumbered ? { number, questionnumber: String(number) } : { questionnumber: 'i' },
      ...mark !== null && isReview && { mark: mark.toFixed(2) }, settings: question.settings && JSON.stringify(question.settings),
      responsefileareas: this.responseFiles(),
    };
  }

  responseFiles(): ResponseFiles {
    const draftId = Number(this.answers['attachments']);
    return this.question.hasFiles ? [{ area: 'attachments', files: draftId ? this.place?.draftFiles(draftId) ?? [] : [] }] : [];
  }

  private openState(): string {
    const isComplete = this.question.isComplete(this.answers) && (!this.behaviour.hasCertainty || !!this.answers['-certainty']);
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

  /** Ticked boxes come as words; an empty choice is none. */
  private ownFields(fields: Fields): Fields {
    return Object.fromEntries(Object.entries(fields)
      .filter(([name]) => name.startsWith(this.prefix) && !/:(sequencecheck|flagged)$/.test(name))
      .map(([name, value]) => [name.slice(this.prefix.length), value]));
  }
}

/** Gives an attempt a question of the bank. Without a place it is only good for asking what it is worth. */
export const startQuestion = (name: string, preferredBehaviour: string, prefix: string, place?: QuestionPlace): QuestionAttempt =>
  new QuestionAttempt(name, preferredBehaviour, prefix, place);
