/*
 * Gives the pages of reports their common template and their way of loading. ngOnInit reads the
 * route, then fetchData loads the activity, lets the subclass fetch its report and logs the view;
 * refreshData first invalidates what is stored and then takes the same way. Subclasses supply
 * fetchReport, invalidate and getSubject, and may extend readParams. The template relies on
 * h5pActivity, courseId, loaded and refreshData of the page.
 */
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

/**
 * Template of the page of a report.
 *
 * @param selector The element that shows the report itself. Its input `page` is the page.
 */
export function reportPageTemplate(selector: string): string {
  return `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate"></ion-back-button>
        </ion-buttons>
        <ion-title>
          @if (h5pActivity) {
            <h1>
              <core-format-text
                contextLevel="module" [text]="h5pActivity.name" [contextInstanceId]="h5pActivity.coursemodule" [courseId]="courseId"
              ></core-format-text>
            </h1>
          }
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="limited-width">
      <ion-refresher slot="fixed" [disabled]="!loaded" (ionRefresh)="refreshData($event.target)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate"></ion-refresher-content>
      </ion-refresher>
      <core-loading [hideUntil]="loaded">
        <${selector} [page]="this"></${selector}>
      </core-loading>
    </ion-content>
  `;
}

/** Base of the pages of reports. */
@Directive()
export abstract class AddonModH5PActivityReportPage implements OnInit {
  courseId = 0;
  cmId = 0;
  h5pActivity?: AddonModH5PActivityData;
  loaded = false;

  protected readonly route = inject(ActivatedRoute);
  protected loadingError = 'Error loading attempts.';
  /**
   * Wrapped in once because fetchData calls it after each successful load, refreshes included,
   * while a view should be logged a single time.
   */
  private readonly logView = CoreTime.once(() => void this.performLogView());

  ngOnInit(): void {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.readParams();
    } catch (error) {
      // Without its ids the page can't load anything, so it goes back and returns before
      // fetchData. Errors that a subclass throws in readParams end here too.
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    void this.fetchData();
  }

  async refreshData(refresher?: { complete(): Promise<void> }): Promise<void> {
    const { h5pActivity, courseId } = this;
    // Awaited before the fetch, which could otherwise be answered with old data. After a failed
    // first load there may be no activity yet, and then just the activity data is invalidated.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModH5PActivity.invalidateActivityData(courseId),
      h5pActivity && this.invalidate(h5pActivity),
    ]);
    await this.fetchData(true);
    // fetchData handles its own errors, so the refresher is completed after a failed load as well.
    await refresher?.complete();
  }

  protected abstract fetchReport(activity: AddonModH5PActivityData, refresh: boolean): Promise<void>;
  protected abstract invalidate(activity: AddonModH5PActivityData): Promise<void>;
  /** The user or the attempt that the report is about, unless it is about everybody. */
  protected abstract getSubject(): { userId?: number; attemptId?: number };

  protected readParams(): void {
    // a report about everybody has no further parameters
  }

  private async fetchData(refresh = false): Promise<void> {
    try {
      // Set before the report is fetched, so the title can show even if the report fails.
      this.h5pActivity = await AddonModH5PActivity.getH5PActivity(this.courseId, this.cmId);
      await this.fetchReport(this.h5pActivity, refresh);
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, this.loadingError);
    } finally {
      this.loaded = true;
    }
  }

  private async performLogView(): Promise<void> {
    // The activity is there by now, as fetchData stores it before it calls logView.
    const { id, name } = this.h5pActivity!;
    const subject = this.getSubject();
    await CoreUtils.ignoreErrors(AddonModH5PActivity.logViewReport(id, subject));
    // For activity 3, a subject with userId 5 gives VIEW_ITEM and an address ending in
    // ?a=3&userid=5; an empty subject gives VIEW_ITEM_LIST and ?a=3. A key with the value
    // undefined would count as well, so getSubject has to leave out what doesn't apply.
    const params = Object.entries(subject).map(([key, value]) => [key.toLowerCase(), value] as const);
    await CoreAnalytics.logEvent({
      type: params.length ? CoreAnalyticsEventType.VIEW_ITEM : CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_h5pactivity_log_report_viewed',
      name,
      data: { id, ...Object.fromEntries(params), category: 'h5pactivity' },
      url: `/mod/h5pactivity/report.php?a=${id}${params.map(([key, value]) => `&${key}=${value}`).join('')}`,
    });
  }
}

/** Base of the reports on one person. */
@Directive()
export abstract class AddonModH5PActivityUserReportPage extends AddonModH5PActivityReportPage {
  /** Whose attempts they are, unless nobody knows. */
  user?: CoreUserProfile;

  /** Reads the profile of the user. If that fails, the report is shown without it. */
  protected async fetchUser(userId: number): Promise<void> {
    // After a failed refresh, the profile that was read before stays.
    this.user = (await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, this.courseId, true))) ?? this.user;
  }
}
