import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import { AddonModQuizHelper } from '../../services/quiz-helper';
import { AddonModQuizOffline } from '../../services/quiz-offline';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { getSent } from '../../services/quiz-sync/sent-answers';
import type {
  AddonModQuizAttempt,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
} from '../../types';

/**
 * Number of players so far, by which each blocks syncs on its own. Two tabs of the app may show the same quiz, and
 * leaving the first one must not allow a sync.
 */
let players = 0;

/** What there is to know of a quiz before an attempt. */
interface QuizData {
  accessInfo: AddonModQuizGetQuizAccessInformationWSResponse;
  /** Whether the attempt happens on the device. Decided once, for the whole visit. */
  offline: boolean;
  /** The attempt to go on with; absent for a new one. */
  attempt?: AddonModQuizAttempt;
}

/** The way into an attempt. Nobody syncs the quiz from the first step until `leave`. */
export class AddonModQuizEntrance {
  quiz?: AddonModQuizQuizWSData;

  private readonly preflightData: AddonModQuizPreflightData = {};
  private data?: QuizData;
  hasLeft = false;
  private readonly operation = `player${++players}`;

  constructor(
    private readonly courseId: number,
    private readonly cmId: number,
    private readonly siteId: string,
  ) {}

  /**
   * Starts an attempt or goes on with one. Can be called again after it has failed. Nothing when the user has left
   * meanwhile.
   */
  async enter(): Promise<AddonModQuizPlayedAttempt | undefined> {
    const quiz = (this.quiz ??= await AddonModQuiz.getQuiz(this.courseId, this.cmId, { cmId: this.cmId }));
    if (!this.data && !this.hasLeft) await this.sendKeptAnswers(quiz);
    // the user has left, so nothing would end the block of syncs that follows
    if (this.hasLeft) return undefined;
    const data = (this.data ??= await this.fetchData(quiz));
    if (this.hasLeft) return undefined;

    const { accessInfo, offline } = data;
    const attempt = await AddonModQuizHelper.getAndCheckPreflightData(
      quiz,
      accessInfo,
      this.preflightData,
      data.attempt,
      offline,
      false,
      'addon.mod_quiz.startattempt',
      undefined,
      false,
      () => !this.hasLeft,
    ).catch((error: unknown) => {
      // An attempt may have begun though no answer came, or may be over by now. So the next try reads everything again.
      this.data = undefined;
      throw error;
    });
    if (!data.attempt && !offline) void this.keepForLater(quiz);
    // whatever fails from now on, the site has this attempt
    data.attempt = attempt;
    return this.hasLeft ? undefined : new AddonModQuizPlayedAttempt(quiz, attempt, this.preflightData, offline);
  }

  /** When the time is over, in seconds. Nothing when the user need not know. */
  async getEndTime({ quiz, attempt, options }: AddonModQuizPlayedAttempt): Promise<number | undefined> {
    const { endtime } = await AddonModQuiz.getAttemptAccessInformation(quiz.id, attempt.id, options);
    const rules = this.data?.accessInfo.activerulenames ?? [];
    return endtime && endtime > 0 && AddonModQuiz.shouldShowTimeLeft(rules, attempt, endtime) ? endtime : undefined;
  }

  leave(): void {
    this.hasLeft = true;
    if (this.quiz) CoreSync.unblockOperation(ADDON_MOD_QUIZ_COMPONENT, this.quiz.id, this.operation, this.siteId);
  }

  private async fetchData(quiz: AddonModQuizQuizWSData): Promise<QuizData> {
    CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id, this.operation, this.siteId);
    await AddonModQuizSync.waitForSync(quiz.id, this.siteId);

    const offline = AddonModQuiz.isQuizOffline(quiz) || (await this.hasOfflineAttempt(quiz));
    const readingStrategy = offline ? CoreSitesReadingStrategy.PREFER_CACHE : CoreSitesReadingStrategy.ONLY_NETWORK;
    const options = { cmId: this.cmId, readingStrategy };
    // what the user has seen on the quiz's page, where he has chosen to begin or to go on
    const seen = await AddonModQuiz.getUserAttempts(quiz.id, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
    }).catch(() => []);
    const [accessInfo, attempts] = await Promise.all([
      AddonModQuiz.getQuizAccessInformation(quiz.id, options),
      AddonModQuiz.getUserAttempts(quiz.id, options),
    ]);
    const last = attempts.at(-1);
    const goesOn = AddonModQuiz.hasOpenAttempt(attempts);
    const hasWarnings = await AddonModQuizSync.showSyncWarnings(quiz.id, this.siteId);
    // the attempt that the user wanted to go on with is over: a new one must not begin without being asked for
    if (hasWarnings && !goesOn) throw new CoreSilentError('The attempt is over.');
    if (last && !goesOn && AddonModQuiz.hasOpenAttempt(seen))
      throw new CoreError(CoreTextUtils.buildMessage(AddonModQuiz.getAttemptReadableState(quiz, last)));
    return {
      accessInfo,
      offline,
      attempt: last && goesOn ? await AddonModQuizHelper.setAttemptCalculatedData(quiz, last) : undefined,
    };
  }

  /**
   * What only waits of an attempt on the site must not make it one that goes on without a connection. With a connection,
   * the site has just been asked to take what waits.
   */
  private async hasOfflineAttempt({ id }: AddonModQuizQuizWSData): Promise<boolean> {
    if (CoreNetwork.isOnline()) return false;
    const attempt = (await AddonModQuizOffline.getQuizAttempts(id, this.siteId)).at(-1);
    return !!attempt && !attempt.finished && !(await getSent(attempt.id, this.siteId)).isOnline;
  }

  /** Stores what the quiz's page needs as soon as there is an attempt, for users who lose the connection and leave. */
  private async keepForLater({ id }: AddonModQuizQuizWSData): Promise<void> {
    const options = { cmId: this.cmId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId: this.siteId };
    await CoreUtils.ignoreErrors(AddonModQuiz.getCombinedReviewOptions(id, options));
  }

  /**
   * Sends answers to an online attempt that have not arrived. If the site refuses them, they keep nobody out: an attempt
   * whose time is over takes no answers, but has to be submitted.
   */
  private async sendKeptAnswers(quiz: AddonModQuizQuizWSData): Promise<void> {
    if (AddonModQuiz.isQuizOffline(quiz) || !CoreNetwork.isOnline()) return;
    if (!(await AddonModQuiz.isLastAttemptOfflineUnfinished(quiz, this.siteId))) return;
    try {
      const { warnings } = await AddonModQuizSync.syncQuiz(quiz, true, this.siteId);
      await AddonModQuizSync.keepSyncWarnings(quiz.id, warnings, this.siteId);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
    }
  }
}
