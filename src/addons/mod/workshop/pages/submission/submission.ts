/*
 * Shows one submission, lets a reviewer assess it or a teacher evaluate it, and lets it be edited
 * or deleted. Route parameters and the page context come first; they decide whether there is an
 * evaluation, and after that the submission is loaded with its assessments, profiles and offline
 * actions. A change is announced with an event that this page hears too, so it reads everything
 * again unless it is saving. Saving runs one action at a time and then leaves without the question
 * about unsaved changes. The flags for loading, saving, leaving and destruction keep these
 * asynchronous paths apart.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreUserProfile } from '@/core/features/user/types';
import type { CanLeave } from '@/core/guards/can-leave';
import { IonContent } from '@/core/ionic';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { CoreTime } from '@/core/singletons/time';
import { getPageContext } from '../../classes/page-context';
import { getProfile } from '../../classes/profile';
import { AddonModWorkshopAssessmentStrategyComponent } from '../../components/assessment-strategy/assessment-strategy';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED,
  ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  ADDON_MOD_WORKSHOP_PAGE_NAME,
  ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
  AddonModWorkshopAction,
  AddonModWorkshopPhase as Phase,
} from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import { AddonModWorkshopSync } from '../../services/workshop-sync';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopSubmissionData,
  AddonModWorkshopWorkshop,
} from '../../types';
import { SubmissionEvaluation } from './evaluation';
import { findAssessmentToDo, readReceivedAssessments } from './received-assessments';

/** A submission with what others say of it. Reviewers assess it here, and teachers evaluate it. */
@Component({
  selector: 'page-addon-mod-workshop-submission-page',
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
  standalone: false,
})
export class AddonModWorkshopSubmissionPage implements OnInit, OnDestroy, CanLeave {
  title = '';
  courseId = 0;
  module?: CoreCourseModuleData;
  workshop?: AddonModWorkshopWorkshop;
  /**
   * Empty until `ngOnInit` has the page context, so checks such as `isAssessing` refuse until
   * then.
   */
  access: AddonModWorkshopAccess = {};
  submission?: AddonModWorkshopSubmissionData;
  /** The assessment that the page was opened for. */
  assessment?: AddonModWorkshopAssessment;
  /**
   * Taken out of `receivedAssessments`, so that the same assessment is not in both.
   */
  ownAssessment?: AddonModWorkshopAssessment;
  receivedAssessments: AddonModWorkshopAssessment[] = [];
  givenAssessments: AddonModWorkshopAssessment[] = [];
  /** What the teacher says, once everybody may read it. */
  feedback = '';
  evaluateByProfile?: CoreUserProfile;
  evaluateGradingByProfile?: CoreUserProfile;
  /** Only for teachers who can evaluate now. */
  evaluation?: SubmissionEvaluation;
  canEdit = false;
  canDelete = false;
  /**
   * False during the first load and while an event makes the page read again; `refreshSubmission`
   * reads nothing in that time.
   */
  loaded = false;

  @ViewChild('feedbackFormEl') private formElement?: ElementRef<HTMLFormElement>;
  @ViewChild(AddonModWorkshopAssessmentStrategyComponent)
  private assessmentStrategy?: AddonModWorkshopAssessmentStrategyComponent;
  @ViewChild(IonContent) private content?: IonContent;

  private submissionId = 0;
  /** What the page before knows of the submission. */
  private submissionInfo?: AddonModWorkshopSubmissionData;
  /**
   * Never set back to false: once the page has decided to leave, `canLeave` asks nothing more.
   */
  private forceLeave = false;
  private isSaving = false;
  /**
   * `ngOnInit` and `load` may still be waiting when the page goes away; they look at this before
   * they show errors, block the sync or log the view.
   */
  private isDestroyed = false;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /**
   * Field initializers run from top to bottom, so `siteId` has to stay above this one. Events that
   * arrive before the workshop is known are dropped by `eventReceived`, because their id cannot
   * equal undefined.
   */
  private readonly observers: CoreEventObserver[] = [
    ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
    ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
    ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ].map((name) => CoreEvents.on(name, (data: { workshopId: number }) => void this.eventReceived(data), this.siteId));
  private readonly logView = CoreTime.once(() => this.performLogView());

