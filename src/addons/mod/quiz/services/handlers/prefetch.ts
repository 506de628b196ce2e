import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_PREFETCH } from '../../constants';
import type {
  AddonModQuizAttemptWSData,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
} from '../../types';
import { AddonModQuizAccessRuleDelegate } from '../access-rules-delegate';
import { AddonModQuiz } from '../quiz';
import { AddonModQuizHelper } from '../quiz-helper';
import { AddonModQuizSync } from '../quiz-sync';
import { getAttemptsFeedbackFiles, optionsFor, prefetchAttempt, prefetchGradeAndFeedback } from './prefetch/attempts';

/** An activity that was synced just before its download. */
type SyncedModule = CoreCourseModuleData & { attemptFinished?: boolean };

/** Downloads what somebody needs to take a quiz without a connection: with it, the attempt begins. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    Object.assign(this, ADDON_MOD_QUIZ_PREFETCH);
  }

  /** @param canStart Whether a new attempt may be started. */
  override async download(
    module: CoreCourseModuleData,
    courseId: number,
    dirPath?: string,
    single = false,
    canStart = true,
  ): Promise<void> {
    await this.prefetch(module, courseId, single, dirPath, canStart);
  }

  /** Begins no attempt. */
  async resume(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetch(module, courseId, false, undefined, false);
  }

  /**
   * @param single Whether the user has asked for this quiz, and can be asked in turn.
   * @param canStart Whether a new attempt may be started.
   */
  override async prefetch(
    module: SyncedModule,
    courseId: number,
    single = false,
    _dirPath?: string,
    canStart = true,
  ): Promise<void> {
    // the sync has just submitted an attempt, and a new one must not begin without being asked for
    if (module.attemptFinished) {
      delete module.attemptFinished;
      return;
    }
    await this.prefetchPackage(module, courseId, (siteId) =>
      this.prefetchQuiz(module, courseId, single, canStart, siteId),
    );
    if (!canStart) await this.setStatusAfterPrefetch(await AddonModQuiz.getQuiz(courseId, module.id));
  }

  async sync(module: SyncedModule, courseId: number, siteId?: string): Promise<CoreCourseModuleSyncResult | undefined> {
    const quiz = await AddonModQuiz.getQuiz(courseId, module.id, { siteId });
    // if the sync fails, the quiz can still be downloaded
    const result = await AddonModQuizSync.syncQuiz(quiz, false, siteId).catch(() => undefined);
    module.attemptFinished = !!result?.attemptFinished;
    return result;
  }

  /** Only a quiz that can be attempted offline, and that has an attempt left. */
  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    if (CoreSites.getCurrentSite()?.isOfflineDisabled()) return false;
    const quiz = await AddonModQuiz.getQuiz(courseId, module.id);
    if (!AddonModQuiz.isQuizOffline(quiz) || quiz.hasquestions === 0) return false;

    const attempts = await AddonModQuiz.getUserAttempts(quiz.id, { cmId: module.id });
    const last = attempts.at(-1);
    return (
      quiz.attempts === 0 ||
      (quiz.attempts ?? 0) > attempts.length ||
      (!!last && !AddonModQuiz.isAttemptFinished(last.state))
    );
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    try {
      const quiz = await AddonModQuiz.getQuiz(courseId, module.id);
      const attempts = await AddonModQuiz.getUserAttempts(quiz.id, optionsFor(quiz));
      return [...this.getIntroFilesFromInstance(module, quiz), ...(await getAttemptsFeedbackFiles(quiz, attempts))];
    } catch {
      // the user is told of the size once more when the download begins
      return [];
    }
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModQuiz.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData): Promise<void> {
    await Promise.all([
      AddonModQuiz.invalidateQuizData(module.course),
      AddonModQuiz.invalidateUserAttemptsForUser(module.instance ?? 0),
    ]);
  }

  /**
   * What the access rules want to know for an attempt. Without an attempt, one is started with it.
   *
   * @param ask Whether the user can be asked.
   * @param title Key of the title under which the user is asked.
   */
  async getPreflightData(
    quiz: AddonModQuizQuizWSData,
    accessInfo: AddonModQuizGetQuizAccessInformationWSResponse,
    attempt: AddonModQuizAttemptWSData | undefined,
    ask: boolean,
    title: string,
    siteId?: string,
  ): Promise<AddonModQuizPreflightData> {
    const preflightData: AddonModQuizPreflightData = {};
    if (ask) {
      await AddonModQuizHelper.getAndCheckPreflightData(
        quiz,
        accessInfo,
        preflightData,
        attempt,
        false,
        true,
        title,
        siteId,
      );
    } else {
      await AddonModQuizAccessRuleDelegate.getFixedPreflightData(
        accessInfo.activerulenames,
        quiz,
        preflightData,
        attempt,
        true,
        siteId,
      );
      if (!attempt) await AddonModQuiz.startAttempt(quiz.id, preflightData, false, siteId);
    }
    return preflightData;
  }

  /** Corrects the state of the download: one whose attempt is over is of no use any more. */
  async setStatusAfterPrefetch(
    quiz: AddonModQuizQuizWSData,
    {
      attempts,
      statusOfUnfinished = CoreConstants.DOWNLOADED,
      ...options
    }: AddonModQuizReadOptions & {
      attempts?: AddonModQuizAttemptWSData[];
      /** State of a download whose attempt goes on. */
      statusOfUnfinished?: string;
    } = {},
  ): Promise<void> {
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    attempts ??= await AddonModQuiz.getUserAttempts(quiz.id, options);
    if (
      (await CoreFilepool.getPackageStatus(siteId, this.component, quiz.coursemodule)) === CoreConstants.NOT_DOWNLOADED
    )
      return;

    const last = attempts.at(-1);
    const isOver = !last || AddonModQuiz.isAttemptFinished(last.state);
    const status = isOver ? CoreConstants.NOT_DOWNLOADED : statusOfUnfinished;
    await CoreFilepool.storePackageStatus(siteId, status, this.component, quiz.coursemodule);
  }

  /** Brings a download and its last attempt up to date. Never starts an attempt. */
  async prefetchQuizAndLastAttempt(
    quiz: AddonModQuizQuizWSData,
    ask = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const options = optionsFor(quiz, siteId);
    const [accessInfo, attempts] = await Promise.all([
      AddonModQuiz.getQuizAccessInformation(quiz.id, options),
      AddonModQuiz.getUserAttempts(quiz.id, options),
      AddonModQuiz.getQuizRequiredQtypes(quiz.id, options),
      ...this.prefetchResults(quiz, options),
    ]);
    const last = attempts.at(-1);
    if (last)
      await prefetchAttempt(
        quiz,
        last,
        await this.getPreflightData(quiz, accessInfo, last, ask, 'core.download', siteId),
        siteId,
      );
    await this.setStatusAfterPrefetch(quiz, {
      ...options,
      attempts,
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
    });
  }

  private async prefetchQuiz(
    module: CoreCourseModuleData,
    courseId: number,
    ask: boolean,
    canStart: boolean,
    siteId: string,
  ): Promise<void> {
    const quiz = await AddonModQuiz.getQuiz(courseId, module.id, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      siteId,
    });
    const options = optionsFor(quiz, siteId);
    // these files are not needed for an attempt, so it doesn't matter if this fails
    const addFiles = (files: CoreWSFile[]): Promise<void> =>
      CoreUtils.ignoreErrors(CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id));
    const [accessInfo, attemptsBefore, { preventnewattemptreasons: reasons }] = await Promise.all([
      AddonModQuiz.getQuizAccessInformation(quiz.id, options),
      AddonModQuiz.getUserAttempts(quiz.id, options),
      AddonModQuiz.getAttemptAccessInformation(quiz.id, 0, options),
      AddonModQuiz.getQuizRequiredQtypes(quiz.id, options),
      addFiles(this.getIntroFilesFromInstance(module, quiz)),
    ]);

    const last = attemptsBefore.at(-1);
    const starts = canStart && (!last || AddonModQuiz.isAttemptFinished(last.state));
    if (starts && reasons.length) throw new CoreError(CoreTextUtils.buildMessage(reasons));
    const preflightData =
      starts || last
        ? await this.getPreflightData(quiz, accessInfo, starts ? undefined : last, ask, 'core.download', siteId)
        : {};
    const attempts = starts ? await AddonModQuiz.getUserAttempts(quiz.id, options) : attemptsBefore;

    await Promise.all([
      getAttemptsFeedbackFiles(quiz, attempts, siteId).then(addFiles),
      // the new attempt is a change on the site, but must not make this download look out of date
      starts && CoreUtils.ignoreErrors(CoreFilepool.updatePackageDownloadTime(siteId, this.component, module.id)),
      // the record of the course is only needed for some texts of the app
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
      ...this.prefetchResults(quiz, options),
    ]);
    await Promise.all(attempts.map((attempt) => prefetchAttempt(quiz, attempt, preflightData, siteId)));
    if (canStart && !(await AddonModQuizSync.hasDataToSync(quiz.id, siteId)))
      await AddonModQuizSync.setSyncTime(quiz.id, siteId);
  }

  private prefetchResults(quiz: AddonModQuizQuizWSData, options: AddonModQuizReadOptions): Promise<unknown>[] {
    return [
      AddonModQuiz.getCombinedReviewOptions(quiz.id, options),
      AddonModQuiz.getUserBestGrade(quiz.id, options),
      prefetchGradeAndFeedback(quiz, options),
      AddonModQuiz.getAttemptAccessInformation(quiz.id, 0, options),
    ];
  }
}

export const AddonModQuizPrefetchHandler = makeSingletonProxy(AddonModQuizPrefetchHandlerService);
