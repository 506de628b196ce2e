import { Injectable } from '@angular/core';
import { getSendingTime } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_LESSON_AUTO_SYNCED, ADDON_MOD_LESSON_COMPONENT, ADDON_MOD_LESSON_SYNC_INTERVAL } from '../constants';
import type {
  AddonModLessonAutoSyncData,
  AddonModLessonFinishRetakeResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPageAttempt,
  AddonModLessonPasswordData,
  AddonModLessonSyncResult,
} from '../types';
import {
  ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE,
  ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
  ADDON_MOD_LESSON_RETAKES_TABLE,
  type AddonModLessonFinishedInSyncRecord,
  type AddonModLessonPageAttemptRecord,
  type AddonModLessonRetakeRecord,
} from './database';
import { AddonModLessonPrefetchHandler } from './handlers/prefetch';
import { AddonModLesson } from './lesson';
import { AddonModLessonOffline } from './lesson-offline';
import { getAnsweredPages, hasArrived } from './lesson/arrival';

/** What opens a lesson, with its record in any case. */
type OpenLesson = AddonModLessonPasswordData & { lesson: AddonModLessonLessonWSData };

interface SyncContext {
  lessonId: number;
  siteId: string;
  askPassword: boolean;
  /** Whether the player has asked for the sync: it shows the end of the lesson itself. */
  isFromPlayer: boolean;
  result: AddonModLessonSyncResult;
}

const RETAKE_FINISHED = 'addon.mod_lesson.warningretakefinished';

const ATTEMPTS: CoreCourseActivityTable<AddonModLessonPageAttemptRecord> = {
  table: ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
  idColumn: 'lessonid',
  getTexts: (record) => [getEssay(AddonModLessonOffline.parsePageAttempt(record))],
};

