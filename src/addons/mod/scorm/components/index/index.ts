/*
 * Loads a package with its attempts, grades and contents, and opens the player on it, at once if
 * the site or a link asks for that. `fetchContent` gathers the data and decides `skip`, which
 * `start` reads afterwards. `open` downloads the package if needed, and `openScorm` goes to the
 * player and listens for what it sends. Once the user is back, `ionViewDidEnter` has everything
 * refreshed; `dataSent` lasts from the player's message until the next sync has ended, and tells
 * that sync that the stored attempts are too old.
 */
import { Component, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import {
  ADDON_MOD_SCORM_AUTO_SYNCED,
  ADDON_MOD_SCORM_COMPONENT,
  ADDON_MOD_SCORM_PAGE_NAME,
  AddonModScormForceAttempt,
  AddonModScormMode,
  AddonModScormPlayEvent,
  AddonModScormSkipView,
} from '../../constants';
import { AddonModScormPrefetchHandler } from '../../services/handlers/prefetch';
import { AddonModScorm } from '../../services/scorm';
import { AddonModScormHelper } from '../../services/scorm-helper';
import { AddonModScormSync } from '../../services/scorm-sync';
import type {
  AddonModScormAccessInfo,
  AddonModScormAttemptCount,
  AddonModScormAutoPlayData,
  AddonModScormAutoSyncData,
  AddonModScormOrganization,
  AddonModScormPlayEventData,
  AddonModScormRecord,
  AddonModScormSyncResult,
  AddonModScormTocEntry,
} from '../../types';
import { type AddonModScormShownProgress, describeProgress } from './progress';
import { type AddonModScormResults, getResults } from './results';

/** How often, and how long in milliseconds, a sync waits for what the player still sends. */
const BLOCKED_RETRIES = 5;
/**
 * Five waits of 400 make two seconds at most; after them the sync is tried even if the package is
 * still blocked.
 */
const BLOCKED_WAIT = 400;
/** Time for the player to go after the user has come back, in milliseconds. */
const PLAYER_TIMEOUT = 500;

/** A learning package: what the user has done of it, and the way into it. */
@Component({
  selector: 'addon-mod-scorm-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModScormIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  /** What a link to the player has asked for. */
  @Input() autoPlayData?: AddonModScormAutoPlayData;

  override component = ADDON_MOD_SCORM_COMPONENT;
  protected override pluginName = 'scorm';
  protected override fetchContentDefaultError = 'addon.mod_scorm.errorgetscorm';
  protected override syncEventName = ADDON_MOD_SCORM_AUTO_SYNCED;

  scorm?: AddonModScormRecord;
  /** Key of the reason why the app can't play the package. */
  errorMessage?: string;
  accessInfo?: AddonModScormAccessInfo;
  /** When the package was synced last, in words. */
  syncTime?: string;

  attempts?: AddonModScormAttemptCount;
  /** The attempt that the user would go on with. */
  lastAttempt?: number;
  /**
   * Belongs to `lastAttempt`: whoever reads that attempt needs both, so they are set together.
   */
  lastIsOffline = false;
  /** The attempt that the user would go on with, if it isn't the latest one. */
  attemptToContinue?: number;
  incomplete = false;
  numAttempts = -1;
  /**
   * Negative until the attempts have been counted, which keeps a package with `lastattemptlock`
   * closed for as long.
   */
  attemptsLeft = -1;
  gradeMethodReadable?: string;
  results?: AddonModScormResults;
  gradesExpanded = false;
  startNewAttempt = false;

  organizations: AddonModScormOrganization[] = [];
  /**
   * The identifier is empty until `fetchStructure` picks the first organization; the title comes
   * with the contents.
   */
  currentOrganization: Partial<AddonModScormOrganization> & { identifier: string } = { identifier: '' };
  toc?: AddonModScormTocEntry[];
  loadingToc = false;

  /** Key of what there is to say about the download. */
  statusMessage?: string;
  downloading = false;
  progress: AddonModScormShownProgress = {};

  /** Whether the player opens at once. Decided when the page is first loaded. */
  skip?: boolean;
  /**
   * Tells a return from the player apart from the first time the page is entered, which must not
   * refresh.
   */
  private hasPlayed = false;
  /** Whether the player has sent something since the last sync. */
  private dataSent = false;
  private dataSentObserver?: CoreEventObserver;

  /**
   * The number of attempts left counts only with `lastattemptlock`: with none left, a package
   * without the lock can still be entered.
   */
  get canEnter(): boolean {
    return !!this.scorm && !!this.attempts && (!this.scorm.lastattemptlock || this.attemptsLeft > 0);
  }

  /**
   * Attempts that are still on the device are shown even if the site hides the attempt status.
   */
  get showsAttempts(): boolean {
    return !this.skip && !!this.attempts && (!!this.scorm?.displayattemptstatus || this.hasOffline);
  }

  /**
   * With two or more organizations the user has to be able to choose, so this holds even if the
   * course structure is hidden.
   */
  get showsContents(): boolean {
    return (
      !this.skip &&
      (this.organizations.length > 1 || (!!this.scorm?.displaycoursestructure && this.organizations.length > 0))
    );
  }

  /**
   * Needs a finished attempt to have a choice at all: an incomplete one is continued, and where
   * the site forces new attempts there is nothing to ask.
   */
  get canAskForNewAttempt(): boolean {
    const isForced = Number(this.scorm?.forcenewattempt ?? 0) !== AddonModScormForceAttempt.NO;
    return !isForced && this.numAttempts > 0 && !this.incomplete && this.attemptsLeft > 0;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    void this.start();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.dataSentObserver?.off();
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    if (!this.hasPlayed) return;
    this.hasPlayed = false;
    // The wish was for the attempt just played. If the site forces a new one, `fetchAttemptData`
    // sets this again during the refresh.
    this.startNewAttempt = false;
    void this.refreshAfterPlaying();
  }

  toggleGrades(): void {
    this.gradesExpanded = !this.gradesExpanded;
  }

  /** Opens the player. A package that is not on the device is downloaded before. */
  async open(event?: Event, browse = false, scoId?: number): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    const { scorm, currentStatus } = this;
    const isOutdated = currentStatus === CoreConstants.OUTDATED;
    if (this.downloading || !scorm) return;
    // offline, the old one is better than none
    const isThere = isOutdated ? !CoreNetwork.isOnline() : currentStatus !== CoreConstants.NOT_DOWNLOADED;
    if (isThere) return this.openScorm(scoId, browse);

    try {
      await AddonModScormHelper.confirmDownload(scorm, isOutdated);
      // Drops the stored data first, so that the download doesn't build on old answers; if that
      // fails, the download goes on all the same.
      if (isOutdated) await CoreUtils.ignoreErrors(AddonModScorm.invalidateAllScormData(scorm.id));
      await this.downloadScormPackage();
      // A download can take long, and the player must not open over another page that the user has
      // gone to meanwhile.
      if (this.isInSight) await this.openScorm(scoId, browse);
    } catch (error) {
      if (!this.isInSight) return;
      void CoreDomUtils.showErrorModalDefault(
        error,
        Translate.instant('addon.mod_scorm.errordownloadscorm', { name: scorm.name }),
      );
    }
  }

  /** Shows the contents of another organization. */
  async loadOrganization(identifier: string): Promise<void> {
    if (!this.scorm || identifier === this.currentOrganization.identifier) return;
    // A new object, so the title of the former organization is gone until the new contents have
    // arrived.
    this.currentOrganization = { identifier };
    try {
      await this.loadOrganizationToc(this.scorm);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true);
    }
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const {
      courseId,
      module: { id: cmId, url: moduleUrl },
    } = this;
    const scorm = await AddonModScorm.getScorm(courseId, cmId, { moduleUrl });
    // Keeps a size that an earlier load has worked out, so that `loadPackageSize` needn't
    // calculate it again.
    scorm.packagesize ||= this.scorm?.packagesize;
    // Has to be set before the sync below, as `sync` takes the package from here and throws
    // without it.
    this.scorm = scorm;
    this.dataRetrieved.emit(scorm);
    this.description = scorm.intro || this.description;
    this.errorMessage = AddonModScorm.isScormUnsupported(scorm);
    // with a warning, the site withholds everything else
    if (scorm.warningMessage) return;

    // Comes before the attempts are read, so that they include what the sync has changed.
    if (sync) await this.syncActivity(showErrors);
    await AddonModScormSync.showSyncWarnings(scorm.id);
    // Only the first two results are kept; `fetchAttemptData` writes its own into the fields.
    [this.syncTime, this.accessInfo] = await Promise.all([
      AddonModScormSync.getReadableSyncTime(scorm.id),
      AddonModScorm.getAccessInformation(scorm.id, { cmId }),
      this.fetchAttemptData(scorm),
    ]);
    // Decided once: a later refresh finds a value here, even if it is false, and so can't make the
    // player open again.
    this.skip ??= this.isToBeSkipped(scorm);
  }

  protected async fetchAttemptData(scorm: AddonModScormRecord): Promise<void> {
    const {
      module: { id: cmId },
    } = this;
    const attempts = (this.attempts = await AddonModScorm.getAttemptCount(scorm.id, { cmId }));
    this.hasOffline = attempts.offline.length > 0;
    const { num, offline } = await AddonModScormHelper.determineAttemptToContinue(scorm, attempts);
    this.lastAttempt = num;
    this.lastIsOffline = offline;
    // If the latest attempt is 3 and the user would go on with 2, this is 2; if both are 3, it
    // stays undefined.
    this.attemptToContinue = num === attempts.lastAttempt.num ? undefined : num;
    this.incomplete = await AddonModScorm.isAttemptIncomplete(scorm.id, num, { offline, cmId });
    this.numAttempts = attempts.total;
    this.gradeMethodReadable = AddonModScorm.getScormGradeMethod(scorm);
    // Counted from the latest attempt, not from the one that is continued.
    this.attemptsLeft = AddonModScorm.countAttemptsLeft(scorm, attempts.lastAttempt.num);

    // Zero forces nothing, `ALWAYS` forces a new attempt even if the last one is incomplete, and
    // other values do so only once it is complete.
    const forced = Number(scorm.forcenewattempt ?? 0);
    if (forced === AddonModScormForceAttempt.ALWAYS || (forced && !this.incomplete)) this.startNewAttempt = true;
    // Must come last: the contents are read with `lastAttempt`, `lastIsOffline` and `incomplete`,
    // which are set above.
    await Promise.all([
      this.getReportedGrades(scorm, attempts),
      this.fetchStructure(scorm),
      this.loadPackageSize(scorm),
      this.setStatusListener(),
    ]);
  }

  protected async getReportedGrades(scorm: AddonModScormRecord, attempts: AddonModScormAttemptCount): Promise<void> {
    this.results = await getResults(scorm, attempts);
  }

  protected async fetchStructure(scorm: AddonModScormRecord): Promise<void> {
    this.organizations = await AddonModScorm.getOrganizations(scorm.id, { cmId: this.module.id });
    // A choice that the user has made survives a refresh; only an empty identifier is replaced.
    this.currentOrganization.identifier ||= this.organizations.at(0)?.identifier ?? '';
    await this.loadOrganizationToc(scorm);
  }

  protected async loadOrganizationToc({ id, name, displaycoursestructure }: AddonModScormRecord): Promise<void> {
    // Compared with undefined because the attempt may be 0, for which the contents are loaded too.
    if (!displaycoursestructure || this.lastAttempt === undefined) return;
    const {
      currentOrganization: { identifier },
      lastAttempt,
      lastIsOffline,
      incomplete,
      module,
    } = this;
    this.loadingToc = true;
    try {
      const options = { organization: identifier, offline: lastIsOffline, cmId: module.id, name };
      const toc = await AddonModScormHelper.getToc(id, lastAttempt, incomplete, options);
      if (identifier !== this.currentOrganization.identifier) return; // the user has chosen another one
      this.toc = toc;
      this.currentOrganization.title = this.organizations.find(
        (organization) => organization.identifier === identifier,
      )?.title;
    } finally {
      this.loadingToc = false;
    }
  }

  protected async loadPackageSize(scorm: AddonModScormRecord): Promise<void> {
    if (!scorm.packagesize && !this.errorMessage) scorm.packagesize = await AddonModScorm.calculateScormSize(scorm);
  }

  protected async openScorm(scoId?: number, browse = false): Promise<void> {
    const { autoPlayData, module, courseId } = this;
    // What a link asked for counts for one opening only; otherwise each later one would lead to
    // the same part again.
    this.autoPlayData = undefined;
    this.skip = false;
    this.hasPlayed = true;
    // Without this, opening the player twice would leave two observers, of which only the last
    // could be removed.
    this.dataSentObserver?.off();
    this.dataSentObserver = CoreEvents.on(
      AddonModScormPlayEvent.DATA_SENT,
      (data: AddonModScormPlayEventData) => {
        if (data.scormId !== this.scorm?.id) return;
        this.dataSent = true;
        const { completiondata } = this.module;
        if (!completiondata || !CoreCourse.isIncompleteAutomaticCompletion(completiondata)) return;
        // has the course read its contents again, which show what is completed
        void CoreUtils.ignoreErrors(CoreCourse.invalidateSections(courseId));
      },
      this.siteId,
    );

    // Wishes of a link go before those of the page. With `??`, a link that says `newAttempt:
    // false` is obeyed even if `startNewAttempt` is true.
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_SCORM_PAGE_NAME}/${courseId}/${module.id}/player`, {
      params: {
        mode: autoPlayData?.mode || (browse ? AddonModScormMode.BROWSE : AddonModScormMode.NORMAL),
        moduleUrl: module.url,
        newAttempt: autoPlayData?.newAttempt ?? this.startNewAttempt,
        organizationId: autoPlayData?.organizationId ?? this.currentOrganization.identifier,
        scoId: autoPlayData?.scoId ?? scoId,
      },
    });
  }

  protected async downloadScormPackage(): Promise<void> {
    this.downloading = true;
    try {
      await AddonModScormPrefetchHandler.download(this.module, this.courseId, undefined, (event) => {
        // An event without a message keeps the one shown before. While files are transferred,
        // 5,000,000 bytes of a package of 20,000,000 give "25.0".
        this.progress = describeProgress(event, this.progress, this.scorm?.packagesize);
      });
    } finally {
      // Also reached when the download fails, or else `open` would refuse every further try.
      this.progress = {};
      this.downloading = false;
    }
  }

  protected override showStatus(status: string): void {
    if (status === CoreConstants.DOWNLOADING) {
      // shows the progress of a download that is already going on
      if (!this.downloading) void CoreUtils.ignoreErrors(this.downloadScormPackage());
    } else if (status === CoreConstants.OUTDATED && this.scorm) {
      // The status alone doesn't say that the package itself is new, so the message appears only
      // if its main file has to be downloaded again.
      void CoreUtils.ignoreErrors(AddonModScorm.shouldDownloadMainFile(this.scorm, true)).then((isNew) => {
        this.statusMessage = isNew ? 'addon.mod_scorm.scormstatusoutdated' : '';
      });
    } else {
      this.statusMessage = status === CoreConstants.NOT_DOWNLOADED ? 'addon.mod_scorm.scormstatusnotdownloaded' : '';
    }
  }

  protected override async sync(retries = 0): Promise<AddonModScormSyncResult> {
    const { scorm, siteId, module, courseId } = this;
    if (!scorm) throw new CoreError('Cannot sync without a scorm.');
    if (retries < BLOCKED_RETRIES && CoreSync.isBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id, siteId)) {
      await CoreUtils.wait(BLOCKED_WAIT);
      return this.sync(retries + 1);
    }
    const result = await AddonModScormSync.syncScorm(scorm, siteId);
    // what is stored of the attempts is older than what the player has sent
    if (!result.updated && this.dataSent) {
      await CoreUtils.ignoreErrors(
        AddonModScormSync.prefetchAfterUpdate(AddonModScormPrefetchHandler, module, courseId),
      );
    }
    return result;
  }

  /**
   * Results that the player sent directly can complete the activity too, although the sync had
   * nothing to do. `dataSent` is cleared only here, after `sync` has read it.
   */
  protected override hasSyncSucceed({ updated }: AddonModScormSyncResult): boolean {
    if (updated || this.dataSent) this.checkCompletion();
    this.dataSent = false;
    return updated;
  }

  /**
   * Syncs of other packages are announced under the same event name, so the id has to match.
   */
  protected override isRefreshSyncNeeded({ updated, scormId }: AddonModScormAutoSyncData): boolean {
    if (!updated || scormId !== this.scorm?.id) return false;
    this.checkCompletion();
    return true;
  }

  protected override async invalidateContent(): Promise<void> {
    await Promise.all([
      AddonModScorm.invalidateScormData(this.courseId),
      this.scorm && AddonModScorm.invalidateAllScormData(this.scorm.id),
    ]);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.scorm) return;
    // A view that can't be logged on the site doesn't keep the analytics from getting theirs.
    await CoreUtils.ignoreErrors(AddonModScorm.logView(this.scorm.id));
    await this.analyticsLogEvent('mod_scorm_view_scorm');
  }

  private async start(): Promise<void> {
    await this.loadContent(false, true);
    // who has gone on meanwhile stays there
    if (this.skip && this.isInSight) await this.open();
    // shows the buttons to all who come back, or for whom the player hasn't opened
    this.skip = false;
  }

  /**
   * A link opens the player whatever the site has set, but not past the first check. Otherwise
   * `FIRST` skips the page only while `lastAttempt` is 0, and `ALWAYS` with any attempt; who can
   * view reports always sees the page.
   */
  private isToBeSkipped({ skipview = AddonModScormSkipView.NEVER }: AddonModScormRecord): boolean {
    if (this.hasOffline || this.errorMessage || !this.canEnter) return false;
    if (this.autoPlayData) return true;
    const { canskipview, canviewreport } = this.accessInfo ?? {};
    return (
      !!canskipview &&
      !canviewreport &&
      Number(skipview) >= AddonModScormSkipView.FIRST &&
      (Number(skipview) === AddonModScormSkipView.ALWAYS || this.lastAttempt === 0)
    );
  }

  private async refreshAfterPlaying(): Promise<void> {
    // Held here because the user may open the player again during the refresh: the field then has
    // a new observer, which must stay.
    const observer = this.dataSentObserver;
    await CoreUtils.wait(PLAYER_TIMEOUT);
    if (this.isDestroyed) return;
    await this.showLoadingAndRefresh(true);
    // removed only now, as the last results may have been on their way until here
    observer?.off();
  }
}
