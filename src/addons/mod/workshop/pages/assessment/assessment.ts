/*
 * Shows a single assessment, and lets those with the right to evaluate it save their own grade and
 * feedback. The ids come from the route, and the previous page may hand over the assessment and
 * the profile, which saves a request for users who only read. For evaluators, loading also blocks
 * syncing of the workshop until the page is destroyed, so that stored work isn't sent while they
 * edit. Saving, refreshing and background syncs all meet in the same few fields: loaded,
 * evaluation and the flags that guard leaving and double taps.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreUserProfile } from '@/core/features/user/types';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { getProfile } from '../../classes/profile';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED,
  ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  AddonModWorkshopPhase,
} from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopSync } from '../../services/workshop-sync';
import type { AddonModWorkshopAccess, AddonModWorkshopAssessment, AddonModWorkshopWorkshop } from '../../types';
import { AssessmentEvaluation } from './evaluation';

/** What somebody says of a submission. Teachers say here what they think of that. */
@Component({
  selector: 'page-addon-mod-workshop-assessment',
  templateUrl: './assessment.html',
  styleUrls: ['../../components/people.scss', './assessment.scss'],
  standalone: false,
})
export class AddonModWorkshopAssessmentPage implements OnInit, OnDestroy, CanLeave {
  courseId = 0;
  cmId = 0;
  workshop?: AddonModWorkshopWorkshop;
  /**
   * Empty until loaded, so every right reads as missing at first.
   */
  access: AddonModWorkshopAccess = {};
  assessment?: AddonModWorkshopAssessment;
  /** Of the reviewer. */
  profile?: CoreUserProfile;
  /** Only for teachers. */
  evaluation?: AssessmentEvaluation;
  /** What the teacher says, for those who only read it. */
  feedback = '';
  evaluateByProfile?: CoreUserProfile;
  loaded = false;
  readonly showGrade = AddonModWorkshopHelper.showGrade;

  @ViewChild('evaluateFormEl') private formElement?: ElementRef<HTMLFormElement>;

