import type { Observable } from 'rxjs';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionBehaviourButton, CoreQuestionHiddenInput } from '@/core/features/question/types';
import { CoreUtils } from '@/core/services/utils';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModQuizAutoSave } from '../../classes/auto-save';
import type { AddonModQuizAnswerMaker, AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { type AddonModQuizQuestion, isInForm, readAnswers } from '../../classes/questions';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { hasAnswer, isChecked } from '../../services/quiz-sync/sent-answers';
import type { AddonModQuizAnswers, AddonModQuizQuizWSData } from '../../types';

const ERROR_BUTTON = '#addon-mod_quiz-connection-error-button';

/** How often answers are sent when the time is over, and the pauses between, in milliseconds. */
const LAST_TRIES = 3;
const LAST_PAUSE = 2000;

/**
 * The answers on the page of a player: saved when the user moves on and, in the background, while the user is still at
 * work.
 */
export class AddonModQuizAnswerForm {
  readonly name = 'addon-mod_quiz-player-form';

  private questions: AddonModQuizQuestion[] = [];
  private played?: AddonModQuizPlayedAttempt;
  private isClosed = false;
  private readonly autoSave: AddonModQuizAutoSave;

  /** @param updateSequenceChecks Gives the questions what the site wants to see with the next answers, by slot. */
  constructor(
    private readonly page: HTMLElement,
    private readonly siteId: string,
    private readonly updateSequenceChecks: (sequenceChecks: Record<number, CoreQuestionHiddenInput>) => void,
  ) {
    this.autoSave = new AddonModQuizAutoSave(this.name, ERROR_BUTTON, page, (answers) =>
      this.dropEmptyChoices(this.dropMissing(answers)),
    );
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
   * Takes over the questions of the next page; none for the summary. What belongs to the old ones is deleted only now:
   * if a page can't be read, the user goes on with the old one.
   */
  show(played: AddonModQuizPlayedAttempt, questions: AddonModQuizQuestion[]): void {
    this.forgetFiles();
    this.autoSave.stopCheckChangesProcess();
    this.autoSave.forgetTyped(readAnswers(questions));
    this.played = played;
    this.questions = questions;
    this.watch();
  }

  /** Saves in the background what the user changes from now on. */
  watch(): void {
    const { quiz, attempt, preflightData, offline } = this.played ?? {};
    if (quiz && attempt && preflightData && this.questions.length && !this.isClosed) {
      this.autoSave.startCheckChangesProcess(quiz, attempt, preflightData, offline);
    }
  }

  /** Stops looking for changes. */
  pause(): void {
    this.autoSave.stopCheckChangesProcess();
  }

  /** Ends everything. Resolves once the last save has come to its end. */
  async close(): Promise<void> {
    // a page that is still being loaded must not start to save answers
    this.isClosed = true;
    const saved = this.autoSave.whenSaved();
    this.autoSave.cancelAutoSave();
    this.autoSave.forgetTyped();
    this.pause();
    this.forgetFiles();
    await saved;
  }

  /** Hands over the answers, and with `finish` the whole attempt. */
  async save(finish = false, timeUp = false): Promise<void> {
    const { played } = this;
    if (!played) return;
    // a save in the background must not replace these answers with older ones
    if (played.offline) await this.autoSave.whenSaved();
    await this.send(played, () => played.save(this.makeAnswers, finish, timeUp, this.autoSave.getTypedSlots()));
    // another one may have begun meanwhile, and must not open the attempt again after its end
    if (played.offline) await this.autoSave.whenSaved();
    this.autoSave.cancelAutoSave();
    this.autoSave.hideAutoSaveError();
    if (this.element) CoreForms.triggerFormSubmittedEvent(this.element, !played.offline, this.siteId);
  }

  /**
   * Saves the answers when the time is over. They can't be sent later, so this tries several times: a connection that
   * is gone for a moment must not cost the user any answers.
   */
  async saveAtLast(): Promise<void> {
    for (let tries = 1; tries < LAST_TRIES; tries++) {
      try {
        return await this.save(false, true);
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) throw error;
        await CoreUtils.wait(LAST_PAUSE);
      }
    }
    await this.save(false, true);
  }

  /**
   * Has the site do what a button of a question says, with the answers of the page. They are not watched from then on.
   */
  async press({ name, value }: CoreQuestionBehaviourButton): Promise<void> {
    const { played } = this;
    if (!played) return;
    await this.autoSave.whenSaved();
    // a copy on the device would be outdated as soon as the site has the answers
    this.autoSave.cancelAutoSave();
    this.pause();
    try {
      await this.send(
        played,
        () => played.sendAtOnce(this.makeAnswers, { [name]: value }, this.autoSave.getTypedSlots()),
        name,
      );
    } catch (error) {
      const { quiz, attempt, preflightData, offline } = played;
      // the answers may not be stored anywhere yet, so they are saved in the background after all
      if (!this.isClosed) this.autoSave.setAutoSaveTimer(quiz, attempt, preflightData, offline);
      throw error;
    }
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
      questions,
      this.dropMissing(this.autoSave.getAnswers()),
      !!offline,
      ADDON_MOD_QUIZ_COMPONENT,
      played.quiz.coursemodule,
      this.siteId,
    );
  }

  private readonly makeAnswers: AddonModQuizAnswerMaker = async (forDevice, questions = []) => {
    const withFiles = this.questions.filter(
      (question) => isInForm(question, this.element) && this.hasOtherFiles(question),
    );
    const typed = [...this.autoSave.getTypedSlots(), ...withFiles.map(({ slot }) => slot)];
    const answers = await this.getAnswers(forDevice);
    // what somebody has answered since on another device, and not here, stays as it is there
    const newer = questions.filter(
      (question) => !typed.includes(question.slot) && (this.hasOtherFiles(question) || !hasAnswer(question, answers)),
    );
    const checks: Record<number, CoreQuestionHiddenInput> = {};
    for (const question of questions) {
      const check = CoreQuestionHelper.getQuestionSequenceCheckFromHtml(question.html);
      if (!check || newer.includes(question) || isChecked(question)) continue;
      checks[question.slot] = check;
      answers[check.name] = check.value;
    }
    this.updateSequenceChecks(checks);
    const slots = newer.map(({ slot }) => slot);
    return Object.fromEntries(
      Object.entries(answers).filter(([name]) => !slots.includes(CoreQuestion.getQuestionSlotFromName(name))),
    );
  };

  /** Whether the files that are shown differ from those that the site has told with a question. */
  private hasOtherFiles(question: AddonModQuizQuestion): boolean {
    const cmId = this.played?.quiz.coursemodule ?? 0;
    return !CoreQuestionDelegate.isSameResponse(question, {}, {}, ADDON_MOD_QUIZ_COMPONENT, cmId);
  }

  /** @param button What was pressed. The answer beside it is meant as it stands there. */
  private async send(
    { offline, quiz }: AddonModQuizPlayedAttempt,
    run: () => Promise<void>,
    button = '',
  ): Promise<void> {
    const pressed = CoreQuestion.getQuestionSlotFromName(button);
    const withFiles = this.questions.filter((question) => this.hasOtherFiles(question));
    const answers = this.autoSave.getAnswers();
    this.autoSave.doubtKnown([pressed, ...withFiles.map(({ slot }) => slot)]);
    try {
      await run();
      this.autoSave.known = answers; // the next page may not come
    } finally {
      if (!offline) await CoreUtils.ignoreErrors(this.deleteCopies(quiz));
    }
  }

  /** While files are being sent, the device keeps copies of them. It needs them longer only if answers wait there. */
  private async deleteCopies(quiz: AddonModQuizQuizWSData): Promise<void> {
    const { questions, siteId } = this;
    if (await AddonModQuizSync.hasDataToSync(quiz.id, siteId)) return;
    await Promise.all(
      questions.map((question) =>
        CoreQuestionDelegate.deleteOfflineData(question, ADDON_MOD_QUIZ_COMPONENT, quiz.coursemodule, siteId),
      ),
    );
  }

  /**
   * Leaves out questions whose fields are not on the page yet. Otherwise it would look as if the user had removed the
   * answers.
   */
  private dropMissing(answers: AddonModQuizAnswers): AddonModQuizAnswers {
    const { element } = this;
    const missing = new Set(this.questions.filter((question) => !isInForm(question, element)).map(({ slot }) => slot));
    if (!missing.size) return answers;
    return Object.fromEntries(
      Object.entries(answers).filter(([name]) => !missing.has(CoreQuestion.getQuestionSlotFromName(name))),
    );
  }

  /** Leaves out questions in which nothing is chosen: the site would take an empty text for the first choice. */
  private dropEmptyChoices(answers: AddonModQuizAnswers): AddonModQuizAnswers {
    const choices = this.questions.map(({ optionsName }) => optionsName);
    return Object.fromEntries(
      Object.entries(answers).filter(([name, value]) => value !== '' || !choices.includes(name)),
    );
  }

  /** Forgets the files that were chosen for the questions. */
  private forgetFiles(): void {
    if (this.played)
      CoreQuestionHelper.clearTmpData(this.questions, ADDON_MOD_QUIZ_COMPONENT, this.played.quiz.coursemodule);
  }
}
