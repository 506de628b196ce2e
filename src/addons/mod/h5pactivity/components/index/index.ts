import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreH5PDamagedError } from '@/core/features/h5p/classes/damaged-error';
import { CoreH5PHelper } from '@/core/features/h5p/classes/helper';
import { CoreH5P } from '@/core/features/h5p/services/h5p';
import type { CoreH5PDisplayOptions } from '@/core/features/h5p/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreFileDownloadProgress, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { AddonModH5PActivityTrackingComponent } from '../../classes/tracking-component';
import {
  ADDON_MOD_H5PACTIVITY_AUTO_SYNCED,
  ADDON_MOD_H5PACTIVITY_COMPONENT,
  ADDON_MOD_H5PACTIVITY_PAGE_NAME,
  ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT as TRACK_COMPONENT,
} from '../../constants';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import { AddonModH5PActivityPlayback } from '../../services/h5pactivity-playback';
import { AddonModH5PActivitySync } from '../../services/h5pactivity-sync';
import type { AddonModH5PActivityData } from '../../types';

const VIEW = 'mod_h5pactivity_view_h5pactivity';
const DOWNLOADING = 'core.downloading';

/** An H5P activity: gets its package, and plays it. */
@Component({ selector: 'addon-mod-h5pactivity-index', templateUrl: './index.html', standalone: false })
export class AddonModH5PActivityIndexComponent
  extends AddonModH5PActivityTrackingComponent
  implements OnInit, OnDestroy
{
  override component = ADDON_MOD_H5PACTIVITY_COMPONENT;
  protected override pluginName = 'h5pactivity';
  protected override fetchContentDefaultError = 'addon.mod_h5pactivity.errorgetactivity';
  protected override syncEventName = ADDON_MOD_H5PACTIVITY_AUTO_SYNCED;
  protected override checkCompletionAfterLog = false;

  displayOptions?: CoreH5PDisplayOptions;
  deployedFile?: CoreWSFile;
  fileUrl?: string;
  /** A download status of `CoreConstants`. */
  state?: string;
  stateMessage = '';
  needsDownload = false;
  downloading = false;
  /** What is wrong with the package, in words. */
  damage?: string;
  /** Key of what the download is doing. */
  progressMessage = '';
  percentage = '';
  showPercentage = false;
  playing = false;
  onlinePlayerUrl?: string;
  /** Empty when the user's attempts don't count. */
  trackComponent = '';
  canViewAllAttempts = false;
  isOpeningPage = false;
  /** What `hasOffline` was when the content came: a notice above it must not push it away under somebody's finger. */
  hadOffline = false;

  readonly siteCanDownload = this.site.canDownloadFiles() && !CoreH5P.isOfflineDisabledInSite(this.site);

  private fileObserver?: CoreEventObserver;
  /** Whether everything is loaded that the content needs to start. A download may end before that. */
  private isPrepared = false;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.fileObserver?.off();
  }

  async downloadAndPlay(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    if (!this.deployedFile) return;
    if (!CoreNetwork.isOnline()) {
      void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    try {
      await CoreDomUtils.confirmDownloadSize({ size: this.deployedFile.filesize ?? 0, total: true });
    } catch {
      // the user has thought better of it
      return;
    }
    await this.downloadAutomatically(true);
  }

  async viewMyAttempts(): Promise<void> {
    await this.openReport(`userattempts/${CoreSites.getCurrentSiteUserId()}`);
  }

  async viewAllAttempts(): Promise<void> {
    await this.openReport('users');
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    this.showLoading = true;
    this.playing = this.isPrepared = false;
    const { courseId, module, siteId } = this;
    const activity = (this.h5pActivity = await AddonModH5PActivity.getH5PActivity(courseId, module.id, { siteId }));
    this.dataRetrieved.emit(activity);
    this.description = activity.intro;
    this.displayOptions = CoreH5PHelper.decodeDisplayOptions(activity.displayoptions);
    await AddonModH5PActivityPlayback.recover(siteId);
    if (sync) await this.syncActivity(showErrors);
    await AddonModH5PActivitySync.showSyncWarnings(activity.context, siteId);

    await Promise.all([this.checkHasOffline(), this.fetchAccessInfo(activity), this.fetchDeployedFileData(activity)]);
    await this.loadContentState(activity);

    this.trackComponent = this.accessInfo?.cansubmit ? TRACK_COMPONENT : '';
    this.canViewAllAttempts =
      !!activity.enabletracking &&
      !!this.accessInfo?.canreviewattempts &&
      AddonModH5PActivity.canGetUsersAttemptsInSite(this.site);
    const url = activity.package[0]?.fileurl;
    if (url)
      this.onlinePlayerUrl = CoreH5P.h5pPlayer.calculateOnlinePlayerUrl(
        this.site.getURL(),
        url,
        this.displayOptions,
        this.trackComponent,
      );
    this.isPrepared = true;
    if (!this.isDestroyed) this.start(); // who has left the page neither views nor downloads anything
  }

  protected override async invalidateContent(): Promise<void> {
    const { h5pActivity, courseId, siteId } = this;
    await CoreUtils.allPromises([
      AddonModH5PActivity.invalidateActivityData(courseId, siteId),
      // has the site asked again, as its refusals are stored in the same way as its answers
      h5pActivity && AddonModH5PActivity.invalidateAccessInformation(h5pActivity.id, siteId),
    ]);
  }

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    if (!this.h5pActivity) return { updated: false, warnings: [] };
    return AddonModH5PActivitySync.syncActivity(this.h5pActivity.context, this.siteId);
  }

  /** Changes nothing: a sync in the background must not interrupt somebody who is playing. */
  protected override autoSyncEventReceived(): void {
    void this.checkHasOffline();
  }

  protected override async checkHasOffline(): Promise<void> {
    await super.checkHasOffline();
    if (!this.playing) this.hadOffline = this.hasOffline;
  }

  protected async fetchAccessInfo({ id }: AddonModH5PActivityData): Promise<void> {
    this.accessInfo = await AddonModH5PActivity.getAccessInformation(id, { cmId: this.module.id, siteId: this.siteId });
  }

  protected async fetchDeployedFileData(activity: AddonModH5PActivityData): Promise<void> {
    if (!this.siteCanDownload) return;
    const { displayOptions, siteId } = this;
    this.deployedFile = await AddonModH5PActivity.getDeployedFile(activity, { displayOptions, siteId });
    this.fileUrl = CoreFileHelper.getFileUrl(this.deployedFile);
    if (!this.fileObserver && !this.isDestroyed) {
      const eventName = await CoreFilepool.getFileEventNameByUrl(siteId, this.fileUrl);
      this.fileObserver = CoreEvents.on(eventName, () => void this.calculateFileState());
    }
    await this.calculateFileState();
  }

  protected async calculateFileState(): Promise<void> {
    const { siteId, fileUrl, deployedFile } = this;
    if (!fileUrl) return;
    this.state = await CoreFilepool.getFileStateByUrl(siteId, fileUrl, deployedFile?.timemodified);
    this.showFileState();
  }

  protected showFileState(): void {
    this.stateMessage = '';
    if (this.state === CoreConstants.DOWNLOADING) return this.joinDownload();
    this.needsDownload = this.state === CoreConstants.OUTDATED || this.state === CoreConstants.NOT_DOWNLOADED;
    if (this.needsDownload)
      this.stateMessage = `addon.mod_h5pactivity.filestate${this.state === CoreConstants.OUTDATED ? 'outdated' : 'notdownloaded'}`;
  }

  /** Joins a download that was started elsewhere in the app. While the activity is still loading, that can wait. */
  private joinDownload(): void {
    if (this.isPrepared && !this.downloading && !this.playing) void this.downloadAutomatically();
  }

  /**
   * Plays the content if its package is on the device. Otherwise this downloads the package, or lets the user decide
   * about that.
   */
  private start(): void {
    const { state, deployedFile } = this;
    const isOnline = CoreNetwork.isOnline();
    if (state === CoreConstants.DOWNLOADING) return this.joinDownload();
    if (!this.siteCanDownload || !this.needsDownload || (state === CoreConstants.OUTDATED && !isOnline))
      return void this.play();
    const size = deployedFile?.filesize;
    if (!this.downloading && isOnline && size && CoreFilepool.shouldDownload(size)) void this.downloadAutomatically();
  }

  /** @param isAskedFor Whether the user waits for just this, and gets to know when it fails. */
  protected async downloadAutomatically(isAskedFor = false): Promise<void> {
    try {
      await this.downloadDeployedFile();
      if (this.isDestroyed || this.playing) return;
      if (this.isPrepared) await this.play();
      // the download has ended, but a part of the activity's data could not be read before
      else if (!this.showLoading) await this.showLoadingAndRefresh();
    } catch (error) {
      if (!this.isDestroyed && !CoreDomUtils.isCanceledError(error)) await this.goOnWithout(error, isAskedFor);
    }
  }

  /** Plays the version from before when a newer one can't be had: it would do without a line, too. */
  private async goOnWithout(error: unknown, isAskedFor: boolean): Promise<void> {
    await this.calculateFileState();
    const hasOlder = this.state === CoreConstants.OUTDATED;
    if (error instanceof CoreH5PDamagedError && !hasOlder) this.damage = error.message;
    else if (isAskedFor || !hasOlder) void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    if (hasOlder && this.isPrepared && !this.playing) await this.play();
  }

  protected async downloadDeployedFile(): Promise<void> {
    const { siteId, fileUrl, deployedFile, component, componentId } = this;
    if (!fileUrl || !deployedFile) return;
    this.downloading = true;
    this.damage = undefined;
    this.progressMessage = DOWNLOADING;
    try {
      const onProgress = (event: CoreFileDownloadProgress): void => this.showProgress(event);
      await CoreFilepool.downloadUrl(
        siteId,
        fileUrl,
        false,
        component,
        componentId,
        deployedFile.timemodified,
        onProgress,
      );
      await this.deleteOfflineStates(); // they belong to the version from before
    } finally {
      this.progressMessage = this.percentage = '';
      this.showPercentage = this.downloading = false;
    }
  }

  private showProgress({ message, loaded, total }: CoreFileDownloadProgress): void {
    this.percentage = '';
    this.showPercentage = false;
    if (message) this.progressMessage = message;
    const whole = this.progressMessage === DOWNLOADING ? this.deployedFile?.filesize : total;
    if (loaded === undefined || !whole) return;
    const percentage = (loaded / whole) * 100;
    this.percentage = percentage.toFixed(1);
    this.showPercentage = percentage >= 0 && percentage <= 100;
  }

  protected async play(): Promise<void> {
    if (!this.h5pActivity) return;
    void this.beginPlaying(this.h5pActivity);
    this.playing = true;
    try {
      await AddonModH5PActivity.logView(this.h5pActivity.id, this.siteId);
    } catch {
      // the content can be played even if the site doesn't log the view
      return;
    }
    this.checkCompletion();
    void this.analyticsLogEvent(VIEW);
  }

  private async openReport(page: string): Promise<void> {
    this.isOpeningPage = true;
    try {
      await CoreNavigator.navigateToSitePath(
        `${ADDON_MOD_H5PACTIVITY_PAGE_NAME}/${this.courseId}/${this.module.id}/${page}`,
      );
    } finally {
      this.isOpeningPage = false;
    }
  }
}
