import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreUser, type CoreUserProfile } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_COURSECOMPLETION_NOT_TRACKED, AddonCourseCompletionAggregation } from '../../constants';
import {
  AddonCourseCompletion,
  type AddonCourseCompletionCourseCompletionStatus,
} from '../../services/coursecompletion';

/** How far somebody has got in a course, and what is still to be done. */
@Component({
  selector: 'page-addon-course-completion-report',
  templateUrl: './report.html',
  styleUrl: './report.scss',
  standalone: false,
})
export class AddonCourseCompletionReportPage implements OnInit, OnDestroy {
  readonly aggregations = AddonCourseCompletionAggregation;
  courseId!: number;
  userId!: number;
  user?: CoreUserProfile;
  completion?: AddonCourseCompletionCourseCompletionStatus;
  /** Key of the text that sums it up. */
  statusText = '';
  showSelfComplete = false;
  /** Whether the site keeps a record of this user in the course at all. */
  tracked = true;
  completionLoaded = false;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private isEntered = false;
  /** Whether something was done in the course since the report was read. */
  private isOutdated = false;
  private readonly observers = [
    CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => this.followProgress(completion.courseId)),
    CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, ({ courseId }) => this.followProgress(courseId)),
  ];
  private readonly logView = CoreTime.once(
    () =>
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'core_completion_get_course_completion_status',
        name: Translate.instant('addon.coursecompletion.coursecompletion'),
        data: { course: this.courseId, user: this.userId },
        url: `/blocks/completionstatus/details.php?course=${this.courseId}&user=${this.userId}`,
      }),
  );

  /** Whether there is room for all that the site tells of a criterion. */
  get showsTable(): boolean {
    return CoreScreen.isTablet;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.userId =
        CoreNavigator.getRouteNumberParam('userId', { route }) || CoreSites.getRequiredCurrentSite().getUserId();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    // the router keeps this page when the report about somebody else is opened, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(route)
      .pipe(skip(1))
      .subscribe((params) => {
        this.courseId = CoreNavigator.getRouteNumberParam('courseId', { params }) ?? this.courseId;
        this.userId = CoreNavigator.getRouteNumberParam('userId', { params }) || CoreSites.getCurrentSiteUserId();
        void this.showCompletion();
      });
    await this.showCompletion();
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.observers.forEach((observer) => observer.off());
  }

  /** Reads the report again: as a tab of the course, this page stays open while the user completes activities. */
  ionViewDidEnter(): void {
    this.isEntered = true;
    if (this.completion) void this.update();
  }

  ionViewDidLeave(): void {
    this.isEntered = false;
  }

  /** Resolves once the old data are forgotten; the new ones may still be on their way. */
  async refreshCompletion(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(AddonCourseCompletion.invalidateCourseCompletion(this.courseId, this.userId));
    void this.fetchCompletion().finally(() => refresher?.complete());
  }

  async completeCourse(): Promise<void> {
    // the user has tapped twice, and the first tap is being handled
    if (!this.showSelfComplete) return;
    this.showSelfComplete = false;
    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      await AddonCourseCompletion.markCourseAsSelfCompleted(this.courseId);
      await this.refreshCompletion();
    } catch (error) {
      this.showSelfComplete = true;
      void CoreDomUtils.showErrorModal(error);
    } finally {
      await loading.dismiss();
    }
  }

  /** Who is quick is here before the app hears that the site has the last change. */
  private followProgress(courseId: number): void {
    if (courseId !== this.courseId) return;
    this.isOutdated = true;
    if (this.isEntered) void this.update();
  }

  private update(): Promise<void> {
    const { isOutdated } = this;
    this.isOutdated = false;
    return isOutdated ? this.refreshCompletion() : this.fetchCompletion();
  }

  private async showCompletion(): Promise<void> {
    Object.assign(this, { completionLoaded: false, user: undefined, completion: undefined });
    const { courseId, userId } = this;
    await this.fetchCompletion();
    if (this.isAbout(userId, courseId)) this.completionLoaded = true;
  }

  /** Whether the report is still the same one: another may be opened while this one is being loaded. */
  private isAbout(userId: number, courseId: number): boolean {
    return userId === this.userId && courseId === this.courseId;
  }

  private async fetchCompletion(): Promise<void> {
    const { courseId, userId } = this;
    try {
      const user = await CoreUser.getProfile(userId, courseId, true);
      if (this.isAbout(userId, courseId)) this.user = user;
      const completion = await AddonCourseCompletion.getCompletion(courseId, userId);
      if (!this.isAbout(userId, courseId)) return;
      this.completion = completion;
      this.statusText = AddonCourseCompletion.getCompletedStatusText(this.completion);
      this.showSelfComplete = AddonCourseCompletion.canMarkSelfCompleted(userId, this.completion);
      this.tracked = true;
      this.logView();
    } catch (error) {
      if (!this.isAbout(userId, courseId)) return;
      if (getErrorCode(error) === ADDON_COURSECOMPLETION_NOT_TRACKED) this.tracked = false;
      else void CoreDomUtils.showErrorModalDefault(error, 'addon.coursecompletion.couldnotloadreport', true);
    }
  }
}
