/*
 * Lists the people who have not answered a feedback, one group at a time and page by page.
 * Initialisation reads the route and starts the fetch, which gets the feedback and its groups
 * before the first people. Changing the group and loading more use the same loader, which resets
 * or extends the list, the total and the page number together. The loader needs the feedback's id,
 * so the fetch must have stored the feedback first.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { AddonModFeedback } from '../../services/feedback';
import { AddonModFeedbackHelper } from '../../services/feedback-helper';
import type { AddonModFeedbackFeedback, AddonModFeedbackNonRespondent } from '../../types';

/** Who has not answered a feedback. */
@Component({
  selector: 'page-addon-mod-feedback-nonrespondents',
  templateUrl: './nonrespondents.html',
  standalone: false,
})
export class AddonModFeedbackNonRespondentsPage implements OnInit {
  cmId = 0;
  courseId = 0;
  selectedGroup = 0;
  groupInfo?: CoreGroupInfo;
  users: AddonModFeedbackNonRespondent[] = [];
  total = 0;
  canLoadMore = false;
  loaded = false;
  loadMoreError = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly logView = CoreTime.once((feedback: AddonModFeedbackFeedback) => this.performLogView(feedback));
  private feedback?: AddonModFeedbackFeedback;
  /**
   * The page to request next, counted from 0. It moves on only after a page has arrived, so a
   * retry after a failure asks for the same one.
   */
  private page = 0;

  ngOnInit(): void {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.selectedGroup = CoreNavigator.getRouteNumberParam('group', { route }) || 0;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    void this.fetchData();
  }

  /** Shows the people of another group or, without a group, loads more people of the current one. */
  async loadAttempts(groupId?: number, complete?: () => void): Promise<void> {
    try {
      await this.loadGroupUsers(groupId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    }
    // Reached after a failure too, as the error is caught above, so the caller is not left
    // waiting.
    complete?.();
  }

  async refreshFeedback(refresher: { complete(): Promise<void> }): Promise<void> {
    // Must finish before the fetch, which could get the old data otherwise. Without a feedback
    // from an earlier fetch, only the groups are invalidated.
    await CoreUtils.allPromisesIgnoringErrors([
      CoreGroups.invalidateActivityGroupInfo(this.cmId),
      this.feedback && AddonModFeedback.invalidateNonRespondentsData(this.feedback.id),
    ]);
    await this.fetchData(true);
    await refresher.complete();
  }

  private async fetchData(refresh = false): Promise<void> {
    try {
      this.feedback = await AddonModFeedback.getFeedback(this.courseId, this.cmId);
      this.groupInfo = await CoreGroups.getActivityGroupInfo(this.cmId);
      // Passing a group, even the current one, makes the list start again at page 0, so a refresh
      // doesn't append to the old people.
      await this.loadGroupUsers(CoreGroups.validateGroupId(this.selectedGroup, this.groupInfo));
      this.logView(this.feedback);
    } catch (error) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
      // After a failed refresh the user stays on the page.
      if (!refresh) void CoreNavigator.backFrom(this.route, this.destroyRef);
    }
  }

  private async loadGroupUsers(groupId?: number): Promise<void> {
    this.loadMoreError = false;
    // Compared with undefined because 0 is a valid group here; a plain truth test would load more
    // instead of switching to it.
    if (groupId !== undefined) {
      Object.assign(this, { selectedGroup: groupId, page: 0, total: 0, users: [], loaded: false });
    }
    const { page, selectedGroup, cmId } = this;
    try {
      const { users, total } = await AddonModFeedbackHelper.getNonRespondents(this.feedback!.id, {
        groupId: selectedGroup,
        page,
        cmId,
      });
      if (selectedGroup !== this.selectedGroup) return; // the user has selected another group meanwhile
      this.total = total;
      // With a total of 45 and pages of 20, the list grows to 20, 40 and 45 people, and then 45 <
      // 45 ends the loading.
      if (this.users.length < total) this.users = [...this.users, ...users];
      // an empty page means that the list has ended, even if the total says otherwise
      this.canLoadMore = users.length > 0 && this.users.length < total;
      this.page = page + 1;
    } catch (error) {
      this.loadMoreError = true;
      // Passed on because the callers show the message; here only the flag is set.
      throw error;
    } finally {
      this.loaded = true;
    }
  }

  private performLogView({ id, name }: AddonModFeedbackFeedback): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_feedback_get_non_respondents',
      name,
      data: { feedbackid: id, category: 'feedback' },
      url: `/mod/feedback/show_nonrespondents.php?id=${this.cmId}&courseid=${this.courseId}`,
    });
  }
}
