/*
 * Shows one submission with its grading form and lets the teacher swipe to the next. Whenever the
 * query parameters change, open() reads them, takes the source shared with the list, starts a new
 * swipe manager and loads the assignment. The submission component holds the form and does the
 * saving; the page decides whether it may be left and where to go after a grade was sent. The
 * flags forceLeave, isSaving and isViewLogged keep the leave guard, a second tap and repeated
 * loading from getting in the way.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModAssignSubmissionSwipeItemsManager } from '../../classes/submissions-swipe-manager';
import { AddonModAssignSubmissionsSource } from '../../classes/submissions-source';
import { AddonModAssignSubmissionComponent } from '../../components/submission/submission';
import type { AddonModAssignSubmissionsFilter } from '../../constants';
import { AddonModAssign } from '../../services/assign';
import type { AddonModAssignAssign } from '../../types';

/** Where a teacher looks at somebody's work and grades it. */
@Component({
  selector: 'page-addon-mod-assign-submission-review',
  templateUrl: './submission-review.html',
  standalone: false,
})
export class AddonModAssignSubmissionReviewPage implements OnInit, OnDestroy, CanLeave {
  title = '';
  moduleId = 0;
  courseId = 0;
  submitId = 0;
  /** The number that stands for the user while names are hidden. */
  blindId?: number;
  submissions?: AddonModAssignSubmissionSwipeItemsManager;
  loaded = false;
  /**
   * False until the grading method is known, so that no grade can be sent through a form that the
   * app does not support.
   */
  canSaveGrades = false;

  @ViewChild(AddonModAssignSubmissionComponent) private submissionComponent?: AddonModAssignSubmissionComponent;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Null when the page is not inside a split view.
   */
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  private paramsSubscription?: Subscription;
  private assign?: AddonModAssignAssign;
  /**
   * Set after a grade was sent, so that canLeave does not ask about input that is already saved.
   */
  private forceLeave = false;
  private isSaving = false;
  private isViewLogged = false;

  /** Whether the teacher has begun to grade, so that a refresh would delete the input. */
  get isGrading(): boolean {
    // The component, its grade and the form may not be there yet; this then answers false.
    return !!this.submissionComponent?.grade?.form?.hasChanged;
  }

  ngOnInit(): void {
    // Swiping changes the parameters but can keep this page, so the work is done here for every
    // change and not once in ngOnInit.
    this.paramsSubscription = this.route.queryParams.subscribe(() => void this.open());
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.submissions?.destroy();
  }

  ionViewDidEnter(): void {
    // Ionic calls these hooks on the page alone, so they have to be passed on to the component.
    this.submissionComponent?.ionViewDidEnter();
  }

  ionViewDidLeave(): void {
    this.submissionComponent?.ionViewDidLeave();
  }

  /** To be called before the page is left. */
  async canLeave(): Promise<boolean> {
    // A page whose component has not appeared has nothing to lose and may be left. Otherwise the
    // component decides, and may ask the user.
    return !this.submissionComponent || this.forceLeave || this.submissionComponent.canLeave();
  }

  async submitGrade(): Promise<void> {
    if (!this.submissionComponent || this.isSaving) return; // the user has tapped the button twice
    this.isSaving = true;
    try {
      // Throws if the grade is not saved. The error is then shown, and the page stays with its
      // input still guarded.
      await this.submissionComponent.submitGrade();
      // on a tablet, the list is beside the submission, so the page stays
      if (CoreScreen.isTablet) return;
      // Comes after the return for tablets on purpose: there the page stays open, and the guard is
      // still needed for the next input.
      this.forceLeave = true;
      // the device may have been turned since the list was opened with the submission beside it
      await CoreNavigator.backFrom(this.route, this.destroyRef, () =>
        this.splitView?.outletActivated ? CoreNavigator.navigate('../') : CoreNavigator.back(),
      );
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
    } finally {
      this.isSaving = false;
    }
  }

  async refreshSubmission(refresher?: CoreRefresher): Promise<void> {
    // Taken before the first await, so a swipe during the refresh does not mix the data of two
    // submissions.
    const { assign, submitId } = this;
    // Has to finish before the data is fetched below, or the old stored answers would be shown
    // again. Without a loaded assignment there is no id, so only the assignment data is dropped.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModAssign.invalidateAssignmentData(this.courseId),
      ...(assign
        ? [
            AddonModAssign.invalidateSubmissionData(assign.id),
            AddonModAssign.invalidateAssignmentUserMappingsData(assign.id),
            AddonModAssign.invalidateSubmissionStatusData(assign.id, submitId, undefined, !!this.blindId),
          ]
        : []),
    ]);
    await CoreUtils.allPromisesIgnoringErrors([
      this.submissionComponent?.invalidateAndRefresh(true),
      this.fetchAssignment(),
    ]);
    await refresher?.complete();
  }

  private async open(): Promise<void> {
    const { route } = this;
    try {
      // A required parameter that is missing throws, and the page then shows the error and goes
      // back.
      this.moduleId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.submitId = CoreNavigator.getRouteNumberParam('submitId', { route }) || 0;
      this.blindId = CoreNavigator.getRouteNumberParam('blindId', { route });
      const groupId = CoreNavigator.getRequiredRouteNumberParam('groupId', { route });
      const status = CoreNavigator.getRouteParam<AddonModAssignSubmissionsFilter>('selectedStatus', { route });

      // open() runs again for new parameters, so the manager of the submission before has to be
      // given up before it is replaced.
      this.submissions?.destroy();
      const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModAssignSubmissionsSource, [
        this.courseId,
        this.moduleId,
        status,
      ]);
      // The source may be new, for example when the page is opened directly, so it gets the group
      // from the address.
      source.groupId = groupId;
      this.submissions = new AddonModAssignSubmissionSwipeItemsManager(source);
      await this.submissions.start();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }

    await CoreUtils.ignoreErrors(this.fetchAssignment()); // if this fails, the submission shows the error
    // Also set after a failure, because the submission component has to appear in order to show
    // the error.
    this.loaded = true;
    // A view is logged once for the page, however many submissions are swiped through. If the
    // assignment was not loaded, a later call can still log it.
    if (!this.isViewLogged && this.assign) await this.logView(this.assign);
  }

  private async fetchAssignment(): Promise<void> {
    this.assign = await AddonModAssign.getAssignment(this.courseId, this.moduleId);
    this.title = this.assign.name;
    const gradeInfo = await CoreCourse.getModuleBasicGradeInfo(this.moduleId);
    const method = gradeInfo?.advancedgrading?.[0]?.method;
    // Simple grading has either no method or the method "simple". With "rubric", or with no grade
    // information at all, the result is false.
    this.canSaveGrades = !!gradeInfo && (!method || method === 'simple');
  }

  private async logView({ id, cmid, name }: AddonModAssignAssign): Promise<void> {
    // Set before the first await, so that a second open() during the logging does not log again.
    this.isViewLogged = true;
    const subpage = Translate.instant('addon.mod_assign.grading');
    // The blind number goes first, so the user's id is not logged while names are hidden. With
    // blindId 7 the address ends in "blindid=7", otherwise in "userid=" and submitId.
    const userId = this.blindId || this.submitId;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_assign_get_submission_status',
      name: Translate.instant('addon.mod_assign.subpagetitle', { contextname: name, subpage }),
      data: { id: userId, assignid: id, category: 'assign' },
      url: `/mod/assign/view.php?id=${cmid}&action=grader&${this.blindId ? 'blindid' : 'userid'}=${userId}`,
    });
  }
}
