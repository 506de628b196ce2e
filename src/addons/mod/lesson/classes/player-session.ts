import { getSendingTime } from '@/core/classes/arrived';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_LESSON_COMPONENT, AddonModLessonJumps } from '../constants';
import { AddonModLesson } from '../services/lesson';
import { AddonModLessonOffline } from '../services/lesson-offline';
import { AddonModLessonSync } from '../services/lesson-sync';
import { hasArrived } from '../services/lesson/arrival';
import { tellDataSent } from '../services/lesson/writes';
import type {
  AddonModLessonFinishRetakeResponse,
  AddonModLessonFormData,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonMessage,
  AddonModLessonPageWSData,
  AddonModLessonPossibleJumps,
  AddonModLessonProcessPageResponse,
} from '../types';

const { PREFER_CACHE, ONLY_NETWORK } = CoreSitesReadingStrategy;

export interface AddonModLessonPlayerParams {
  courseId: number;
  cmId: number;
  siteId: string;
  password?: string;
  /** Whether the user goes through a finished retake. */
  review?: boolean;
  /** The number of that retake. */
  retakeToReview?: number;
}

/** Options of calls that can also be answered on the device. */
interface CallOptions {
  readingStrategy?: CoreSitesReadingStrategy;
  jumps?: AddonModLessonPossibleJumps;
  offline?: boolean;
}

/** The retake that was played is over, and another one has begun: nothing can be done here any more. */
export class AddonModLessonRetakeGoneError extends CoreError {}

/**
 * A visit to a lesson: with the site, or without it once the connection is lost. Nobody syncs the lesson from `open` to
 * `leave`. After `leave`, whatever still goes on ends with a `CoreCanceledError`.
 */
export class AddonModLessonPlayerSession {
  lesson!: AddonModLessonLessonWSData;
  accessInfo!: AddonModLessonGetAccessInformationWSResponse;
  review: boolean;
  /** Whether the visit happens on the device. */
  offline = false;

  private password?: string;
  private jumps?: AddonModLessonPossibleJumps;
  private hasLeft = false;
  /** An answer that was sent, but to which the site has not replied. It may have arrived. */
  private unheard?: { pageData: AddonModLessonGetPageDataWSResponse; data: string; sentAt: number };
  /** Whether the end of the retake was sent without a reply of the site, too. */
  private isEndUnheard = false;

  constructor(private readonly params: AddonModLessonPlayerParams) {
    this.review = !!params.review;
    this.password = params.password;
  }

  get canManage(): boolean {
    return this.accessInfo.canmanage;
  }

  /** Finds out whether and how the lesson can be played. */
  async open(): Promise<void> {
    const { courseId, cmId, siteId, retakeToReview } = this.params;
    const lesson = (this.lesson = await this.unlessLeft(AddonModLesson.getLesson(courseId, cmId, { siteId })));
    CoreSync.blockOperation(ADDON_MOD_LESSON_COMPONENT, lesson.id, undefined, siteId);
    await this.unlessLeft(AddonModLessonSync.waitForSync(lesson.id, siteId));

    const hasOfflineData = await AddonModLessonOffline.hasOfflineData(lesson.id, siteId);
    this.offline =
      !this.review && (hasOfflineData || (!CoreNetwork.isOnline() && AddonModLesson.isLessonOffline(lesson)));
    this.accessInfo = await this.call(
      (options) => AddonModLesson.getAccessInformation(lesson.id, options),
      this.readOptions,
    );
    if (AddonModLesson.isPasswordProtected(this.accessInfo)) {
      // the password is missing after a reload of the page
      this.password ??= await AddonModLesson.getStoredPassword(lesson.id, siteId).catch(() => undefined);
    }
    const { password } = this;
    const reason = AddonModLesson.getPreventAccessReason(this.accessInfo, !!password, this.review);
    if (reason) throw new CoreError(reason.message);
    if (this.review && retakeToReview !== this.accessInfo.attemptscount - 1) {
      throw new CoreError(Translate.instant('addon.mod_lesson.errorreviewretakenotlast'));
    }

    const [opened] = await this.unlessLeft(
      Promise.all([
        password
          ? this.call((options) => AddonModLesson.getLessonWithPassword(lesson.id, options), {
              ...this.readOptions,
              password,
            })
          : lesson,
        this.offline ? this.loadJumps() : undefined,
      ]),
    );
    this.lesson = opened;
  }

