import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { AddonModH5PActivityGradeMethod } from '../../constants';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import type { AddonModH5PActivityAttempt, AddonModH5PActivityData, AddonModH5PActivityUserAttempts } from '../../types';

type ShownUser = AddonModH5PActivityUserAttempts & { user: CoreUserProfile; score?: number };

/** How all users are doing in an activity. */
@Component({
  selector: 'page-addon-mod-h5pactivity-users-attempts', templateUrl: './users-attempts.html', styleUrl: '../../classes/report.scss', standalone: false,
})
export class AddonModH5PActivityUsersAttemptsPage implements OnInit {
  courseId = 0;
  cmId = 0;
  h5pActivity?: AddonModH5PActivityData;
  users: ShownUser[] = [];
  /** The next one to ask for. */
  page = 0;
  canLoadMore = false;
  fetchMoreUsersFailed = false;
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly logView = CoreTime.once(() => void this.performLogView());

  ngOnInit(): void {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    void this.fetchData();
  }

  async refreshData(refresher?: { complete(): Promise<void> }): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModH5PActivity.invalidateActivityData(this.courseId), this.h5pActivity && AddonModH5PActivity.invalidateAllUsersAttempts(this.h5pActivity.id),
    ]);
    await this.fetchData(true);
    await refresher?.complete();
  }

  async fetchMoreUsers(complete: () => void): Promise<void> {
    try {
      await this.fetchUsers();
    } catch (error) {
      this.fetchMoreUsersFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more users');
    }
    complete();
  }

  async openUser({ userid, attempts }: AddonModH5PActivityUserAttempts): Promise<void> {
    if (attempts.length) await CoreNavigator.navigate(`../userattempts/${userid}`);
  }

  private async fetchData(refresh = false): Promise<void> {
    try {
      this.h5pActivity = await AddonModH5PActivity.getH5PActivity(this.courseId, this.cmId);
      await this.fetchUsers(refresh);
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading attempts.');
    } finally {
      this.loaded = true;
    }
  }

  private async fetchUsers(refresh = false): Promise<void> {
    const { h5pActivity, cmId, courseId } = this;
    if (!h5pActivity) return;
    if (refresh) this.page = 0;
    const { users, canLoadMore } = await AddonModH5PActivity.getUsersAttempts(h5pActivity.id, { cmId, page: this.page });
    const shown = await Promise.all(users.map(async (user) => ({
      ...user, user: await CoreUser.getProfile(user.userid, courseId, true), score: getScore(user, h5pActivity.grademethod),
    })));
    this.users = this.page ? [...this.users, ...shown] : shown;
    this.canLoadMore = canLoadMore;
    this.page++;
    this.fetchMoreUsersFailed = false;
  }

  private async performLogView(): Promise<void> {
    const { id, name } = this.h5pActivity!;
    await CoreUtils.ignoreErrors(AddonModH5PActivity.logViewReport(id));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST, ws: 'mod_h5pactivity_log_report_viewed', name, data: { id, category: 'h5pactivity' },
      url: `/mod/h5pactivity/report.php?a=${id}`,
    });
  }
}

const toPercentage = ({ rawscore, maxscore }: AddonModH5PActivityAttempt): number => maxscore ? 100 * rawscore / maxscore : 0;

/** In percent. */
function getScore({ attempts, scored }: AddonModH5PActivityUserAttempts, method: AddonModH5PActivityGradeMethod): number | undefined {
  if (method === AddonModH5PActivityGradeMethod.MANUAL) return undefined;
  const counting = method === AddonModH5PActivityGradeMethod.AVERAGE_ATTEMPT ? attempts : scored?.attempts.slice(0, 1) ?? [];
  return counting.length ? Math.round(counting.reduce((sum, attempt) => sum + toPercentage(attempt), 0) / counting.length) : undefined;
}
