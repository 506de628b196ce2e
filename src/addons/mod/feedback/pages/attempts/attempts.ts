/*
 * Lists the responses to a feedback beside a split view, with paging, refresh and a choice of
 * group. The constructor gets the source and builds the manager on it, while loading waits until
 * the view exists. The loads go through one wrapper that shows errors and records them in a flag
 * instead of passing them on. The selected group lives on the source, so it has to be set before a
 * load or reload.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { AddonModFeedbackAttemptsManager } from '../../classes/attempts-managers';
import { AddonModFeedbackAttemptsSource } from '../../classes/attempts-source';

/** The responses to a feedback. */
@Component({ selector: 'page-addon-mod-feedback-attempts', templateUrl: './attempts.html', standalone: false })
export class AddonModFeedbackAttemptsPage implements AfterViewInit, OnDestroy {
  attempts?: AddonModFeedbackAttemptsManager;
  /**
   * Describes the latest fetch: cleared when one starts and set when it fails. changeGroup reads
   * it to decide whether to go back to the former group.
   */
  fetchFailed = false;

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  private readonly logView = CoreTime.once(() => this.performLogView());

  get source(): AddonModFeedbackAttemptsSource | undefined {
    return this.attempts?.getSource();
  }

  constructor() {
    const route = inject(ActivatedRoute);
    try {
      const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModFeedbackAttemptsSource, [
        CoreNavigator.getRequiredRouteNumberParam('courseId', { route }),
        CoreNavigator.getRequiredRouteNumberParam('cmId', { route }),
      ]);
      // Without a group in the route this is 0. It is set before the first load and replaces
      // whatever group the source had.
      source.selectedGroup = CoreNavigator.getRouteNumberParam('group', { route }) || 0;
      this.attempts = new AddonModFeedbackAttemptsManager(source, AddonModFeedbackAttemptsPage);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async ngAfterViewInit(): Promise<void> {
    // The view is logged last, so a failed load logs nothing, and the feedback that the log needs
    // has been asked for by then.
    await this.fetch(async () => {
      await this.source?.loadFeedback();
      await this.attempts?.load();
      this.logView();
    });
    // Needs the split view, which Angular has set by the time this hook runs. It is reached after
    // a failed load too, as fetch catches the error.
    await this.attempts?.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.attempts?.destroy();
  }

  async fetchMoreAttempts(complete: () => void): Promise<void> {
    await this.fetch(() => this.attempts?.load());
    // Called after a failure as well, so the caller is always told that the request has ended.
    complete();
  }

  async refreshFeedback(refresher: { complete(): Promise<void> }): Promise<void> {
    // A failed invalidation doesn't stop the refresh; the feedback and the attempts are still
    // requested again.
    await CoreUtils.ignoreErrors(this.source?.invalidateCache() ?? Promise.resolve());
    await this.fetch(async () => {
      await this.source?.loadFeedback();
      await this.attempts?.reload();
    });
    await refresher.complete();
  }

  /** Shows the responses of another group. If that fails, the old responses and the name of their group stay. */
  async changeGroup(groupId: number): Promise<void> {
    const { source } = this;
    if (!source) return;
    const { selectedGroup: before } = source;
    source.selectedGroup = groupId;
    await this.fetch(() => this.attempts?.reload());
    // Going from group 3 to 5, a failure puts 3 back. If the user has picked 8 in the meantime,
    // the group is no longer 5 and 8 is kept.
    if (this.fetchFailed && source.selectedGroup === groupId) source.selectedGroup = before;
  }

  private async fetch(load: () => Promise<void> | undefined): Promise<void> {
    this.fetchFailed = false;
    try {
      // The call is inside the try, so errors thrown before a promise exists are caught too. An
      // undefined result counts as success.
      await load();
    } catch (error) {
      this.fetchFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    }
  }

  private performLogView(): void {
    const { feedback, CM_ID } = this.source!;
    if (!feedback) return;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_feedback_get_responses_analysis',
      name: feedback.name,
      data: { feedbackid: feedback.id, category: 'feedback' },
      url: `/mod/feedback/show_entries.php?id=${CM_ID}`,
    });
  }
}