  /** Begins a retake, or goes on with one. Answers the page to show. */
  async launch(pageId?: number): Promise<{ pageId: number; messages: AddonModLessonMessage[] }> {
    const {
      lesson,
      accessInfo,
      password,
      params: { siteId },
    } = this;
    const start = pageId ?? accessInfo.firstpageid;
    if (this.review) return { pageId: start, messages: [] };
    if (!this.offline) {
      try {
        const { messages } = await this.unlessLeft(
          AddonModLesson.launchRetake(lesson.id, password, pageId, false, siteId),
        );
        return { pageId: start, messages };
      } catch (error) {
        await this.goOffline(error);
      }
    }
    const retake = await AddonModLessonOffline.getRetake(lesson.id, siteId).catch(() => undefined);
    const isOver = !!retake?.finished && retake.retake === accessInfo.attemptscount;
    return { pageId: isOver ? AddonModLessonJumps.END_OF_LESSON : start, messages: [] };
  }

  /** Goes on after the end. For the site, what follows is another retake, if the user may have one. */
  async launchAgain(pageId: number): Promise<{ pageId: number; messages: AddonModLessonMessage[] }> {
    // nothing to launch: the end waits on the device until all answers are sent, also those that follow now
    if (this.offline) return { pageId, messages: [] };
    this.accessInfo = await this.unlessLeft(AddonModLesson.getAccessInformation(this.lesson.id, this.readOptions));
    return this.launch(pageId);
  }

  /**
   * When the time is over, in seconds. Only the site knows when it has begun. Nothing for those who have as long as
   * they like.
   */
  async getEndTime(): Promise<number | undefined> {
    const {
      lesson,
      params: { cmId, siteId },
    } = this;
    if (!lesson.timelimit || this.canManage || this.review) return undefined;
    const timers = await this.unlessLeft(
      AddonModLesson.getTimers(lesson.id, { cmId, siteId, readingStrategy: ONLY_NETWORK }),
    );
    const current = timers.at(-1);
    return current && current.starttime + lesson.timelimit;
  }

  readPage(pageId: number): Promise<AddonModLessonGetPageDataWSResponse> {
    const { lesson, accessInfo, jumps, review, password } = this;
    return this.call((options) => AddonModLesson.getPageData(lesson, pageId, options), {
      ...this.readOptions,
      password,
      review,
      includeContents: true,
      accessInfo,
      jumps,
      includeOfflineData: true,
    });
  }

  async readPages(): Promise<AddonModLessonPageWSData[]> {
    const options = { ...this.readOptions, password: this.password };
    const entries = await this.call((current) => AddonModLesson.getPages(this.lesson.id, current), options);
    return entries.map(({ page }) => page);
  }

  async processPage(
    pageData: AddonModLessonGetPageDataWSResponse,
    data: AddonModLessonFormData,
  ): Promise<AddonModLessonProcessPageResponse> {
    const {
      lesson,
      accessInfo,
      jumps,
      review,
      offline,
      password,
      params: { courseId, siteId },
    } = this;
    if (this.isEndUnheard && !offline) await this.checkRetakeGoesOn();
    const answer = JSON.stringify(data);
    if (this.unheard?.pageData !== pageData || this.unheard.data !== answer) this.unheard = undefined;
    const known = await this.unlessLeft(this.findUnheard(pageData));
    if (known) return known;

    // what was sent before may have arrived, also when the rest happens on the device
    if (!offline) this.unheard = review ? undefined : { pageData, data: answer, sentAt: await getSendingTime(siteId) };
    const sentAt = this.unheard?.sentAt;
    const send = (): Promise<AddonModLessonProcessPageResponse> =>
      this.call((options) => AddonModLesson.processPage(lesson, courseId, pageData, data, options), {
        password,
        review,
        offline,
        accessInfo,
        jumps,
        siteId,
        sentAt,
      });
    const result = await (offline || !sentAt ? send() : this.keepWhile(pageData, data, sentAt, send));
    this.unheard = undefined;
    if (result.sent && !review && AddonModLesson.isLessonOffline(lesson)) void this.refreshAttempts(pageData);
    return result;
  }

