/*
 * Loads a lesson, decides whether the user may enter, and leads into the player and back.
 * `fetchContent` sets the state: it reads the lesson, syncs it if asked to, reads the access
 * information and then looks for offline data and for reasons to stay out; `lessonReady` follows
 * if there are none. `start` downloads what is needed and opens the player. While the user plays,
 * an observer notes in `dataSent` what the site has received, and on the way back
 * `refreshAfterPlaying` loads the lesson anew, where `sync` and `hasSyncSucceed` use that note.
 */
import { Component, Input, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { CoreConstants } from '@/core/constants';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import {
  ADDON_MOD_LESSON_AUTO_SYNCED,
  ADDON_MOD_LESSON_COMPONENT,
  ADDON_MOD_LESSON_DATA_SENT_EVENT,
  ADDON_MOD_LESSON_PAGE_NAME,
  AddonModLessonPreventReasons,
} from '../../constants';
import type { AddonModLessonFinishedInSyncRecord } from '../../services/database';
import { AddonModLessonPrefetchHandler } from '../../services/handlers/prefetch';
import { AddonModLesson } from '../../services/lesson';
import { AddonModLessonOffline } from '../../services/lesson-offline';
import { AddonModLessonSync } from '../../services/lesson-sync';
import type {
  AddonModLessonAutoSyncData,
  AddonModLessonDataSentData,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPreventAccessReason,
  AddonModLessonSyncResult,
} from '../../types';
import { getStartPage } from './start-page';

const LESSON_TAB = 0;
const REPORTS_TAB = 1;

/** A lesson: what keeps people out, the way in, and for teachers the reports. */
@Component({
  selector: 'addon-mod-lesson-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModLessonIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  @Input() override group = 0;
  /** "report" to begin with the reports. */
  @Input() action?: string;

  override component = ADDON_MOD_LESSON_COMPONENT;
  protected override pluginName = 'lesson';
  protected override syncEventName = ADDON_MOD_LESSON_AUTO_SYNCED;

  lesson?: AddonModLessonLessonWSData;
  accessInfo?: AddonModLessonGetAccessInformationWSResponse;
  /** Why the user can't enter. At most one reason is told. */
  preventReasons: AddonModLessonPreventAccessReason[] = [];
  askPassword = false;
  /** Whether the user has left the lesson in the middle. */
  leftDuringTimed = false;
  /** Whether the user has finished it on the device, and the site doesn't know. */
  finishedOffline = false;
  /** The last retake, when a sync has finished it. */
  retakeToReview?: AddonModLessonFinishedInSyncRecord;
  /** Whether the lesson is being downloaded. */
  showSpinner = false;
  selectedTab = LESSON_TAB;

  @ViewChild(CoreTabsComponent) private tabs?: CoreTabsComponent;

  private password?: string;
  /** Resolves when it is known whether the lesson is on the device. */
  private statusListener?: Promise<void>;
  /**
   * Keeps the spinner turning when `showStatus` reports the end of the download before the player
   * is open.
   */
  private isStarting = false;
  /**
   * Set when the player has opened and cleared on the way back, so that coming from another page
   * doesn't reload the lesson.
   */
  private hasPlayed = false;
  /** Whether the site has got answers that no sync knows of. */
  private dataSent = false;
  /**
   * Has to outlive the leaving of this page, as the answers are sent while the player is in front.
   */
  private dataSentObserver?: CoreEventObserver;

  get canViewReports(): boolean {
    return !!this.accessInfo?.canviewreports;
  }

  /** Whether there is anything that the user can do with the lesson. */
  get hasActions(): boolean {
    // `preventReasons` is empty before anything was loaded, hence the check for the lesson. A
    // review stays possible for someone who may not enter.
    return (!!this.lesson && !this.preventReasons.length) || !!this.retakeToReview;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.selectedTab = this.action === 'report' ? REPORTS_TAB : LESSON_TAB;
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.dataSentObserver?.off();
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    this.tabs?.ionViewDidEnter();
    if (this.hasPlayed) void this.refreshAfterPlaying();
  }

  override ionViewDidLeave(): void {
    super.ionViewDidLeave();
    this.tabs?.ionViewDidLeave();
  }

  /**
   * Opens the player. What is needed offline is downloaded before.
   *
   * @param continueLast Whether to go on where the user has left.
   */
  async start(continueLast = false): Promise<void> {
    const { lesson } = this;
    // `showSpinner` is also on for a download that was not begun here, so a second tap and a
    // running download both end at this line.
    if (this.showSpinner || !lesson) return;
    this.isStarting = this.showSpinner = true;
    try {
      if (!(await this.isReadyToPlay(lesson)))
        await AddonModLessonPrefetchHandler.prefetch(this.module, this.courseId, true);
      await this.playLesson(continueLast);
    } catch (error) {
      // Who has gone elsewhere during the download gets neither the player nor an error.
      if (!this.isInSight) return;
      // who has begun without a connection can go on without one
      if (this.hasOffline) await this.playLesson(continueLast);
      else void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    } finally {
      this.isStarting = this.showSpinner = false;
    }
  }

  /** Opens the player with the answers of a retake that was finished offline. */
  async review(): Promise<void> {
    if (!this.retakeToReview || !this.lesson) return;
    const { pageid: pageId, retake } = this.retakeToReview;
    await this.openPlayer({ pageId, review: true, retake });
    this.retakeToReview = undefined;
  }

  async submitPassword(event: Event, password: string): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (!password) {
      void CoreDomUtils.showErrorModal(Translate.instant('addon.mod_lesson.emptypassword'));
      return;
    }

    this.showLoading = true;
    try {
      await this.validatePassword(password);
      this.lessonReady();
      // While the password was missing, `logActivity` returned early because of `preventReasons`,
      // so the view is logged now.
      void this.logActivity();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.showLoading = false;
      CoreForms.triggerFormSubmittedEvent(event.target as HTMLElement, true, this.siteId);
    }
  }

  tabChanged(tab: number): void {
    // Compared before the assignment: a report of the tab that is already selected is not logged
    // again.
    const isChange = this.selectedTab !== tab;
    this.selectedTab = tab;
    if (isChange) void this.callAnalyticsLogEvent();
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const {
      courseId,
      module: { id: cmId },
    } = this;
    const lesson = await AddonModLesson.getLesson(courseId, cmId);
    this.askPassword = false;
    this.lesson = lesson;
    this.dataRetrieved.emit(lesson);
    this.description = lesson.intro;
    // Needs `this.lesson`, without which `sync` throws, and comes before the access information,
    // as a sync can finish a retake and so change `attemptscount`.
    if (sync) await this.syncActivity(showErrors);
    await AddonModLessonSync.showSyncWarnings(lesson.id);

    const accessInfo = await AddonModLesson.getAccessInformation(lesson.id, { cmId });
    this.accessInfo = accessInfo;
    // `lessonReady` reads `hasOffline`, and `preventReasons` decides whether it runs, so both
    // tasks have to be over first.
    await Promise.all([
      AddonModLesson.isLessonOffline(lesson) && this.loadOfflineData(lesson, accessInfo),
      this.enter(lesson, accessInfo),
    ]);
    if (!this.preventReasons.length) this.lessonReady();
  }

  protected override async invalidateContent(): Promise<void> {
    const { courseId, lesson, module } = this;
    // The data of the course can be invalidated even if no lesson was loaded; the rest goes by the
    // id of the lesson and is left out until there is one.
    await Promise.all([
      AddonModLesson.invalidateLessonData(courseId),
      ...(lesson
        ? [
            AddonModLesson.invalidateAccessInformation(lesson.id),
            AddonModLesson.invalidatePages(lesson.id),
            AddonModLesson.invalidateLessonWithPassword(lesson.id),
            AddonModLesson.invalidateTimers(lesson.id),
            AddonModLesson.invalidateContentPagesViewed(lesson.id),
            AddonModLesson.invalidateQuestionsAttempts(lesson.id),
            AddonModLesson.invalidateRetakesOverview(lesson.id),
          ]
        : []),
      CoreGroups.invalidateActivityGroupInfo(module.id),
    ]);
  }

  protected override async sync(): Promise<AddonModLessonSyncResult> {
    if (!this.lesson) throw new CoreError('Cannot sync without a lesson.');
    const result = await AddonModLessonSync.syncLesson(this.lesson.id, true);
    // The sync had nothing to send, but the player has sent answers directly, so the download is
    // behind the site. If renewing it fails, the result of the sync still counts.
    if (!result.updated && this.dataSent && this.isPrefetched()) {
      await CoreUtils.ignoreErrors(
        AddonModLessonSync.prefetchAfterUpdate(AddonModLessonPrefetchHandler, this.module, this.courseId),
      );
    }
    return result;
  }

  protected override hasSyncSucceed({ updated }: AddonModLessonSyncResult): boolean {
    // The flag is cleared after use, so answers sent from the player lead to one check of the
    // completion. `sync` reads it too and has to run before.
    if (updated || this.dataSent) this.checkCompletion();
    this.dataSent = false;
    return updated;
  }

  protected override isRefreshSyncNeeded({ lessonId }: AddonModLessonAutoSyncData): boolean {
    return lessonId === this.lesson?.id;
  }

  protected override showStatus(status: string): void {
    this.showSpinner = this.isStarting || status === CoreConstants.DOWNLOADING;
  }

  protected override async logActivity(): Promise<void> {
    if (!this.lesson || this.preventReasons.length) return;
    await CoreUtils.ignoreErrors(AddonModLesson.logViewLesson(this.lesson.id, this.password));
    await this.callAnalyticsLogEvent();
  }

  private async callAnalyticsLogEvent(): Promise<void> {
    const { id } = this.module;
    const isReport = this.selectedTab === REPORTS_TAB;
    const url = isReport ? `/mod/lesson/report.php?id=${id}&action=reportoverview` : `/mod/lesson/view.php?id=${id}`;
    await this.analyticsLogEvent('mod_lesson_view_lesson', { url });
  }

  private async loadOfflineData(
    { id }: AddonModLessonLessonWSData,
    { attemptscount }: AddonModLessonGetAccessInformationWSResponse,
  ): Promise<void> {
    const options = { cmId: this.module.id };
    const [hasOffline, finishedInSync, finishedOffline] = await Promise.all([
      AddonModLessonSync.hasDataToSync(id, attemptscount),
      AddonModLessonSync.getRetakeFinishedInSync(id),
      AddonModLessonOffline.hasFinishedRetake(id),
      // reading them keeps them on the device
      CoreUtils.ignoreErrors(AddonModLesson.getContentPagesViewedOnline(id, attemptscount, options)),
      CoreUtils.ignoreErrors(AddonModLesson.getQuestionsAttemptsOnline(id, attemptscount, options)),
    ]);
    this.hasOffline = hasOffline;
    this.finishedOffline = finishedOffline;
    // Retakes are counted from 0: with `attemptscount` 3 the last one is 2. A record of retake 2
    // can be reviewed; one of retake 1 is too old and is deleted.
    this.retakeToReview = finishedInSync?.retake === attemptscount - 1 ? finishedInSync : undefined;
    if (finishedInSync && !this.retakeToReview) await AddonModLessonSync.deleteRetakeFinishedInSync(id);
    // if this fails, the lesson is downloaded again before it is played
    this.statusListener = this.setStatusListener().catch(() => undefined);
  }

  private async isReadyToPlay(lesson: AddonModLessonLessonWSData): Promise<boolean> {
    if (!AddonModLesson.isLessonOffline(lesson)) return true;
    // `currentStatus` can't be relied on until the listener is set. A lesson that can't be played
    // offline never waits for it.
    await this.statusListener;
    if (this.currentStatus === CoreConstants.DOWNLOADED) return true;
    return this.currentStatus === CoreConstants.OUTDATED && !CoreNetwork.isOnline(); // an old one is better than none
  }

  /** Finds out what keeps the user out, and tries the password that is known. */
  private async enter(
    { id }: AddonModLessonLessonWSData,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
  ): Promise<void> {
    const reason = AddonModLesson.getPreventAccessReason(accessInfo);
    if (reason?.reason === AddonModLessonPreventReasons.PASSWORD) {
      try {
        // `||` also passes over an empty password. If no stored one can be read, that ends in the
        // `catch` just like a wrong password, and the user is asked.
        await this.validatePassword(this.password || (await AddonModLesson.getStoredPassword(id)));
        // `validatePassword` has set `preventReasons` by now; going on would put the password back
        // as a reason and lock the user out.
        return;
      } catch {
        this.askPassword = true;
      }
    }
    // After a failed password the reason stays in the list, which keeps `fetchContent` from
    // calling `lessonReady`.
    this.preventReasons = reason ? [reason] : [];
  }

  /** Rejects when the password is wrong. */
  private async validatePassword(password: string): Promise<void> {
    const { lesson, accessInfo, module } = this;
    try {
      // Assigned only when the call succeeds, so a wrong password leaves the lesson as it was.
      this.lesson = await AddonModLesson.getLessonWithPassword(lesson?.id ?? module.instance ?? 0, {
        password,
        cmId: module.id,
      });
      this.password = password;
    } catch (error) {
      this.password = undefined;
      throw error;
    }
    // The password is settled, but something else can still keep the user out, so the reason is
    // worked out again with the password taken as given.
    const reason = AddonModLesson.getPreventAccessReason(accessInfo, true);
    this.preventReasons = reason ? [reason] : [];
  }

  private lessonReady(): void {
    const { lesson, password } = this;
    this.askPassword = false;
    // Answers that wait on the device count as an unfinished visit, whatever the access
    // information says.
    this.leftDuringTimed = this.hasOffline || AddonModLesson.leftDuringTimed(this.accessInfo);
    // if this fails, the user has to type the password again
    if (password && lesson) void CoreUtils.ignoreErrors(AddonModLesson.storePassword(lesson.id, password));
  }

  private async playLesson(continueLast: boolean): Promise<void> {
    const { lesson, accessInfo, siteId } = this;
    if (!lesson || !accessInfo) return;
    const pageId = await getStartPage(lesson, accessInfo, this.hasOffline, continueLast);
    // Finding the start page takes time in which the user may have left. If the player did not
    // open, nothing is observed and no refresh is due.
    if (!this.isInSight || !(await this.openPlayer({ pageId }))) return;

    this.hasPlayed = true;
    this.dataSentObserver?.off();
    this.dataSentObserver = CoreEvents.on(
      ADDON_MOD_LESSON_DATA_SENT_EVENT,
      ({ lessonId, type }: AddonModLessonDataSentData) => {
        // A launch brings no answer. An answer sets the flag and the end clears it, as the
        // completion is then checked at once: after an answer followed by the end, `dataSent` is
        // false.
        if (lessonId !== lesson.id || type === 'launch') return;
        this.dataSent = type !== 'finish';
        if (type === 'finish') this.checkCompletion();
      },
      siteId,
    );
  }

  private openPlayer(params: CoreNavigationParams): Promise<boolean> {
    const path = `${ADDON_MOD_LESSON_PAGE_NAME}/${this.courseId}/${this.module.id}/player`;
    const { password } = this;
    // the password is passed in an object, as plain texts become part of the address, where others could read it
    return CoreNavigator.navigateToSitePath(path, { params: { ...params, password: password && { text: password } } });
  }

  private async refreshAfterPlaying(): Promise<void> {
    // Cleared before the waiting, so that entering again meanwhile doesn't begin a second refresh.
    this.hasPlayed = false;
    this.dataSentObserver?.off();
    this.showLoading = true;
    if (this.lesson) await this.whenEditorIsGone(this.lesson.id);
    await this.showLoadingAndRefresh(true);
  }
}
