import { Component, EventEmitter, type OnDestroy, type OnInit, Output, ViewChild } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreH5PHelper } from '@/core/features/h5p/classes/helper';
import { CoreH5PIframeComponent } from '@/core/features/h5p/components/h5p-iframe/h5p-iframe';
import { CoreH5P } from '@/core/features/h5p/services/h5p';
import type { CoreH5PDisplayOptions } from '@/core/features/h5p/types';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreFileDownloadProgress, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { type AddonModH5PActivityMessage, getContextId, isH5PEventForApp } from '../../classes/messages';
import {
  ADDON_MOD_H5PACTIVITY_AUTO_SYNCED, ADDON_MOD_H5PACTIVITY_COMPONENT, ADDON_MOD_H5PACTIVITY_PAGE_NAME, ADDON_MOD_H5PACTIVITY_STATE_ID,
  ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT as TRACK_COMPONENT,
} from '../../constants';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import { AddonModH5PActivitySync } from '../../services/h5pactivity-sync';
import type { AddonModH5PActivityAccessInfo, AddonModH5PActivityData } from '../../types';

const VIEW = 'mod_h5pactivity_view_h5pactivity';
const TRACKING_ERROR = 'Error sending tracking data.';
const DOWNLOADING = 'core.downloading';
/** A content saves its state while it goes, and that takes a moment to arrive; in milliseconds. */
const LAST_MESSAGES = 2000;

