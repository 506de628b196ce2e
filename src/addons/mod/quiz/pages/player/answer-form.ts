import type { Observable } from 'rxjs';
import type { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionHiddenInput } from '@/core/features/question/types';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModQuizAutoSave } from '../../classes/auto-save';
import type { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import type { AddonModQuizQuestion } from '../../classes/questions';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import type { AddonModQuizAnswers } from '../../types';

const ERROR_BUTTON = '#addon-mod_quiz-connection-error-button';

/** The answers on the page of a player: saved when the user moves on and, in the background, while the user is still at work. */
export class AddonModQuizAnswerForm {
  readonly name = 'addon-mod_quiz-player-form';

  private questions: AddonModQuizQuestion[] = [];
  private played?: AddonModQuizPlayedAttempt;
  private readonly autoSave: AddonModQuizAutoSave;

  /** @param updateSequenceChecks Gives the questions what the site wants to see with the next answers, by slot. */
  constructor(
    private readonly page: HTMLElement, private readonly siteId: string,
    private readonly updateSequenceChecks: (sequenceChecks: Record<number, CoreQuestionHiddenInput>) => void,
  ) {
    this.autoSave = new AddonModQuizAutoSave(this.name, ERROR_BUTTON, page);
  }

  private get element(): HTMLFormElement | undefined {
    return this.page.querySelector<HTMLFormElement>(`form[name="${this.name}"]`) ?? undefined;
  }

  /** Whether the last save in the background has failed, now and whenever that changes. */
  onError(): Observable<boolean> {
    return this.autoSave.onError();
  }

  /** Explains what has failed, beside what was tapped. */
  showError(event: Event): void {
    void this.autoSave.showAutoSaveError(event);
  }

  /**
   * Takes over the questions that come on the page; none for the summary. Only now what belongs to the old ones can go: when a page
   * can't be read, the user goes on with the one that is there.
   */
  show(played: AddonModQuizPlayedAttempt, questions: AddonModQuizQuestion[]): void {
    this.forgetFiles();
    this.autoSave.stopCheckChangesProcess();
    this.played = played;
    this.questions = questions;
    this.watch();
  }

  /** Saves in the background what the user changes from now on. */
  watch(): void {
    const { quiz, attempt, preflightData, offline } = this.played ?? {};
    if (quiz && attempt && preflightData && this.questions.length) {
      this.autoSave.startCheckChangesProcess(quiz, attempt, preflightData, offline);
    }
  }

  /** Stops looking for changes. */
  pause(): void {
    this.autoSave.stopCheckChangesProcess();
  }

  /** Ends everything. Resolves once the last save has come to its end. */
  async close(): Promise<void> {
    const saved = this.autoSave.whenSaved();
    this.autoSave.cancelAutoSave();
    this.pause();
    this.forgetFiles();
    await saved;
  }

  /** Hands over the answers, and with `finish` the whole attempt. When the site has moved on since, this catches up with it, once. */
  async save(finish = false, timeUp = false, isRetry = false): Promise<void> {
    const { played } = this;
    if (!played) return;
    if (played.offline) await this.autoSave.whenSaved(); // older answers must not be written over these
    try {
      await played.save(await this.getAnswers(), finish, timeUp);
    } catch (error) {
      const isOutdated = (error as CoreWSError).errorcode === 'submissionoutofsequencefriendlymessage';
      if (!isOutdated || !await this.fixSequenceChecks(played) || isRetry) throw error;
      return this.save(finish, timeUp, true);
    }
    this.autoSave.cancelAutoSave();
    this.autoSave.hideAutoSaveError();
    if (this.element) CoreForms.triggerFormSubmittedEvent(this.element, !played.offline, this.siteId);
  }

  /** The user leaves without saving. */
  abandon(): void {
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
  }

  /**
   * The answers as the site wants them.
   *
   * @param offline Whether they are for the device, where also their files wait.
   */
  async getAnswers(offline = this.played?.offline): Promise<AddonModQuizAnswers> {
    const { questions, played } = this;
    if (!played || !questions.length) return {};
    return CoreQuestionHelper.prepareAnswers(
      questions, this.autoSave.getAnswers(), !!offline, ADDON_MOD_QUIZ_COMPONENT, played.quiz.coursemodule, this.siteId,
    );
  }

  /** Answers whether the next answers stand a chance. */
  private async fixSequenceChecks(played: AddonModQuizPlayedAttempt): Promise<boolean> {
    const sequenceChecks = await played.getSequenceChecks().catch(() => undefined);
    if (sequenceChecks) this.updateSequenceChecks(sequenceChecks);
    return !!sequenceChecks;
  }

  /** Forgets the files that were chosen for the questions. */
  private forgetFiles(): void {
    if (this.played) CoreQuestionHelper.clearTmpData(this.questions, ADDON_MOD_QUIZ_COMPONENT, this.played.quiz.coursemodule);
  }
}
