/*
 * Downloads an H5P activity with what is needed to use it without a connection. The base class
 * gives prefetchActivity the id of the site, and this id is handed on through the later steps. The
 * activity is fetched first, because its context, options and files steer the rest; then the
 * answers of the site, the intro files, the package and the shared H5P folder are dealt with side
 * by side. Which attempts are stored depends on what the user may see.
 */
import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { isH5POfflineDisabled } from '@/core/features/h5p/classes/availability';
import { CoreH5PHelper } from '@/core/features/h5p/classes/helper';
import { CoreH5P } from '@/core/features/h5p/services/h5p';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { completePackage } from '@/core/services/iframe-utils/content-frames';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_H5PACTIVITY_PREFETCH,
  ADDON_MOD_H5PACTIVITY_STATE_ID,
  ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT as TRACK_COMPONENT,
} from '../../constants';
import type { AddonModH5PActivityAccessInfo, AddonModH5PActivityData } from '../../types';
import { AddonModH5PActivity } from '../h5pactivity';

/** Makes H5P activities available offline, with their reports and how far the user is. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Copied after super(), so these settings win over values that the base constructor has set
    // under the same names.
    Object.assign(this, ADDON_MOD_H5PACTIVITY_PREFETCH);
  }

  override async isEnabled(): Promise<boolean> {
    return AddonModH5PActivity.isPluginEnabled();
  }

  override async isDownloadable(): Promise<boolean> {
    const site = CoreSites.getCurrentSite();
    // Without a current site the first part is already false, so isH5POfflineDisabled is asked
    // only about a site that exists.
    return !!site?.canDownloadFiles() && !isH5POfflineDisabled(site);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    const activity = await AddonModH5PActivity.getH5PActivity(courseId, module.id);
    // The options are stored as bits in one number. They are decoded here in the same way as in
    // prefetchMainFile, so that the list of files and the download ask for the package with the
    // same options.
    const displayOptions = CoreH5PHelper.decodeDisplayOptions(activity.displayoptions);
    return [
      await AddonModH5PActivity.getDeployedFile(activity, { displayOptions }),
      ...this.getIntroFilesFromInstance(module, activity),
    ];
  }

  override async invalidateModule(): Promise<void> {
    // a download asks the site for all that may have changed, so no stored answer has to be made old
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchActivity(module, courseId, siteId));
  }

  protected async prefetchActivity(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // Since invalidateModule leaves stored answers alone, this has to go to the network. With a
    // stored activity, the steps below could work with old options or an old package.
    const activity = await AddonModH5PActivity.getH5PActivity(courseId, module.id, {
      siteId,
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
    });
    // None of the four needs the outcome of another. If one fails, the whole download fails,
    // though those already started run on.
    await Promise.all([
      this.prefetchAnswers(activity, siteId),
      CoreFilepool.addFilesToQueue(siteId, this.getIntroFilesFromInstance(module, activity), this.component, module.id),
      this.prefetchMainFile(module, activity, siteId),
      completePackage(CoreH5P.h5pCore.h5pFS.getExternalH5PFolderPath(siteId)),
    ]);
  }

  protected async prefetchMainFile(
    { id }: CoreCourseModuleData,
    activity: AddonModH5PActivityData,
    siteId: string,
  ): Promise<void> {
    const displayOptions = CoreH5PHelper.decodeDisplayOptions(activity.displayoptions);
    const file = await AddonModH5PActivity.getDeployedFile(activity, { displayOptions, ignoreCache: true, siteId });
    // Saved states are found by the context of the activity and not by its course module, hence
    // the itemId below. An error while deleting them is ignored, so the package is still queued.
    if (AddonModH5PActivity.isSaveStateEnabled(activity)) {
      // This has to be asked before the package is queued at the end. Later the new package could
      // already count as downloaded, and a state that belongs to the old one would be kept. A
      // package that was never downloaded also leads to deletion.
      const state = await CoreFilepool.getFileStateByUrl(siteId, CoreFileHelper.getFileUrl(file), file.timemodified);
      // a state of another version may not fit
      if (state !== CoreConstants.DOWNLOADED)
        await CoreUtils.ignoreErrors(
          CoreXAPIOffline.deleteStates(TRACK_COMPONENT, { itemId: activity.context, siteId }),
        );
    }
    await CoreFilepool.addFilesToQueue(siteId, [file], this.component, id);
  }

  protected async prefetchAnswers(activity: AddonModH5PActivityData, siteId: string): Promise<void> {
    const { id, context, coursemodule: cmId } = activity;
    // Awaited before the rest, because it decides whose attempts are fetched and is also used to
    // tell whether states are saved. Unlike the attempts and the state, it may come from the
    // store.
    const accessInfo = await AddonModH5PActivity.getAccessInformation(id, {
      cmId,
      siteId,
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
    });
    // If states aren't saved, the second entry is just false, which Promise.all accepts as a
    // finished job.
    await Promise.all([
      this.prefetchAttempts(activity, accessInfo, siteId),
      AddonModH5PActivity.isSaveStateEnabled(activity, accessInfo) &&
        CoreXAPI.getStateFromServer(TRACK_COMPONENT, context, ADDON_MOD_H5PACTIVITY_STATE_ID, {
          siteId,
          appComponent: this.component,
          appComponentId: cmId,
          readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
        }),
    ]);
  }

  /**
   * Reviewers get the attempts and profiles of all users, but not the results of each attempt.
   * Others get their own attempts with results, and only if the activity tracks them: with
   * enabletracking at 0 and no right to review, nothing is requested.
   */
  private async prefetchAttempts(
    { id, coursemodule: cmId, course, enabletracking }: AddonModH5PActivityData,
    { canreviewattempts }: AddonModH5PActivityAccessInfo,
    siteId: string,
  ): Promise<void> {
    const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    if (canreviewattempts) {
      // A site that can't list the attempts of users isn't an error here: the method ends early
      // and the other parts of the download go on.
      if (!(await AddonModH5PActivity.canGetUsersAttempts(siteId))) return;
      const users = await AddonModH5PActivity.getAllUsersAttempts(id, options);
      await CoreUser.prefetchProfiles(
        users.map(({ userid }) => userid),
        course,
        siteId,
      );
    } else if (enabletracking) {
      // Taken from the site of the download, which needn't be the current one.
      const userId = (await CoreSites.getSite(siteId)).getUserId();
      await Promise.all([
        AddonModH5PActivity.getAllAttemptsResults(id, options),
        CoreUser.prefetchProfiles([userId], course, siteId),
      ]);
    }
  }
}

export const AddonModH5PActivityPrefetchHandler = makeSingletonProxy(AddonModH5PActivityPrefetchHandlerService);
