import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import { AddonModQuizHelper } from '../../services/quiz-helper';
import { AddonModQuizSync } from '../../services/quiz-sync';
import type { AddonModQuizAttempt, AddonModQuizGetQuizAccessInformationWSResponse, AddonModQuizPreflightData, AddonModQuizQuizWSData } from '../../types';

/** How many players there have been. Two tabs of the app may show the same quiz, and the first one to go must not let a sync in. */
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

  constructor(private readonly courseId: number, private readonly cmId: number, private readonly siteId: string) {}

  /** Starts an attempt or goes on with one. Can be called again after it has failed. Nothing when the user has left meanwhile. */
  async enter(): Promise<AddonModQuizPlayedAttempt | undefined> {
    const quiz = this.quiz ??= await AddonModQuiz.getQuiz(this.courseId, this.cmId, { cmId: this.cmId });
    if (this.hasLeft) return undefined;
    const data = this.data ??= await this.fetchData(quiz);
    if (this.hasLeft) return undefined;

    const { accessInfo, offline } = data;
    const attempt = await AddonModQuizHelper.getAndCheckPreflightData(
      quiz, accessInfo, this.preflightData, data.attempt, offline, false, 'addon.mod_quiz.startattempt', undefined, false,
      () => !this.hasLeft,
    ).catch((error: unknown) => {
      this.data = undefined; // one may have begun although no answer came, or be over by now: the next try finds out
      throw error;
    });
    data.attempt = attempt; // whatever fails from now on, the site has this attempt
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
    const warning = await this.sendKeptAnswers(quiz);
    CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id, this.operation, this.siteId);
    await AddonModQuizSync.waitForSync(quiz.id, this.siteId);

    const offline = AddonModQuiz.isQuizOffline(quiz) || await AddonModQuiz.isLastAttemptOfflineUnfinished(quiz);
    const readingStrategy = offline ? CoreSitesReadingStrategy.PREFER_CACHE : CoreSitesReadingStrategy.ONLY_NETWORK;
    const options = { cmId: this.cmId, readingStrategy };
    const [accessInfo, attempts] = await Promise.all([
      AddonModQuiz.getQuizAccessInformation(quiz.id, options), AddonModQuiz.getUserAttempts(quiz.id, options),
    ]);
    const last = attempts.at(-1);
    const goesOn = !!last && !AddonModQuiz.isAttemptFinished(last.state);
    if (warning && !goesOn) throw new CoreError(warning); // who wanted to go on has not asked for a new attempt
    if (warning) void CoreDomUtils.showAlert(undefined, warning);
    return { accessInfo, offline, attempt: goesOn ? await AddonModQuizHelper.setAttemptCalculatedData(quiz, last) : undefined };
  }

  /**
   * The session may have ended in the middle of an attempt that only the site can go on with. Answers what was dropped of it, in words.
   */
  private async sendKeptAnswers(quiz: AddonModQuizQuizWSData): Promise<string | undefined> {
    if (AddonModQuiz.isQuizOffline(quiz) || !CoreNetwork.isOnline()) return undefined;
    if (!await AddonModQuiz.isLastAttemptOfflineUnfinished(quiz, this.siteId)) return undefined;
    return (await AddonModQuizSync.syncQuiz(quiz, true, this.siteId)).warnings.at(0);
  }
}