  private assessmentId = 0;
  /**
   * Lets the page leave by itself without the question in canLeave.
   */
  private forceLeave = false;
  private isSaving = false;
  private isDestroyed = false;
  /**
   * load runs again with every refresh, but the view is logged once.
   */
  private hasLoggedView = false;
  private syncObserver?: CoreEventObserver;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      // The page can't work without these three ids. If one is missing it says so and goes back,
      // before it subscribes to anything.
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.assessmentId = CoreNavigator.getRequiredRouteNumberParam('assessmentId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await this.leaveWithoutCheck();
      return;
    }
    this.assessment = CoreNavigator.getRouteParam<AddonModWorkshopAssessment>('assessment', { route });
    this.profile = CoreNavigator.getRouteParam<CoreUserProfile>('profile', { route });
    this.syncObserver = CoreEvents.on(
      ADDON_MOD_WORKSHOP_AUTO_SYNCED,
      ({ workshopId }) => {
        // Until the workshop has loaded its id is undefined, so an event can't start a second load
        // beside the first.
        if (workshopId !== this.workshop?.id) return;
        this.loaded = false;
        void this.refreshAllData();
      },
      this.siteId,
    );
    await this.load();
  }

  ngOnDestroy(): void {
    // Set first, so that a load still under way doesn't block syncing after the block has been
    // lifted here.
    this.isDestroyed = true;
    this.syncObserver?.off();
    // Has to name the same component, id, operation and site as the block in loadAssessment, or
    // the workshop would stay blocked.
    if (this.workshop)
      CoreSync.unblockOperation(ADDON_MOD_WORKSHOP_COMPONENT, this.workshop.id, this.syncOperation, this.siteId);
  }

  /** Asked before the page is left. Rejects when the user wants to go on. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave || !this.hasEvaluationChanged()) return true;
    await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  async refreshAssessment(refresher?: CoreRefresher | null): Promise<void> {
    // While a load is under way no second one starts, but the refresher is completed in either
    // case.
    if (this.loaded) await this.refreshAllData();
    await refresher?.complete();
  }

  async saveEvaluation(): Promise<void> {
    // a second tap may come before the dialog that blocks the screen
    if (this.isSaving) return;
    this.isSaving = true;
    // Without changes the page just closes. When sending fails it stays open with what was typed,
    // and the flag below allows another try.
    if (!this.hasEvaluationChanged() || (await this.sendEvaluation())) await this.leaveWithoutCheck();
    this.isSaving = false;
  }

  /**
   * Assessment 12 gives "assessment-12". Each assessment has its own name, so lifting the block of
   * one page leaves that of another in place.
   */
  private get syncOperation(): string {
    return `assessment-${this.assessmentId}`;
  }

  private hasEvaluationChanged(): boolean {
    // Users without an evaluation, and a page that is still loading, count as unchanged.
    return this.loaded && !!this.evaluation?.hasChanged();
  }

  /** Answers whether it is saved, on the site or on the device. */
  private async sendEvaluation(): Promise<boolean> {
    const { workshop, assessmentId, courseId, siteId } = this;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    const workshopId = workshop?.id ?? 0;
    try {
      // The result tells the form event whether the data went to the site. Storing it on the
      // device is a success too; only an exception makes this method answer false.
      const isSent = await this.evaluation?.send(assessmentId, courseId);
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, isSent, siteId);
      // The workshop's main view listens for this and refreshes when the id is its own.
      CoreEvents.trigger(
        ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
        { workshopId, assessmentId, userId: CoreSites.getCurrentSiteUserId() },
        siteId,
      );
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Cannot save assessment evaluation');
      return false;
    } finally {
      void modal.dismiss();
    }
  }

  private async load(): Promise<void> {
    try {
      await this.loadAssessment();
    } catch (error) {
      // Once the page is gone, nobody needs to hear of the failure.
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      // Set after a failure too, as refreshAssessment does nothing but complete the refresher
      // until loaded is true.
      this.loaded = true;
    }
    if (!this.workshop || this.isDestroyed || this.hasLoggedView) return;
    this.hasLoggedView = true;
    await this.logView(this.workshop);
  }

  private async loadAssessment(): Promise<void> {
    const { courseId, cmId, assessmentId, siteId } = this;
    // Kept in the field at once, so that ngOnDestroy can lift the block even if a later step
    // fails.
    const workshop = (this.workshop = await AddonModWorkshop.getWorkshop(courseId, cmId));
    const access = (this.access = await AddonModWorkshop.getWorkshopAccessInformation(workshop.id, { cmId }));
    if ((access.canallocate || access.canoverridegrades) && !this.isDestroyed) {
      // A refresh goes on with the existing evaluation, which then loads the new data below.
      this.evaluation ??= new AssessmentEvaluation(workshop, access);
      // Blocking comes before waiting: the other way round, a new sync could start between the
      // two.
      CoreSync.blockOperation(ADDON_MOD_WORKSHOP_COMPONENT, workshop.id, this.syncOperation, siteId);
      await AddonModWorkshopSync.waitForSync(workshop.id, siteId);
    }
    const isClosed = workshop.phase === AddonModWorkshopPhase.PHASE_CLOSED;
    // there is nothing more to read: the user can't evaluate, and can't see the teacher's feedback yet
    if (this.assessment && !this.evaluation && !isClosed) return;

    const userId = this.profile?.id ?? this.assessment?.reviewerid;
    const assessment = await AddonModWorkshopHelper.getReviewerAssessmentById(workshop.id, assessmentId, {
      userId,
      cmId,
    });
    this.assessment = AddonModWorkshopHelper.realGradeValue(workshop, assessment);
    // In the list of what somebody has assessed, the previous page hands over the author of the submission, and not the
    // reviewer.
    if (this.profile?.id !== assessment.reviewerid) this.profile = await getProfile(assessment.reviewerid, courseId);
    await this.evaluation?.load(assessment);
    // The teacher's feedback is only read here by users who can't evaluate, and only once the
    // workshop is closed.
    if (this.evaluation || !isClosed) return;
    this.feedback = assessment.feedbackreviewer ?? '';
    if (assessment.gradinggradeoverby)
      this.evaluateByProfile = await getProfile(assessment.gradinggradeoverby, courseId);
  }

  private async refreshAllData(): Promise<void> {
    const { workshop, courseId, assessmentId, assessment, siteId } = this;
    // Errors are ignored so that the reload follows in any case. The reviewer's list is dropped
    // twice, without a user and for the reviewer of this assessment, since it is read with or
    // without a user id.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModWorkshop.invalidateWorkshopData(courseId),
      ...(workshop
        ? [
            AddonModWorkshop.invalidateWorkshopAccessInformationData(workshop.id),
            AddonModWorkshop.invalidateReviewerAssesmentsData(workshop.id),
            AddonModWorkshop.invalidateReviewerAssesmentsData(workshop.id, assessment?.reviewerid),
            AddonModWorkshop.invalidateAssessmentFormData(workshop.id, assessmentId),
            AddonModWorkshop.invalidateAssessmentData(workshop.id, assessmentId),
          ]
        : []),
    ]);
    // Sent after the stored data is dropped, so that forms which read again don't get the old
    // answers.
    CoreEvents.trigger(ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED, {}, siteId);
    await this.load();
  }

  private async logView({ id, name }: AddonModWorkshopWorkshop): Promise<void> {
    // The id is that of the workshop, while the address names the assessment: 12 gives "asid=12".
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_workshop_get_assessment',
      name,
      data: { id, assessmentid: this.assessmentId, category: 'workshop' },
      url: `/mod/workshop/assessment.php?asid=${this.assessmentId}`,
    });
  }

  private async leaveWithoutCheck(): Promise<void> {
    // Has to be set before going back, as canLeave is asked on the way out.
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }
}