/** An H5P activity: gets its package, plays it, and passes on what the user does in it. */
@Component({ selector: 'addon-mod-h5pactivity-index', templateUrl: './index.html', standalone: false })
export class AddonModH5PActivityIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  /** Told once the site has results of the whole content. */
  @Output() readonly onActivityFinish = new EventEmitter<boolean>();

  override component = ADDON_MOD_H5PACTIVITY_COMPONENT;
  protected override pluginName = 'h5pactivity';
  protected override fetchContentDefaultError = 'addon.mod_h5pactivity.errorgetactivity';
  protected override syncEventName = ADDON_MOD_H5PACTIVITY_AUTO_SYNCED;
  protected override checkCompletionAfterLog = false;

  h5pActivity?: AddonModH5PActivityData;
  accessInfo?: AddonModH5PActivityAccessInfo;
  displayOptions?: CoreH5PDisplayOptions;
  deployedFile?: CoreWSFile;
  fileUrl?: string;
  /** A download status of `CoreConstants`. */
  state?: string;
  stateMessage = '';
  needsDownload = false;
  downloading = false;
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
  saveStateEnabled = false;
  saveFreq?: number;
  contentState?: string;

  readonly site = CoreSites.getRequiredCurrentSite();
  readonly siteCanDownload = this.site.canDownloadFiles() && !CoreH5P.isOfflineDisabledInSite(this.site);

  /** All that have played here: the last words of a frame come after it has gone. */
  private readonly frames = new Set<CoreH5PIframeComponent>();
  private readonly listening = new AbortController();
  private fileObserver?: CoreEventObserver;

  @ViewChild(CoreH5PIframeComponent) set frame(frame: CoreH5PIframeComponent | undefined) {
    if (frame) this.frames.add(frame);
  }

  constructor() {
    super();
    window.addEventListener('message', (event) => void this.onIframeMessage(event), { signal: this.listening.signal });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.fileObserver?.off();
    Zone.runOutsideAngular(() => setTimeout(() => this.listening.abort(), LAST_MESSAGES));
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
      return; // the user has thought better of it
    }
    await this.downloadAutomatically();
  }

  async viewMyAttempts(): Promise<void> {
    await this.openReport(`userattempts/${CoreSites.getCurrentSiteUserId()}`);
  }

  async viewAllAttempts(): Promise<void> {
    await this.openReport('users');
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    this.showLoading = true;
    this.playing = false;
    const { courseId, module, siteId } = this;
    const activity = this.h5pActivity = await AddonModH5PActivity.getH5PActivity(courseId, module.id, { siteId });
    this.dataRetrieved.emit(activity);
    this.description = activity.intro;
    this.displayOptions = CoreH5PHelper.decodeDisplayOptions(activity.displayoptions);
    if (sync) await this.syncActivity(showErrors);

    await Promise.all([this.checkHasOffline(), this.fetchAccessInfo(activity), this.fetchDeployedFileData(activity)]);
    await this.loadContentState(activity);

    this.trackComponent = this.accessInfo?.cansubmit ? TRACK_COMPONENT : '';
    this.canViewAllAttempts = !!activity.enabletracking && !!this.accessInfo?.canreviewattempts && AddonModH5PActivity.canGetUsersAttemptsInSite(this.site);
    const url = activity.package[0]?.fileurl;
    if (url) this.onlinePlayerUrl = CoreH5P.h5pPlayer.calculateOnlinePlayerUrl(this.site.getURL(), url, this.displayOptions, this.trackComponent);
    this.start();
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModH5PActivity.invalidateActivityData(this.courseId, this.siteId);
  }

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    if (!this.h5pActivity) return { updated: false, warnings: [] };
    return AddonModH5PActivitySync.syncActivity(this.h5pActivity.context, this.siteId);
  }

  /** Whoever plays goes on playing. */
  protected override autoSyncEventReceived(): void {
    void this.checkHasOffline();
  }

  protected async checkHasOffline(): Promise<void> {
    if (this.h5pActivity) this.hasOffline = await CoreXAPIOffline.contextHasData(this.h5pActivity.context, this.siteId);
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
    if (this.state === CoreConstants.DOWNLOADING) {
      if (!this.downloading && !this.playing) void this.downloadAutomatically(); // joins the one that is on its way
      return;
    }
    this.needsDownload = this.state === CoreConstants.OUTDATED || this.state === CoreConstants.NOT_DOWNLOADED;
    if (this.needsDownload) this.stateMessage = `addon.mod_h5pactivity.filestate${this.state === CoreConstants.OUTDATED ? 'outdated' : 'notdownloaded'}`;
  }

  /** How far the user was the last time. */
  protected async loadContentState(activity: AddonModH5PActivityData): Promise<void> {
    this.contentState = undefined; // what was loaded before may be over
    this.saveStateEnabled = !!this.accessInfo && AddonModH5PActivity.isSaveStateEnabled(activity, this.accessInfo);
    if (!this.saveStateEnabled) return;

    this.saveFreq = activity.savestatefreq;
    const text = await CoreXAPI.getState(TRACK_COMPONENT, activity.context, ADDON_MOD_H5PACTIVITY_STATE_ID, {
      siteId: this.siteId, appComponent: this.component, appComponentId: activity.coursemodule, readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK,
    });
    if (text !== null) this.contentState = CoreTextUtils.parseJSON<{ h5p?: string } | null>(text, null)?.h5p ?? '{}';
  }

  /** Plays, or gets the package first, or leaves that to the user. */
  private start(): void {
    const { state, deployedFile } = this, isOnline = CoreNetwork.isOnline();
    if (!this.siteCanDownload || state === CoreConstants.DOWNLOADED || (state === CoreConstants.OUTDATED && !isOnline)) return void this.play();
    const size = deployedFile?.filesize;
    if (this.needsDownload && !this.downloading && isOnline && size && CoreFilepool.shouldDownload(size)) void this.downloadAutomatically();
  }

  protected async downloadAutomatically(): Promise<void> {
    try {
      await this.downloadDeployedFile();
      if (!this.isDestroyed && !this.playing) await this.play();
    } catch (error) {
      if (!this.isDestroyed && !CoreDomUtils.isCanceledError(error)) void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  protected async downloadDeployedFile(): Promise<void> {
    const { siteId, fileUrl, deployedFile, component, componentId } = this;
    if (!fileUrl || !deployedFile) return;
    this.downloading = true;
    this.progressMessage = DOWNLOADING;
    void this.deleteOfflineStates();
    try {
      const onProgress = (event: CoreFileDownloadProgress): void => this.showProgress(event);
      await CoreFilepool.downloadUrl(siteId, fileUrl, false, component, componentId, deployedFile.timemodified, onProgress);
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
    const percentage = loaded / whole * 100;
    this.percentage = percentage.toFixed(1);
    this.showPercentage = percentage >= 0 && percentage <= 100;
  }

  protected async play(): Promise<void> {
    if (!this.h5pActivity) return;
    this.playing = true;
    try {
      await AddonModH5PActivity.logView(this.h5pActivity.id, this.siteId);
    } catch {
      return; // the site doesn't count it, and the content plays all the same
    }
    this.checkCompletion();
    void this.analyticsLogEvent(VIEW);
  }

  private async openReport(page: string): Promise<void> {
    this.isOpeningPage = true;
    try {
      await CoreNavigator.navigateToSitePath(`${ADDON_MOD_H5PACTIVITY_PAGE_NAME}/${this.courseId}/${this.module.id}/${page}`);
    } finally {
      this.isOpeningPage = false;
    }
  }

  protected async onIframeMessage(event: MessageEvent): Promise<void> {
    const data: unknown = event.data;
    if (!this.h5pActivity || !isH5PEventForApp(data) || ![...this.frames].some((frame) => frame.hasSent(event))) return;
    const { action, statements } = data;
    try {
      if (action === 'xapi_post_statement' && Array.isArray(statements) && this.isCurrentActivity(statements[0]?.object?.id)) {
        if (CoreXAPI.canPostStatementsInSite(this.site)) await this.postStatements(data, this.h5pActivity);
      } else if (this.saveStateEnabled && this.isCurrentActivity(data.activityId)) {
        if (action === 'xapi_post_state' && data.stateData !== undefined) await this.postState(data, this.h5pActivity);
        else if (action === 'xapi_delete_state') await this.deleteState(data);
      }
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, TRACKING_ERROR);
    }
  }

  protected isCurrentActivity(iri?: string): boolean {
    return !!iri && this.site.containsUrl(iri) && getContextId(iri) === this.h5pActivity?.context;
  }

  protected async postStatements({ component, statements = [] }: AddonModH5PActivityMessage, activity: AddonModH5PActivityData): Promise<void> {
    const { hasOffline: offline, courseId, siteId } = this; // what is older has to arrive first
    const options = { offline, courseId, extra: activity.name, siteId };
    const isSent = await CoreXAPI.postStatements(activity.context, component, JSON.stringify(statements), options);
    this.hasOffline = !isSent;
    void this.deleteOfflineStates();
    if (!isSent) return;

    await CoreUtils.ignoreErrors(AddonModH5PActivity.invalidateUserAttempts(activity.id, undefined, siteId));
    if (statements.every(({ object }) => object?.id?.includes('subContentId='))) return;
    this.onActivityFinish.emit(true);
    this.checkCompletion();
  }

  protected async postState(
    { component, activityId = '', agent = {}, stateId = '', stateData = '' }: AddonModH5PActivityMessage, { name }: AddonModH5PActivityData,
  ): Promise<void> {
    const { hasOffline: offline, courseId, siteId } = this;
    this.hasOffline = !await CoreXAPI.postState(component, activityId, agent, stateId, stateData, { offline, courseId, extra: name, siteId });
  }

  protected async deleteState({ component, activityId = '', agent = {}, stateId = '' }: AddonModH5PActivityMessage): Promise<void> {
    const { courseId, siteId, h5pActivity } = this;
    await CoreXAPI.deleteState(component, activityId, agent, stateId, { courseId, extra: h5pActivity?.name, siteId });
  }

  protected async deleteOfflineStates(): Promise<void> {
    if (!this.h5pActivity) return;
    await CoreUtils.ignoreErrors(CoreXAPIOffline.deleteStates(TRACK_COMPONENT, { itemId: this.h5pActivity.context, siteId: this.siteId }));
  }
}
