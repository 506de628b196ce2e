import { Directive, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { AddonModH5PActivity } from '../services/h5pactivity';
import type { AddonModH5PActivityData } from '../types';

/** Base of the reports on one person. */
@Directive()
export abstract class AddonModH5PActivityReportPage implements OnInit {
  courseId = 0;
  cmId = 0;
  h5pActivity?: AddonModH5PActivityData;
  /** Whose attempts they are, unless nobody knows. */
  user?: CoreUserProfile;
  loaded = false;

  protected readonly route = inject(ActivatedRoute);
  private readonly logView = CoreTime.once(() => void this.performLogView());

  ngOnInit(): void {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.readParams();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    void this.fetchData();
  }

  async refreshData(refresher?: { complete(): Promise<void> }): Promise<void> {
    const { h5pActivity, courseId } = this;
    await CoreUtils.allPromisesIgnoringErrors([AddonModH5PActivity.invalidateActivityData(courseId), h5pActivity && this.invalidate(h5pActivity)]);
    await this.fetchData();
    await refresher?.complete();
  }

  protected abstract readParams(): void;
  protected abstract fetchReport(activity: AddonModH5PActivityData): Promise<void>;
  protected abstract invalidate(activity: AddonModH5PActivityData): Promise<void>;
  /** What the report is about: a user or an attempt. */
  protected abstract getSubject(): { userId: number } | { attemptId: number };

  /** The report does without. */
  protected async fetchUser(userId: number): Promise<void> {
    this.user = await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, this.courseId, true)) ?? this.user;
  }

  private async fetchData(): Promise<void> {
    try {
      this.h5pActivity = await AddonModH5PActivity.getH5PActivity(this.courseId, this.cmId);
      await this.fetchReport(this.h5pActivity);
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'userId' in this.getSubject() ? 'Error loading attempts.' : 'Error loading attempt.');
    } finally {
      this.loaded = true;
    }
  }

  private async performLogView(): Promise<void> {
    const { id, name } = this.h5pActivity!, subject = this.getSubject();
    await CoreUtils.ignoreErrors(AddonModH5PActivity.logViewReport(id, subject));
    const params = Object.fromEntries(Object.entries(subject).map(([key, value]) => [key.toLowerCase(), value]));
    const [[param, value]] = Object.entries(params);
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM, ws: 'mod_h5pactivity_log_report_viewed', name, data: { id, ...params, category: 'h5pactivity' },
      url: `/mod/h5pactivity/report.php?a=${id}&${param}=${value}`,
    });
  }
}