  /** Ends the retake. What waits on the device is sent before, if there is a connection again. */
  async finish(outOfTime = false): Promise<AddonModLessonFinishRetakeResponse> {
    const {
      lesson,
      review,
      password,
      params: { courseId, siteId },
    } = this;
    const finished = this.offline && CoreNetwork.isOnline() ? await this.sendStored(outOfTime) : undefined;
    if (finished) return finished;

    const { accessInfo, offline } = this;
    if (this.isEndUnheard && !offline) await this.checkRetakeGoesOn();
    const sentAt = offline || review ? undefined : await getSendingTime(siteId);
    this.isEndUnheard = !review;
    const end = await this.call((options) => AddonModLesson.finishRetake(lesson, courseId, options), {
      password,
      outOfTime,
      review,
      offline,
      accessInfo,
      siteId,
      sentAt,
    });
    this.isEndUnheard = false;
    return end;
  }

  /** Only the site can show what was answered in a finished retake. */
  startReview(): void {
    this.review = true;
    this.offline = false;
  }

  leave(): void {
    this.hasLeft = true;
    if (this.lesson as unknown)
      CoreSync.unblockOperation(ADDON_MOD_LESSON_COMPONENT, this.lesson.id, undefined, this.params.siteId);
  }

  private get readOptions() {
    const { cmId, siteId } = this.params;
    return { cmId, siteId, readingStrategy: this.offline ? PREFER_CACHE : ONLY_NETWORK };
  }

  /**
   * Calls the site. If it can't be reached, the device answers the call, and the rest of the visit goes on without the
   * site.
   */
  private async call<T, O extends CallOptions>(run: (options: O) => Promise<T>, options: O): Promise<T> {
    try {
      return await this.unlessLeft(run(options));
    } catch (error) {
      await this.goOffline(error);
      return this.unlessLeft(
        run(Object.assign(options, { readingStrategy: PREFER_CACHE, jumps: this.jumps, offline: true })),
      );
    }
  }

  /**
   * Goes on without the site. Rejects with the error when it means something else, or when what is needed is not on the
   * device.
   */
  private async goOffline(error: unknown): Promise<void> {
    const isPossible = !this.offline && !this.review && !this.hasLeft && AddonModLesson.isLessonOffline(this.lesson);
    if (!isPossible || CoreUtils.isWebServiceError(error) || !(await CoreUtils.promiseWorks(this.loadJumps())))
      throw error;
    this.offline = true;
  }

  private async loadJumps(): Promise<void> {
    const {
      lesson,
      params: { cmId, siteId },
    } = this;
    this.jumps = await AddonModLesson.getPagesPossibleJumps(lesson.id, { cmId, siteId, readingStrategy: PREFER_CACHE });
  }

  /**
   * Sends what waits on the device, after which the visit goes on with the site. When that fails, it stays on the
   * device. Answers what the site has said at the end, when the retake was finished before.
   */
  private async sendStored(outOfTime: boolean): Promise<AddonModLessonFinishRetakeResponse | undefined> {
    const {
      lesson,
      accessInfo,
      params: { courseId, cmId, siteId },
    } = this;
    const result = await this.unlessLeft(
      AddonModLessonSync.syncLesson(lesson.id, true, true, siteId).catch(() => undefined),
    );
    if (!result) return undefined;
    this.offline = false;

    const [warning] = result.warnings as (string | undefined)[];
    if (result.finished) {
      if (warning) void CoreDomUtils.showAlert(undefined, warning);
      tellDataSent({ lessonId: lesson.id, type: 'finish', courseId, outOfTime, review: false });
      return result.finished;
    }
    // the site may have got the end that an earlier visit has sent
    this.isEndUnheard ||= result.updated;
    if (warning) {
      this.accessInfo = await this.unlessLeft(AddonModLesson.getAccessInformation(lesson.id, { cmId, siteId }));
      if (this.accessInfo.attemptscount !== accessInfo.attemptscount) throw new AddonModLessonRetakeGoneError(warning);
      void CoreDomUtils.showAlert(undefined, warning);
    }
    return undefined;
  }