  /** Whether the user can assess here. */
  get isAssessing(): boolean {
    return !!this.assessment && !!this.access.assessingallowed;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.submissionId = CoreNavigator.getRequiredRouteNumberParam('submissionId', { route });
      this.submissionInfo = CoreNavigator.getRouteParam<AddonModWorkshopSubmissionData>('submission', { route });
      this.assessment = CoreNavigator.getRouteParam<AddonModWorkshopAssessment>('assessment', { route });
      // Fills the fields of this class by name, so what is read from `this` below, such as
      // `module` and `workshop`, has its value only after this line.
      Object.assign(this, await getPageContext(route));
      this.title = this.module?.name ?? '';
      // Nothing is requested when the route has brought an assessment, as `??=` then skips the
      // call. With `submissionInfo` there was a page before, and a missing assessment means that
      // the page was not opened for one.
      if (!this.submissionInfo)
        this.assessment ??= await findAssessmentToDo(this.workshop, this.submissionId, this.access);
    } catch (error) {
      if (this.isDestroyed) return;
      void CoreDomUtils.showErrorModal(error);
      await this.leaveWithoutCheck();
      return;
    }

    const { workshop, access, assessment } = this;
    // A page opened for an assessment gets no evaluation, even if the user could override grades.
    // A destroyed page must not get here either: `ngOnDestroy` has run already, and nothing would
    // lift the block on the sync.
    if (
      workshop &&
      !assessment &&
      workshop.phase === Phase.PHASE_EVALUATION &&
      access.canoverridegrades &&
      !this.isDestroyed
    ) {
      this.evaluation = new SubmissionEvaluation(workshop, this.submissionId);
      // Blocked before waiting, so that no new sync starts between the end of a running one and
      // the moment the form is filled.
      CoreSync.blockOperation(ADDON_MOD_WORKSHOP_COMPONENT, workshop.id, this.syncOperation, this.siteId);
      await AddonModWorkshopSync.waitForSync(workshop.id, this.siteId);
    }
    await this.load();
    if (!this.isDestroyed) void this.logView();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
    // Also runs when nothing was blocked. Without a workshop there cannot be a block, since
    // `ngOnInit` needs its id to set one.
    if (this.workshop)
      CoreSync.unblockOperation(ADDON_MOD_WORKSHOP_COMPONENT, this.workshop.id, this.syncOperation, this.siteId);
  }

  /** Asked before the page is left. Rejects when the user wants to go on. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave || !(this.hasEvaluationChanged() || this.assessmentStrategy?.hasDataChanged())) return true;
    // Rejects when the user cancels, so the cancelled event and the discarding below happen only
    // after a confirmation.
    await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    this.assessmentStrategy?.discard();
    return true;
  }

  /**
   * The refresher is completed even when nothing is read because a load is still going on;
   * otherwise it would keep spinning.
   */
  async refreshSubmission(refresher?: CoreRefresher | null): Promise<void> {
    if (this.loaded) await this.refreshAllData();
    await refresher?.complete();
  }

  async saveAssessment(): Promise<void> {
    const { assessmentStrategy } = this;
    await this.saveOnce(async () => {
      // if `saveAssessment` fails, it has told the user why
      if (!assessmentStrategy?.hasDataChanged() || (await CoreUtils.promiseWorks(assessmentStrategy.saveAssessment())))
        await this.leaveWithoutCheck();
    });
  }

  /**
   * Without changes it simply leaves. When sending fails the page stays open, with the form as the
   * teacher left it.
   */
  async saveEvaluation(): Promise<void> {
    await this.saveOnce(async () => {
      if (!this.hasEvaluationChanged() || (await this.sendEvaluation())) await this.leaveWithoutCheck();
    });
  }

  async editSubmission(): Promise<void> {
    const { courseId, module, access, submissionId } = this;
    const path = `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${courseId}/${module?.id}/${submissionId}/edit`;
    await CoreNavigator.navigateToSitePath(path, { params: { module, access } });
  }

  async deleteSubmission(): Promise<void> {
    const { workshop, submissionId, courseId } = this;
    // `promiseFails` turns the rejection of a cancelled dialog into true, so cancelling ends here
    // without an error.
    if (
      !workshop ||
      (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('addon.mod_workshop.submissiondeleteconfirm')))
    )
      return;

    // Inside `saveOnce`, `eventReceived` ignores the event from `tellChange`, so the page does not
    // try to read the submission that it has just deleted.
    await this.saveOnce(async () => {
      await CoreDomUtils.showOperationModals(
        'core.deleting',
        true,
        async () => {
          await AddonModWorkshop.deleteSubmission(workshop.id, submissionId, courseId);
          await this.tellChange();
          await this.leaveWithoutCheck();
        },
        'Cannot delete submission',
      );
    });
  }

  async undoDeleteSubmission(): Promise<void> {
    const { workshop, submissionId, siteId } = this;
    if (!workshop) return;
    // errors are ignored, as the page then shows whether the submission is still marked as deleted
    await CoreUtils.ignoreErrors(
      AddonModWorkshopOffline.deleteSubmissionAction(workshop.id, AddonModWorkshopAction.DELETE, siteId, submissionId),
    );
    // this page listens to the event as well, and reads the submission again
    await this.tellChange();
  }

  /**
   * Blocking and unblocking must use the same text, for example `submission-12` for submission 12.
   * It depends on `submissionId`, which is set before the first use and does not change
   * afterwards.
   */
  private get syncOperation(): string {
    return `submission-${this.submissionId}`;
  }

  private hasEvaluationChanged(): boolean {
    return this.loaded && !!this.evaluation?.hasChanged();
  }

  /** Answers whether it is saved, on the site or on the device. */
  private async sendEvaluation(): Promise<boolean> {
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const isSent = await this.evaluation?.send(this.courseId);
      // `isSent` is false when the evaluation was only stored on the device. That still counts as
      // saved, so the method answers true.
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, isSent, this.siteId);
      await this.tellChange();
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Cannot save submission evaluation');
      return false;
    } finally {
      void modal.dismiss();
    }
  }

  /** Saves unless that is going on already: a second tap may come before the dialog that blocks the screen. */
  private async saveOnce(save: () => Promise<void>): Promise<void> {
    // A second call is dropped silently, not queued. The flag is cleared in `finally`, so a failed
    // save can be tried again.
    if (this.isSaving) return;
    this.isSaving = true;
    try {
      await save();
    } finally {
      this.isSaving = false;
    }
  }

  private async tellChange(): Promise<void> {
    const { workshop, submissionId, siteId } = this;
    const workshopId = workshop?.id ?? 0;
    // Invalidated before the event, because listeners may read at once and would otherwise get the
    // old data. A failure here does not hold back the event.
    await CoreUtils.ignoreErrors(AddonModWorkshop.invalidateSubmissionData(workshopId, submissionId, siteId));
    CoreEvents.trigger(ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED, { workshopId, submissionId }, siteId);
  }

  /**
   * Does not reject: errors are shown, unless the page is gone, and `loaded` becomes true in any
   * case, so the user can pull to refresh after a failure.
   */
  private async load(): Promise<void> {
    try {
      await this.loadSubmission();
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      this.loaded = true;
    }
  }

  private async loadSubmission(): Promise<void> {
    const {
      workshop,
      module,
      submissionId,
      submissionInfo: info,
      access,
      currentUserId,
      assessment,
      evaluation,
      courseId,
    } = this;
    if (!workshop || !module) return;
    // The three grades known by the page before take precedence over those just read. Without
    // `info` the spread adds nothing.
    const submission: AddonModWorkshopSubmissionData = {
      ...(await AddonModWorkshopHelper.getSubmissionById(workshop.id, submissionId, { cmId: module.id })),
      ...(info && { grade: info.grade, gradinggrade: info.gradinggrade, gradeover: info.gradeover }),
    };
    const isAuthor = submission.authorid === currentUserId;
    const isClosed = workshop.phase === Phase.PHASE_CLOSED;
    this.canEdit = isAuthor && !!access.cansubmit && !!access.modifyingsubmissionallowed;
    this.feedback = isClosed ? (submission.feedbackauthor ?? '') : '';

    // Only the first two results are used; the others set fields or fill the form themselves, and
    // a false condition just passes through. If one of them rejects, the fields assigned below
    // keep their former values.
    const [received, actions] = await Promise.all([
      readReceivedAssessments(workshop, submission, access, assessment?.id),
      AddonModWorkshopOffline.getSubmissions(workshop.id),
      evaluation?.load(submission),
      isClosed &&
        this.feedback &&
        submission.gradeoverby &&
        getProfile(submission.gradeoverby, courseId).then((profile) => {
          this.evaluateByProfile = profile;
        }),
      assessment?.feedbackreviewer &&
        assessment.gradinggradeoverby &&
        !access.assessingallowed &&
        getProfile(assessment.gradinggradeoverby, courseId).then((profile) => {
          this.evaluateGradingByProfile = profile;
        }),
    ]);
    this.canDelete = !!access.candeletesubmissions && !received?.length;
    this.ownAssessment = received?.find(({ reviewerid }) => reviewerid === currentUserId);
    // `received` is undefined when the user may not read the assessments, and then the list of the
    // page before is shown. An empty array is a real answer and does not fall back. The comparison
    // by identity works because `ownAssessment` comes from the same array.
    this.receivedAssessments = (received ?? info?.reviewedby ?? []).filter((one) => one !== this.ownAssessment);
    this.givenAssessments = info?.reviewerof ?? [];
    // Assigned last, once what waits on the device, such as a deletion, has been applied to what
    // was read.
    this.submission = await AddonModWorkshopHelper.applyOfflineData(
      submission,
      AddonModWorkshopHelper.getActionsOn(submission.id, actions, isAuthor),
    );
  }

  private async refreshAllData(): Promise<void> {
    const { workshop, submissionId, assessment, siteId } = this;
    if (!workshop) return;
    // All of this has to finish before `load`, which would otherwise read the stored answers
    // again. Failures are ignored, so the page is read in any case.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModWorkshop.invalidateSubmissionData(workshop.id, submissionId),
      AddonModWorkshop.invalidateSubmissionsData(workshop.id),
      AddonModWorkshop.invalidateSubmissionAssesmentsData(workshop.id, submissionId),
      ...(assessment
        ? [
            AddonModWorkshop.invalidateAssessmentFormData(workshop.id, assessment.id),
            AddonModWorkshop.invalidateAssessmentData(workshop.id, assessment.id),
            AddonModWorkshop.invalidateReviewerAssesmentsData(workshop.id),
            AddonModWorkshop.invalidateReviewerAssesmentsData(workshop.id, assessment.reviewerid),
          ]
        : []),
    ]);
    CoreEvents.trigger(ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED, {}, siteId);
    await this.load();
  }

  private async eventReceived({ workshopId }: { workshopId: number }): Promise<void> {
    // nothing is read again while saving, as the page is left afterwards
    if (workshopId !== this.workshop?.id || this.isSaving) return;
    void this.content?.scrollToTop();
    this.loaded = false;
    await this.refreshAllData();
  }

  private async performLogView(): Promise<void> {
    const { workshop, module, submissionId, courseId } = this;
    if (!workshop || !module) return;
    // Completion is checked only once the view is logged. If either fails, the analytics event
    // below is still sent.
    await CoreUtils.ignoreErrors(
      AddonModWorkshop.logViewSubmission(submissionId, workshop.id).then(() =>
        CoreCourse.checkModuleCompletion(courseId, module.completiondata),
      ),
    );
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_workshop_view_submission',
      name: workshop.name,
      data: { id: workshop.id, submissionid: submissionId, category: 'workshop' },
      url: `/mod/workshop/submission.php?cmid=${module.id}&id=${submissionId}`,
    });
  }

  private async leaveWithoutCheck(): Promise<void> {
    // Set before navigating, because `canLeave` is asked on the way out and would otherwise
    // question the user about changes that were just saved.
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }
}
