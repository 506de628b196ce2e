import { auditTime, BehaviorSubject, fromEvent, merge, type Observable, type Subscription } from 'rxjs';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { PopoverController, Zone } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { AddonModQuizAutoSaveErrorComponent } from '../components/auto-save-error/auto-save-error';
import { AddonModQuiz } from '../services/quiz';
import { isSame } from '../services/quiz-sync/sent-answers';
import type {
  AddonModQuizAnswers,
  AddonModQuizAttemptWSData,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
} from '../types';

/** What is being answered, and where the answers go. */
type Subject = [
  quiz: AddonModQuizQuizWSData,
  attempt: AddonModQuizAttemptWSData,
  preflightData: AddonModQuizPreflightData,
  offline?: boolean,
];

const slotOf = (name: string): number => CoreQuestion.getQuestionSlotFromName(name);

const pick = (answers: AddonModQuizAnswers, isWanted: (name: string) => boolean): AddonModQuizAnswers =>
  Object.fromEntries(Object.entries(answers).filter(([name]) => isWanted(name)));

/** Saves the answers of a page while the user is still working on it. */
export class AddonModQuizAutoSave {
  protected readonly CHECK_CHANGES_INTERVAL = 5000;
  /** Time for a page to settle before its answers count as unchanged, in milliseconds. */
  private static readonly BASELINE_DELAY = 2500;
  /** While somebody is typing, the device keeps his answers once in this time, in milliseconds. */
  private static readonly KEEP_INTERVAL = 1000;

  /** What the site has, as far as the app knows. */
  known: AddonModQuizAnswers = {};
  private readonly siteId = CoreSites.getCurrentSiteId();
  private previousAnswers?: AddonModQuizAnswers;
  /** The questions that could be answered at the last check. */
  private previousSlots = new Set<number>();
  private saveTimer?: ReturnType<typeof setTimeout>;
  private baselineTimer?: ReturnType<typeof setTimeout>;
  private checkTimer?: ReturnType<typeof setInterval>;
  private touches?: Subscription;
  private pauses?: Subscription;
  /** The save that is going on. If it was cancelled meanwhile, its result is ignored. */
  private ongoingSave?: Promise<void>;
  private readonly error = new BehaviorSubject(false);
  private popoverShown = false;
  private forgetLastTyped = (): void => undefined;
  private readonly logger = CoreLogger.getInstance('AddonModQuizAutoSave');

  /**
   * @param formName Name of the form with the answers.
   * @param buttonSelector Finds what the explanation of an error points to.
   * @param page Where both are. Several tabs of the app may show a quiz.
   * @param prepare Makes of what the form holds what can be saved.
   */
  constructor(
    private readonly formName: string,
    private readonly buttonSelector: string,
    private readonly page: ParentNode = document,
    private readonly prepare = (answers: AddonModQuizAnswers): AddonModQuizAnswers => answers,
  ) {}

  /** Whether the last save has failed, now and whenever that changes. */
  onError(): Observable<boolean> {
    return this.error;
  }

  startCheckChangesProcess(...subject: Subject): void {
    if (this.checkTimer) return;
    this.previousAnswers = undefined;
    // each check would have the whole page drawn again
    Zone.runOutsideAngular(() => this.watch(subject));
  }

  /** Stops looking for changes. A save that is already due still takes place. */
  stopCheckChangesProcess(): void {
    clearTimeout(this.baselineTimer);
    clearInterval(this.checkTimer);
    this.touches?.unsubscribe();
    this.pauses?.unsubscribe();
    this.baselineTimer = undefined;
    this.checkTimer = undefined;
  }

  checkChanges(...subject: Subject): void {
    const answers = this.getAnswers();
    const { previousAnswers: previous, previousSlots: slots } = this;
    this.previousAnswers = answers;
    this.previousSlots = this.getSlots();
    const changed = Object.keys(answers).filter((name) => previous && answers[name] !== previous[name]);
    // on long pages, the last questions come late
    if (!changed.some((name) => slots.has(slotOf(name)))) return;
    const [, , , offline] = subject;
    if (!offline) this.keepTyped(subject, answers);
    this.setAutoSaveTimer(...subject);
  }

  /** Keeps what the site lacks, as the app may end before it is saved. */
  private keepTyped([quiz, attempt, preflightData]: Subject, answers: AddonModQuizAnswers): void {
    const slots = this.getTypedSlots(answers);
    const typed = pick(answers, (name) => slots.includes(slotOf(name)));
    const forgetOlder = this.forgetLastTyped;
    const { promise: isOver, resolve: forget } = Promise.withResolvers<void>();
    this.forgetLastTyped = forget;
    const leaving = {
      quiz,
      attempt,
      preflightData,
      answers: Promise.resolve(this.prepare(typed)),
      siteId: this.siteId,
    };
    void CoreUtils.ignoreErrors(AddonModQuiz.keepTyped(leaving, isOver, forgetOlder));
  }

  /**
   * To be called when the answers of a page are saved, or need not be.
   *
   * @param known What the site has of the next page.
   */
  forgetTyped(known: AddonModQuizAnswers = {}): void {
    this.forgetLastTyped();
    this.known = known;
    this.previousSlots = new Set();
  }