  /**
   * When the user sends an answer again to which the site has not replied, and the site has it already: answers with
   * which page to go on, as the answer would count twice. The feedback to it is lost.
   */
  private async findUnheard({
    page,
  }: AddonModLessonGetPageDataWSResponse): Promise<AddonModLessonProcessPageResponse | undefined> {
    const {
      unheard,
      offline,
      lesson: { id: lessonid },
      accessInfo: { attemptscount: retake },
      params: { siteId },
    } = this;
    if (!page || offline || !unheard) return undefined;
    if (!(await hasArrived({ lessonid, retake, pageid: page.id, type: page.type, sentat: unheard.sentAt }, siteId)))
      return undefined;

    const { lastpageseen } = await AddonModLesson.getAccessInformation(lessonid, this.readOptions);
    return { newpageid: lastpageseen, nodefaultresponse: true, sent: true };
  }

  /**
   * Keeps the answer to a question on the device while it is being sent. It is not judged: if the app ends meanwhile, the
   * next sync sends it, unless the site has an answer by then.
   */
  private keepWhile<T>(
    { page }: AddonModLessonGetPageDataWSResponse,
    data: AddonModLessonFormData,
    sentAt: number,
    send: () => Promise<T>,
  ): Promise<T> {
    const {
      lesson,
      accessInfo: { attemptscount },
      params: { courseId, siteId },
    } = this;
    if (!page || !AddonModLesson.isQuestionPage(page.type)) return send();
    const makeRows = () =>
      AddonModLessonOffline.toPageRows(
        lesson.id,
        courseId,
        attemptscount,
        page,
        data,
        AddonModLessonJumps.THIS_PAGE,
        undefined,
        false,
        undefined,
        siteId,
        sentAt,
      );
    return CoreOutbox.keepWhile(siteId, makeRows, send);
  }

  /** Rejects when the retake is over: to end it again would end the next one, and answers would count there. */
  private async checkRetakeGoesOn(): Promise<void> {
    const { attemptscount } = await this.unlessLeft(
      AddonModLesson.getAccessInformation(this.lesson.id, this.readOptions),
    );
    if (attemptscount === this.accessInfo.attemptscount) return;
    throw new AddonModLessonRetakeGoneError(Translate.instant('addon.mod_lesson.warningretakefinished'));
  }

  /** Stores what the user has done so far, as it has to be known if the connection is lost later. */
  private async refreshAttempts({ page }: AddonModLessonGetPageDataWSResponse): Promise<void> {
    const {
      lesson,
      accessInfo: { attemptscount },
      params: { cmId, siteId },
    } = this;
    const options = { cmId, siteId, readingStrategy: ONLY_NETWORK };
    await CoreUtils.ignoreErrors<unknown>(
      AddonModLesson.isQuestionPage(page?.type)
        ? AddonModLesson.getQuestionsAttemptsOnline(lesson.id, attemptscount, options)
        : AddonModLesson.getContentPagesViewedOnline(lesson.id, attemptscount, options),
    );
  }

  private async unlessLeft<T>(promise: Promise<T>): Promise<T> {
    const [outcome] = await Promise.allSettled([promise]);
    if (this.hasLeft) throw new CoreCanceledError();
    if (outcome.status === 'rejected') throw outcome.reason;
    return outcome.value;
  }
}
