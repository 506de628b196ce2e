/*
 * Shows one feedback in two tabs, an overview and an analysis, and leads to its form, its
 * responses and the people without one. fetchContent reads the feedback, sends what waits on the
 * device if asked to, reads the access rights and then loads the data of the selected tab alone.
 * tabsLoaded remembers which tabs have their data; a refresh or a submitted form clears it, so
 * that a tab is fetched again when it is next opened. Both tabs and the choice of a group get
 * their numbers through setGroup, which drops the reply for a group that is no longer selected.
 */
import { Component, Input, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { type AddonModFeedbackAnalysisItem, getAnalysisItems } from '../../classes/analysis';
import {
  ADDON_MOD_FEEDBACK_AUTO_SYNCED,
  ADDON_MOD_FEEDBACK_COMPONENT,
  ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
  ADDON_MOD_FEEDBACK_PAGE_NAME,
  type AddonModFeedbackFormSubmittedData,
  type AddonModFeedbackTab,
} from '../../constants';
import { AddonModFeedback } from '../../services/feedback';
import { AddonModFeedbackOffline } from '../../services/feedback-offline';
import { AddonModFeedbackSync, type AddonModFeedbackSyncResult } from '../../services/feedback-sync';
import { AddonModFeedbackPrefetchHandler } from '../../services/handlers/prefetch';
import type { AddonModFeedbackAccess, AddonModFeedbackAnalysis, AddonModFeedbackFeedback } from '../../types';

/**
 * Compared with the code of each warning of an analysis in setGroup. Warnings with another code
 * leave groupWarning unset.
 */
const FEW_RESPONSES = 'insufficientresponsesforthisgroup';

/** A feedback: the way to its form, and what people have answered. */
@Component({
  selector: 'addon-mod-feedback-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModFeedbackIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  /**
   * May be unset: the overview is shown then, and the first call of tabChanged does not count as a
   * change of tab.
   */
  @Input() tab?: AddonModFeedbackTab = 'overview';
  /**
   * Passes through validateGroupId before the analysis is read, so the value given from outside
   * may be replaced.
   */
  @Input() override group = 0;

  override component = ADDON_MOD_FEEDBACK_COMPONENT;
  protected override pluginName = 'feedback';
  protected override syncEventName = ADDON_MOD_FEEDBACK_AUTO_SYNCED;
  protected override checkCompletionAfterLog = false;

  feedback?: AddonModFeedbackFeedback;
  access?: AddonModFeedbackAccess;
  showAnalysis = false;
  /** Set once the first load has ended. */
  tabsReady = false;
  /**
   * tabChanged fetches nothing for a tab that is marked here. The mark is set even if the fetch
   * has failed, so going back and forth between the tabs does not repeat the error; a refresh
   * clears it.
   */
  tabsLoaded = { overview: false, analysis: false };
  /**
   * Position of the tab and not its name: 1 for the analysis, 0 for the overview.
   */
  firstSelectedTab?: number;
  /** Both numbers are unset until the site has sent them. */
  completedCount?: number;
  itemsCount?: number;
  items: AddonModFeedbackAnalysisItem[] = [];
  /** The text that says why the answers of the group are not shown. */
  groupWarning?: string;
  groupInfo?: CoreGroupInfo;
  /** The page of the form at which the user goes on. */
  goPage?: number;
  /**
   * Both times stay empty for people who can't edit the questions, and a time of 0 gives an empty
   * text too.
   */
  openTimeReadable = '';
  closeTimeReadable = '';

  @ViewChild(CoreTabsComponent) private tabsComponent?: CoreTabsComponent;

  /**
   * Listens from construction until ngOnDestroy. The event comes for any feedback, so
   * formSubmitted compares the id first.
   */
  private readonly submitObserver = CoreEvents.on(
    ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
    (data) => void this.formSubmitted(data),
  );

  override async ngOnInit(): Promise<void> {
    super.ngOnInit();
    await this.loadContent(false, true);
    this.tabsReady = true;
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.submitObserver.off();
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    // Ionic calls these hooks on pages only, so the tabs inside have to be told by hand, here and
    // in ionViewDidLeave.
    this.tabsComponent?.ionViewDidEnter();
  }

  override ionViewDidLeave(): void {
    super.ionViewDidLeave();
    this.tabsComponent?.ionViewDidLeave();
  }

  /** @param preview Whether the user only looks at the questions and can't answer them. */
  gotoAnswerQuestions(preview = false): void {
    void this.openSubpage('form', { preview, fromIndex: true });
  }

  openAttempts(): void {
    // Does nothing while the count is unset or 0, so nobody is led to an empty list.
    if (this.access?.canviewreports && this.completedCount) void this.openSubpage('attempts', { group: this.group });
  }

  openNonRespondents(): void {
    void this.openSubpage('nonrespondents', { group: this.group });
  }

  async tabChanged(tab: AddonModFeedbackTab): Promise<void> {
    // Must be worked out before the tab is overwritten. Selecting the open tab again is no change
    // and is not logged.
    const isChange = !!this.tab && this.tab !== tab;
    this.tab = tab;
    // The tab is already set at this point, because fetchContent reads it to decide whose data to
    // fetch.
    if (!this.tabsLoaded[tab]) await this.loadContent(false, false, true);
    if (isChange) void this.callAnalyticsLogEvent();
  }

  /** Shows the answers of another group. If that fails, the old answers and the name of their group stay. */
  async groupChanged(groupId: number): Promise<void> {
    const before = this.group;
    try {
      await this.setGroup(groupId);
    } catch (error) {
      // setGroup has written the new id before its request. If the user has picked a third group
      // while it ran, that one is current and must not be replaced by the old one.
      if (this.group === groupId) this.group = before;
      void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    }
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const { courseId, module } = this;
    try {
      this.feedback = await AddonModFeedback.getFeedback(courseId, module.id);
      this.description = this.feedback.intro;
      this.dataRetrieved.emit(this.feedback);
      // Comes before the access rights are read, since an answer that arrives now can change them:
      // a feedback that takes one response can't be submitted any more afterwards.
      if (sync && (await this.syncActivity(showErrors))) this.checkCompletion();
      await AddonModFeedbackSync.showSyncWarnings(this.feedback.id);

      this.access = await AddonModFeedback.getFeedbackAccessInformation(this.feedback.id, { cmId: module.id });
      const { canviewanalysis, canviewreports, isempty } = this.access;
      // The right to see the responses is enough for the tab to appear; fetchFeedbackAnalysisData
      // then deals with those who lack the right to the analysis itself.
      this.showAnalysis = (canviewreports || canviewanalysis) && !isempty;
      if (!this.showAnalysis) this.tab = 'overview';
      this.firstSelectedTab = this.tab === 'analysis' ? 1 : 0;
      if (this.tab === 'analysis') await this.fetchFeedbackAnalysisData();
      else await this.fetchFeedbackOverviewData(this.feedback, this.access);
    } finally {
      // Runs after a failure as well, so that waiting answers are still pointed out. Without a
      // feedback there is no id to look for.
      if (this.feedback) this.hasOffline = await AddonModFeedbackOffline.hasFeedbackOfflineData(this.feedback.id);
      // Left out during the first load, when ngOnInit has not set tabsReady yet.
      if (this.tabsReady) void this.tabsComponent?.selectTab(this.tab || 'overview');
    }
  }

  protected override async invalidateContent(): Promise<void> {
    const { courseId, feedback, module } = this;
    // Cleared before the first await, so a tab that is opened while the caches are being emptied
    // is fetched anew.
    this.tabsLoaded = { overview: false, analysis: false };
    // All but the first of these need the feedback or are of use only with it, so they wait until
    // it has been loaded once.
    await CoreUtils.allPromises([
      AddonModFeedback.invalidateFeedbackData(courseId),
      ...(feedback
        ? [
            AddonModFeedback.invalidateFeedbackAccessInformationData(feedback.id),
            AddonModFeedback.invalidateAnalysisData(feedback.id),
            CoreGroups.invalidateActivityGroupInfo(module.id),
            AddonModFeedback.invalidateResumePageData(feedback.id),
          ]
        : []),
    ]);
  }

  protected override async sync(): Promise<AddonModFeedbackSyncResult> {
    // The id comes from fetchContent, so a sync needs a feedback that has been read.
    if (!this.feedback) throw new CoreError('Cannot sync without a feedback.');
    return AddonModFeedbackSync.syncFeedback(this.feedback.id);
  }

  protected override isRefreshSyncNeeded({ feedbackId }: { feedbackId: number }): boolean {
    return feedbackId === this.feedback?.id;
  }

  protected override async logActivity(): Promise<void> {
    if (!this.feedback) return;
    await AddonModFeedback.logView(this.feedback.id);
    void this.callAnalyticsLogEvent();
  }

  private async callAnalyticsLogEvent(): Promise<void> {
    await this.analyticsLogEvent('mod_feedback_view_feedback', {
      ...(this.tab === 'analysis' && { url: `/mod/feedback/analysis.php?id=${this.module.id}` }),
    });
  }

  private async fetchFeedbackOverviewData(
    { id, timeopen, timeclose }: AddonModFeedbackFeedback,
    access: AddonModFeedbackAccess,
  ): Promise<void> {
    const { cancomplete, cansubmit, isopen, canedititems, canviewanalysis } = access;
    // The site counts in seconds and userDate takes milliseconds: 60 becomes 60000. A time of 0
    // means that none is set.
    const readable = (seconds?: number): string => (seconds ? CoreTimeUtils.userDate(seconds * 1000) : '');
    if (canedititems) [this.openTimeReadable, this.closeTimeReadable] = [timeopen, timeclose].map(readable);
    try {
      // The overview needs the group too, as the two counts come from its analysis. Conditions
      // that don't hold leave false in the list, which Promise.all passes through.
      await Promise.all([
        canviewanalysis && this.fetchGroupInfo(),
        cancomplete &&
          cansubmit &&
          isopen &&
          (async () => {
            // Page 0 is the start of the form, so it counts as nothing to go on with and becomes
            // undefined.
            this.goPage = (await AddonModFeedback.getResumePage(id, { cmId: this.module.id })) || undefined;
          })(),
      ]);
    } finally {
      this.tabsLoaded.overview = true;
    }
  }

  private async fetchFeedbackAnalysisData(): Promise<void> {
    // people who may only see the responses have no analysis, so the first tab is opened instead
    if (!this.access?.canviewanalysis) {
      await this.tabChanged('overview');
      return;
    }
    try {
      await this.fetchGroupInfo();
    } finally {
      this.tabsLoaded.analysis = true;
    }
  }

  private async fetchGroupInfo(): Promise<void> {
    this.groupInfo = await CoreGroups.getActivityGroupInfo(this.module.id);
    // Needs the group info from the line above, and the id that comes back may differ from the one
    // that was selected.
    await this.setGroup(CoreGroups.validateGroupId(this.group, this.groupInfo));
  }

  private async setGroup(groupId: number): Promise<void> {
    // Set before the request so that a later call can be noticed. If group 3 is chosen and then
    // group 5, a late reply for 3 finds 5 here and is dropped.
    this.group = groupId;
    const analysis: AddonModFeedbackAnalysis = await AddonModFeedback.getAnalysis(this.feedback?.id ?? 0, {
      groupId,
      cmId: this.module.id,
    });
    // the user has selected another group meanwhile
    if (this.group !== groupId) return;

    this.completedCount = analysis.completedcount;
    this.itemsCount = analysis.itemscount;
    this.items = getAnalysisItems(analysis);
    // Becomes undefined when the group has no such warning, which also removes the text of the
    // group shown before.
    this.groupWarning = analysis.warnings?.find(({ warningcode }) => warningcode === FEW_RESPONSES)?.message;
  }

  private async formSubmitted({ feedbackId, tab, offline }: AddonModFeedbackFormSubmittedData): Promise<void> {
    if (feedbackId !== this.feedback?.id) return;
    this.tabsLoaded = { overview: false, analysis: false };
    this.showLoading = true;
    // Answers that wait on the device have changed nothing on the site, so the download is renewed
    // only after an online submission. If that fails, the tab is still loaded.
    if (!offline && this.isPrefetched()) {
      await CoreUtils.ignoreErrors(
        AddonModFeedbackSync.prefetchAfterUpdate(AddonModFeedbackPrefetchHandler, this.module, this.courseId),
      );
    }
    // Both marks were cleared above, so tabChanged loads the other tab as well.
    await (tab === this.tab ? this.loadContent(true) : this.tabChanged(tab));
  }

  private async openSubpage(name: string, params: CoreNavigationParams): Promise<void> {
    // Gives paths such as mod_feedback/90/12/form, which must fit the routes in
    // feedback-lazy.module.ts.
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${this.courseId}/${this.module.id}/${name}`,
      { params },
    );
  }
}