/** Sends what people have done in lessons on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModLessonSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_LESSON_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_LESSON_SYNC_INTERVAL;
  protected override componentTranslatableString = 'lesson';
  protected override readonly tables = [ATTEMPTS, { table: ADDON_MOD_LESSON_RETAKES_TABLE, idColumn: 'lessonid' }];

  constructor() {
    super('AddonModLessonSyncProvider');
  }

  /** @param retake The number of the current retake. */
  async hasDataToSync(lessonId: number, retake: number, siteId?: string): Promise<boolean> {
    const [hasAttempts, hasFinished] = await Promise.all([
      AddonModLessonOffline.hasRetakeAttempts(lessonId, retake, siteId).catch(() => false),
      AddonModLessonOffline.hasFinishedRetake(lessonId, siteId).catch(() => false),
    ]);
    return hasAttempts || hasFinished;
  }

  /** Remembers that the user can go through a retake that was finished offline. */
  async setRetakeFinishedInSync(lessonId: number, retake: number, pageId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const record: AddonModLessonFinishedInSyncRecord = {
      lessonid: lessonId,
      retake,
      pageid: pageId,
      timefinished: CoreSiteClock.timestamp(site),
    };
    await site.getDb().insertRecord(ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE, record);
  }

  async getRetakeFinishedInSync(
    lessonId: number,
    siteId?: string,
  ): Promise<AddonModLessonFinishedInSyncRecord | undefined> {
    const db = await CoreSites.getSiteDb(siteId);
    return db
      .getRecord<AddonModLessonFinishedInSyncRecord>(ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE, { lessonid: lessonId })
      .catch(() => undefined);
  }

  async deleteRetakeFinishedInSync(lessonId: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    // if this fails, the next visit to the lesson tries again
    await CoreUtils.ignoreErrors(db.deleteRecords(ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE, { lessonid: lessonId }));
  }

  /** @param force Whether to sync also those that were synced a moment ago. */
  async syncAllLessons(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all lessons', (id) => this.syncLessonsOfSite(force, id), siteId);
  }

  override async isSyncNeeded(lessonId: number, siteId?: string): Promise<boolean> {
    if (await super.isSyncNeeded(lessonId, siteId)) return true;
    const [attempts, retake] = await Promise.all([
      AddonModLessonOffline.getLessonAttempts(lessonId, siteId),
      AddonModLessonOffline.getRetake(lessonId, siteId).catch(() => undefined),
    ]);
    return this.hasChangedSinceSync(lessonId, retake ? [...attempts, retake] : attempts, siteId);
  }

  async syncLessonIfNeeded(
    lessonId: number,
    askPassword = false,
    siteId?: string,
  ): Promise<AddonModLessonSyncResult | undefined> {
    return (await this.isSyncNeeded(lessonId, siteId))
      ? this.syncLesson(lessonId, askPassword, false, siteId)
      : undefined;
  }

  /**
   * @param askPassword Whether the user can be asked for the password.
   * @param ignoreBlock Whether to sync though the lesson is open. For the player itself.
   */
  async syncLesson(
    lessonId: number,
    askPassword = false,
    ignoreBlock = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModLessonSyncResult> {
    const sync = (): Promise<AddonModLessonSyncResult> =>
      this.performSync({
        lessonId,
        siteId,
        askPassword,
        isFromPlayer: ignoreBlock,
        result: { warnings: [], updated: false },
      });
    return this.startSync(lessonId, siteId, sync, ignoreBlock ? undefined : ADDON_MOD_LESSON_COMPONENT);
  }

  private async syncLessonsOfSite(force: boolean, siteId: string): Promise<void> {
    const lessons = await AddonModLessonOffline.getAllLessonsWithData(siteId);
    await CoreUtils.allPromises(
      lessons.map(async ({ id }) => {
        const result = await this.syncUnlessDeleted(id, siteId, () =>
          force ? this.syncLesson(id, false, false, siteId) : this.syncLessonIfNeeded(id, false, siteId),
        );
        if (result) await this.keepSyncWarnings(id, result.warnings, siteId); // the lesson shows them when it is opened
        if (!result?.updated) return;
        const data: AddonModLessonAutoSyncData = { lessonId: id, warnings: result.warnings };
        CoreEvents.trigger(ADDON_MOD_LESSON_AUTO_SYNCED, data, siteId);
      }),
    );
  }

  private async performSync(context: SyncContext): Promise<AddonModLessonSyncResult> {
    const { lessonId, siteId, result } = context;
    // views that can't be sent wait for the next sync
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_LESSON_COMPONENT, lessonId, siteId));

    try {
      const changes = this.syncAttempts(context).then((opened) => this.syncRetake(context, opened));
      await this.waitForChanges(lessonId, result, [changes], siteId);
    } finally {
      if (result.updated) await invalidateProgress(lessonId, siteId);
    }
    if (result.updated && result.courseId)
      await this.prefetchInstanceAfterUpdate(AddonModLessonPrefetchHandler, lessonId, siteId);
    await CoreUtils.ignoreErrors(this.setSyncTime(lessonId, siteId));
    return result;
  }

  /** Sends the answers one by one. Answers what has opened the lesson, if that was needed. */
  private async syncAttempts(context: SyncContext): Promise<OpenLesson | undefined> {
    const { lessonId, siteId, result } = context;
    const attempts = await AddonModLessonOffline.getLessonAttempts(lessonId, siteId);
    if (!attempts.length) return undefined;

    const finished = await AddonModLessonOffline.getRetake(lessonId, siteId).catch(() => undefined);
    const latest = Math.max(...attempts.map(({ retake }) => retake), finished?.finished ? finished.retake : 0);
    const opened = await this.openLesson(context, { courseid: attempts[0].courseid, retake: latest });
    const { lesson, password = '', accessInfo } = opened;
    const forget = ({ retake, pageid, timemodified }: (typeof attempts)[0]): Promise<void> =>
      AddonModLessonOffline.deleteAttempt(lessonId, retake, pageid, timemodified, siteId);
    // The site takes no answers of teachers, and keeps silent about it. Who has answered on the device was a student then.
    const counts = ({ type }: (typeof attempts)[0]): boolean =>
      !accessInfo.canmanage || !AddonModLesson.isQuestionPage(type);
    const isCurrent = (attempt: (typeof attempts)[0]): boolean =>
      attempt.retake === accessInfo.attemptscount && counts(attempt);
    const late = attempts.filter((attempt) => !isCurrent(attempt));
    const arrived = await Promise.all(late.map((attempt) => hasArrived(attempt, siteId)));
    const lost = late.filter((_, index) => !arrived[index]);
    if (lost.length) {
      const reason = lost.every(counts) ? RETAKE_FINISHED : 'core.nopermissionerror';
      await this.refuseRetake(context, lesson, lost.map(getEssay), reason);
    }
    await CoreUtils.allPromisesIgnoringErrors(late.map(forget)); // the next sync tries again

    const current = attempts.filter(isCurrent).sort((first, second) => first.timemodified - second.timemodified);
    // a retake that was begun without a connection has to begin on the site, too, before that takes its answers
    if (current.length && !AddonModLesson.leftDuringTimed(accessInfo))
      await AddonModLesson.launchRetake(lessonId, password, undefined, false, siteId);
    const answeredPages = current.length ? await getAnsweredPages(lessonId, accessInfo.attemptscount, siteId) : [];
    for (const attempt of current) {
      const { pageid, data } = attempt;
      const isOnSite = await hasArrived(attempt, siteId);
      await this.sendChange(
        result,
        lesson.name,
        async () => {
          if (isOnSite) return;
          // answers that are sent in the same second can only be told apart by their number
          const sentAfter = answeredPages.filter((id) => id === pageid).length;
          await AddonModLessonOffline.markAsSent(attempt, await getSendingTime(siteId), sentAfter, siteId);
          await AddonModLesson.processPageOnline(lessonId, pageid, data ?? {}, { password, siteId });
          answeredPages.push(pageid);
        },
        () => forget(attempt),
        { siteId, texts: [getEssay(attempt)] },
      );
    }
    return opened;
  }

  /** Finishes the retake on the site, if the user has finished it on the device. */
  private async syncRetake(context: SyncContext, opened?: OpenLesson): Promise<void> {
    const { lessonId, siteId, result } = context;
    const forget = (): Promise<void> => AddonModLessonOffline.deleteRetake(lessonId, siteId);
    const retake = await AddonModLessonOffline.getRetake(lessonId, siteId).catch(() => undefined);
    if (!retake) return;
    // the user has not finished the retake, so there is nothing to send but the answers
    if (!retake.finished) return forget();

    const { lesson, password, accessInfo } = opened ?? (await this.openLesson(context, retake));
    if (retake.retake !== accessInfo.attemptscount) {
      // the end has arrived, though its answer got lost
      if (retake.sentat) result.updated = true;
      else if (!result.warnings.length) await this.refuseRetake(context, lesson);
      return forget();
    }
    await this.sendChange(
      result,
      lesson.name,
      async () => {
        const { courseid, finished, outoftime } = retake;
        await AddonModLessonOffline.finishRetake(
          lessonId,
          courseid,
          retake.retake,
          !!finished,
          !!outoftime,
          siteId,
          await getSendingTime(siteId),
        );
        result.finished = await AddonModLesson.finishRetakeOnline(lessonId, {
          password,
          outOfTime: !!retake.outoftime,
          siteId,
          accessInfo: lesson.retake ? accessInfo : undefined,
        });
      },
      forget,
      { siteId, texts: [] },
    );
    // the review is only an offer, and the retake was sent without it
    if (result.finished && !context.isFromPlayer)
      void CoreUtils.ignoreErrors(this.noteReview(retake, result.finished, siteId));
  }

  private async noteReview(
    { lessonid, retake }: AddonModLessonRetakeRecord,
    { data }: AddonModLessonFinishRetakeResponse,
    siteId: string,
  ): Promise<void> {
    const { pageid } = CoreUrlUtils.extractUrlParams(String(data['reviewlesson']?.value ?? ''));
    if (pageid) await this.setRetakeFinishedInSync(lessonid, retake, Number(pageid), siteId);
  }

  /** @param stored What waits on the device. */
  private async openLesson(
    { lessonId, siteId, askPassword, result }: SyncContext,
    { courseid, retake }: Pick<AddonModLessonRetakeRecord, 'courseid' | 'retake'>,
  ): Promise<OpenLesson> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
    result.courseId ??= courseid;
    const lesson = await AddonModLesson.getLessonById(courseid, lessonId, { siteId });
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, askPassword, siteId };
    try {
      return { lesson, ...(await AddonModLessonPrefetchHandler.getLessonPassword(lessonId, options)) };
    } catch (error) {
      const accessInfo = await AddonModLesson.getAccessInformation(lessonId, { siteId }).catch(() => undefined);
      if (!accessInfo || accessInfo.attemptscount <= retake) throw error;
      // the retake is over, and the lesson may open for no other
      return { lesson, accessInfo };
    }
  }

  private async refuseRetake(
    { siteId, result }: SyncContext,
    { name }: AddonModLessonLessonWSData,
    texts: unknown[] = [],
    reason = RETAKE_FINISHED,
  ): Promise<void> {
    await this.keepRefusedWork(result.warnings, name, Translate.instant(reason), {
      siteId,
      texts,
    });
  }
}

export const AddonModLessonSync = makeSingletonProxy(AddonModLessonSyncProvider);

const getEssay = ({ data }: AddonModLessonPageAttempt): unknown => data?.['answer[text]'];

/** What the site says of the user's progress has changed. */
async function invalidateProgress(lessonId: number, siteId: string): Promise<void> {
  await CoreUtils.allPromisesIgnoringErrors([
    AddonModLesson.invalidateAccessInformation(lessonId, siteId),
    AddonModLesson.invalidateContentPagesViewed(lessonId, siteId),
    AddonModLesson.invalidateQuestionsAttempts(lessonId, siteId),
    AddonModLesson.invalidateTimers(lessonId, siteId),
  ]);
}