  /**
   * To be called when answers are sent. Whatever comes of that, the site may have them from now on.
   *
   * @param slots Questions with which more is sent than the form tells.
   */
  doubtKnown(slots: number[] = []): void {
    const typed = [...this.getTypedSlots(), ...slots];
    this.known = pick(this.known, (name) => !typed.includes(slotOf(name)));
  }

  /** The questions to which the site may have another answer than the form, as far as this page knows. */
  getTypedSlots(answers = this.getAnswers()): number[] {
    return Object.keys(answers)
      .filter((name) => !(name in this.known) || !isSame(name, answers, this.known))
      .map(slotOf);
  }

  setAutoSaveTimer(...subject: Subject): void {
    const [quiz, attempt, , offline] = subject;
    if (this.saveTimer) return;
    if (!offline && (!quiz.autosaveperiod || AddonModQuiz.isAttemptTimeNearlyOver(quiz, attempt))) return;
    // the device needs no pause, unless it could not store the answers
    const pause = offline && !this.error.value ? 0 : (quiz.autosaveperiod ?? 0) * 1000 || this.CHECK_CHANGES_INTERVAL;
    this.saveTimer = setTimeout(() => this.startSave(subject), pause);
  }

  cancelAutoSave(): void {
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
    this.ongoingSave = undefined;
  }

  /** Waits for the end of a save that is going on. Never rejects. */
  async whenSaved(): Promise<void> {
    await this.ongoingSave;
  }

  getAnswers(): AddonModQuizAnswers {
    return CoreQuestionHelper.getAnswersFromForm(this.getForm());
  }

  /** Explains what has happened, beside what was tapped or the button for it. */
  async showAutoSaveError(event?: Event): Promise<void> {
    if (this.popoverShown) return;
    this.popoverShown = true;
    try {
      const target = this.page.querySelector(this.buttonSelector);
      await CoreDomUtils.openPopover({
        component: AddonModQuizAutoSaveErrorComponent,
        event: event ?? ({ target } as unknown as Event),
      });
    } finally {
      this.popoverShown = false;
    }
  }

  hideAutoSaveError(): void {
    this.error.next(false);
    if (this.popoverShown) void PopoverController.dismiss();
  }

  private watch(subject: Subject): void {
    const check = (): void => this.checkChanges(...subject);
    this.baselineTimer = setTimeout(check, AddonModQuizAutoSave.BASELINE_DELAY);
    this.checkTimer = setInterval(check, this.CHECK_CHANGES_INTERVAL);
    // who answers before that has changed the page as it was then
    const on = (name: string): Observable<Event> => fromEvent(this.page, name, { capture: true });
    const touched = merge(on('pointerdown'), on('keydown'));
    this.touches = touched.subscribe(() => {
      // some questions may have come since the last touch
      if (!this.previousAnswers || this.getSlots().size > this.previousSlots.size) check();
    });
    // the options of a drop-down list open outside the page
    const answered = merge(touched, on('input'), on('ionChange'));
    this.touches.add(answered.pipe(auditTime(AddonModQuizAutoSave.KEEP_INTERVAL)).subscribe(check));
    // the system may end the app while it is in the background
    this.pauses = CorePlatform.pause.subscribe(() => this.saveNow(subject));
  }

  private getForm(): HTMLFormElement | null {
    return this.page.querySelector<HTMLFormElement>(`form[name="${this.formName}"]`);
  }

  private getSlots(): Set<number> {
    const names = Array.from(this.getForm()?.elements ?? [], (field) => (field as HTMLInputElement).name);
    const answers = names.filter((name) => name && !CoreQuestion.isExtraAnswer(name));
    return new Set(answers.map((name) => CoreQuestion.getQuestionSlotFromName(name)));
  }

  /** Saves at once what would otherwise be saved later. */
  private saveNow(subject: Subject): void {
    this.checkChanges(...subject);
    if (!this.saveTimer) return;
    clearTimeout(this.saveTimer);
    this.startSave(subject);
  }

  private startSave(subject: Subject): void {
    this.saveTimer = undefined;
    const save: Promise<void> = (this.ongoingSave = this.save(subject, (): boolean => this.ongoingSave === save));
  }

  /** @param isWanted Whether nobody has cancelled it meanwhile. */
  private async save(subject: Subject, isWanted: () => boolean): Promise<void> {
    const [quiz, attempt, preflightData, offline] = subject;
    const answers = (this.previousAnswers = this.getAnswers());
    this.doubtKnown();
    try {
      // the site would refuse them all if one of the others was answered on a computer since
      const typed = this.getTypedSlots(answers);
      const sent = pick(this.prepare(answers), (name) => !!offline || typed.includes(slotOf(name)));
      if (Object.keys(sent).length)
        await AddonModQuiz.saveAttempt(quiz, attempt, sent, preflightData, offline, this.siteId);
      if (!isWanted()) return;
      this.known = { ...this.known, ...sent };
      this.hideAutoSaveError();
    } catch (error) {
      if (!isWanted()) return;
      this.logger.warn('Error auto-saving data.', error);
      if (!this.error.value) {
        this.error.next(true);
        void Zone.run(() => this.showAutoSaveError());
      }
      this.setAutoSaveTimer(...subject);
    }
  }
}
