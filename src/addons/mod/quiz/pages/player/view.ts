import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { type AddonModQuizQuestion, prepareQuestions } from '../../classes/questions';
import type { AddonModQuizNavigationQuestion } from '../../components/navigation-modal/navigation-modal';
import { ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import type { AddonModQuizAnswerForm } from './answer-form';

interface Summary {
  questions: AddonModQuizNavigationQuestion[];
  /** Why the attempt can't be submitted in the app. */
  preventSubmitMessages: string[];
  dueDateWarning?: string;
}

/** What the player shows of an attempt: a page of questions, or the summary. */
export class AddonModQuizPlayerView {
  questions: AddonModQuizQuestion[] = [];
  /** -1 when the summary comes next. */
  nextPage = ADDON_MOD_QUIZ_NO_PAGE;
  /** -1 when there is none. */
  previousPage = ADDON_MOD_QUIZ_NO_PAGE;
  /** Absent while a page is shown. */
  summary?: Summary;
  /** All questions, to choose one. */
  navigation: AddonModQuizNavigationQuestion[] = [];
  readonly isSequential: boolean;

  constructor(
    readonly played: AddonModQuizPlayedAttempt,
    private readonly form: AddonModQuizAnswerForm,
  ) {
    this.isSequential = AddonModQuiz.isNavigationSequential(played.quiz);
  }

  /** Whether the questions can be seen again after the summary. */
  get canReturn(): boolean {
    return this.played.isInProgress && !this.played.attempt.finishedOffline;
  }

  async loadPage(page: number): Promise<void> {
    const { questions, nextpage } = await this.played.readPage(page);
    this.summary = undefined;
    this.nextPage = nextpage;
    this.previousPage = this.isSequential ? ADDON_MOD_QUIZ_NO_PAGE : page - 1;
    this.showQuestions(prepareQuestions(questions));
  }

  /** Shows the current page as the site has it since it has done something with the answers. */
  async reloadPage(): Promise<void> {
    // if this fails, the old page must not take answers that the site no longer wants
    this.showQuestions([]);
    await this.loadPage(this.played.currentPage);
  }

  async loadSummary(): Promise<void> {
    const { played } = this;
    const [questions] = await Promise.all([played.readSummary(), CoreQuestionDelegate.whenHandlersUpdated()]);
    this.summary = {
      questions,
      preventSubmitMessages: AddonModQuiz.getPreventSubmitMessages(questions),
      dueDateWarning: AddonModQuiz.getAttemptDueDateWarning(played.quiz, played.attempt),
    };
    this.showQuestions([]);
    void played.logViewSummary();
  }

  async loadNavigation(): Promise<void> {
    this.navigation = await this.played.readSummary();
  }

  private showQuestions(questions: AddonModQuizQuestion[]): void {
    this.questions = questions;
    this.form.show(this.played, questions);
  }
}
