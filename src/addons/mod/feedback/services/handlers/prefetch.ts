/*
 * Downloads a feedback for offline use and answers the questions of the course download about its
 * files, its availability and its stored data. A download reads the feedback first, then the
 * user's access rights, and these decide which further reads run side by side: everybody's
 * answers, the items with their files, and the user's own answers. Those reads go to the network,
 * so that their replies are fresh when stored. Synchronisation is handed to the sync service.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FEEDBACK_PREFETCH } from '../../constants';
import type { AddonModFeedbackAccess, AddonModFeedbackFeedback } from '../../types';
import { AddonModFeedback } from '../feedback';
import { AddonModFeedbackOffline } from '../feedback-offline';

/**
 * What the reads of one download share. Unlike in the general read options, all three are required
 * here.
 */
type Options = { readingStrategy: CoreSitesReadingStrategy; siteId: string; cmId: number };

/** Makes feedbacks available offline: the form and, for people who may see them, everybody's answers. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so these values replace fields of the same name that the base class has
    // set.
    Object.assign(this, ADDON_MOD_FEEDBACK_PREFETCH);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    const feedback = await AddonModFeedback.getFeedback(courseId, module.id);
    // When the items cannot be read, the list still has the files of the feedback itself. A
    // failure to read the feedback is not caught and rejects the call.
    const { items } = await AddonModFeedback.getItems(feedback.id).catch(() => ({ items: [] }));
    return [...this.getOwnFiles(module, feedback), ...items.flatMap(({ itemfiles = [] }) => itemfiles)];
  }

  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // When the feedback cannot be read, undefined is passed on and the base class has just the
    // module to take the files from.
    return this.getIntroFilesFromInstance(
      module,
      await AddonModFeedback.getFeedback(courseId, module.id).catch(() => undefined),
    );
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModFeedback.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    await AddonModFeedback.invalidateFeedbackData(courseId);
  }

  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const { id, timeopen, timeclose } = await AddonModFeedback.getFeedback(courseId, module.id);
    const now = CoreSiteClock.timestamp();
    // A time of 0 or a missing one sets no limit. With now = 500, timeopen = 600 or timeclose =
    // 400 gives false, while a limit of exactly 500 still passes. Checking this first saves the
    // access request.
    if ((timeopen && timeopen > now) || (timeclose && timeclose < now)) return false;
    return (await AddonModFeedback.getFeedbackAccessInformation(id, { cmId: module.id })).isopen;
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    // The site id comes from prefetchPackage and is used for the whole download, even if the user
    // changes site meanwhile.
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchFeedback(module, courseId, siteId));
  }

  async sync(
    { instance }: CoreCourseModuleData,
    _courseId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleSyncResult> {
    // imported here, as the sync itself imports this handler to update the download
    const { AddonModFeedbackSync } = await import('../feedback-sync');
    return AddonModFeedbackSync.syncFeedback(Number(instance), siteId);
  }

  private async prefetchFeedback(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // ONLY_NETWORK is asked for so that old cached replies are not taken for the download.
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId, cmId: module.id };
    const feedback = await AddonModFeedback.getFeedback(courseId, module.id, options);
    const access = await AddonModFeedback.getFeedbackAccessInformation(feedback.id, options);
    // A condition that is not met leaves false in the list, which Promise.all accepts as already
    // done. One failing read rejects the whole download.
    await Promise.all([
      this.prefetchAnswersOfAll(feedback.id, access, options),
      this.prefetchItems(module, feedback, siteId),
      access.cancomplete && access.cansubmit && !access.isempty && this.prefetchOwnAnswers(feedback.id, options),
    ]);
  }

  private async prefetchItems(
    module: CoreCourseModuleData,
    feedback: AddonModFeedbackFeedback,
    siteId: string,
  ): Promise<void> {
    // Asked of the network again, as in the other steps; here the failure is not caught, unlike in
    // getFiles, so a form without items is not taken for a complete download.
    const { items } = await AddonModFeedback.getItems(feedback.id, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      siteId,
    });
    const files = [...this.getOwnFiles(module, feedback), ...items.flatMap(({ itemfiles = [] }) => itemfiles)];
    await CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id);
  }

  /**
   * The site can only tell on which page the user is once a response has begun. So an empty first page is sent to begin
   * one. It is sent as a step back, because a step forward from the last page would submit the form.
   */
  private async prefetchOwnAnswers(feedbackId: number, options: Options): Promise<void> {
    const hasBegun = (await AddonModFeedback.getCurrentCompletedTimeModified(feedbackId, options)) > 0;
    // Offline answers also prevent the empty page from being sent, as they show that the user has
    // already started on the device.
    if (!hasBegun && !(await AddonModFeedbackOffline.hasFeedbackOfflineData(feedbackId, options.siteId))) {
      await AddonModFeedback.processPageOnline(feedbackId, 0, {}, true, options.siteId);
    }
    // Has to come after the step above, since the resume page depends on a begun response.
    await Promise.all([
      AddonModFeedback.getCurrentValues(feedbackId, options),
      AddonModFeedback.getResumePage(feedbackId, options),
    ]);
  }

  private async prefetchAnswersOfAll(
    feedbackId: number,
    access: AddonModFeedbackAccess,
    options: Options,
  ): Promise<void> {
    // Anyone with none of these three rights gets nothing of other people's answers, and not even
    // the groups are requested.
    const { canviewanalysis, canviewreports, canedititems, isanonymous } = access;
    if (!canviewanalysis && !canviewreports && !canedititems) return;

    const { groups } = await CoreGroups.getActivityGroupInfo(options.cmId, false, undefined, options.siteId, true);
    // Without groups, a single round with group 0 covers everybody. With groups 4 and 7 there are
    // two rounds, one for each, and no extra round for 0.
    const groupIds = groups.length ? groups.map(({ id }) => id) : [0];
    await Promise.all(
      groupIds.map(async (groupId) => {
        const forGroup = { ...options, groupId };
        // Each right opens its own part: canviewanalysis alone loads just the analysis, while
        // canviewreports or canedititems loads the responses. The list of people who have not
        // answered is left out for an anonymous feedback.
        await Promise.all([
          canviewanalysis && AddonModFeedback.getAnalysis(feedbackId, forGroup),
          (canviewreports || canedititems) && AddonModFeedback.getAllResponsesAnalysis(feedbackId, forGroup),
          (canviewreports || canedititems) &&
            !isanonymous &&
            AddonModFeedback.getAllNonRespondents(feedbackId, forGroup),
        ]);
      }),
    );
  }

  private getOwnFiles(module: CoreCourseModuleData, feedback: AddonModFeedbackFeedback): CoreWSFile[] {
    return [...(feedback.pageaftersubmitfiles ?? []), ...this.getIntroFilesFromInstance(module, feedback)];
  }
}

export const AddonModFeedbackPrefetchHandler = makeSingletonProxy(AddonModFeedbackPrefetchHandlerService);
