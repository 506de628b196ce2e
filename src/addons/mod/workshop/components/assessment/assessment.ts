/*
 * Shows one assessment as a row and decides where a tap on it leads. On init it works out from the
 * grade and the access rights which way is open, then loads the reviewer's profile and any offline
 * change side by side, and sets loaded once both are through. The two ways exclude each other:
 * gotoAssessment stands back whenever the user can assess now, gotoOwnAssessment whenever they
 * can't. Offline values are written into the assessment object that the parent passed in, so the
 * parent sees them too.
 */
import { Component, Input, type OnInit } from '@angular/core';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getProfile } from '../../classes/profile';
import { ADDON_MOD_WORKSHOP_PAGE_NAME } from '../../constants';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopSubmissionData,
  AddonModWorkshopWorkshop,
} from '../../types';

/** A row that tells of an assessment, and leads to it. */
@Component({
  selector: 'addon-mod-workshop-assessment',
  templateUrl: './assessment.html',
  styleUrls: ['../people.scss', './assessment.scss'],
  standalone: false,
})
export class AddonModWorkshopAssessmentComponent implements OnInit {
  @Input({ required: true }) assessment!: AddonModWorkshopAssessment;
  @Input({ required: true }) courseId!: number;
  @Input({ required: true }) workshop!: AddonModWorkshopWorkshop;
  @Input({ required: true }) access!: AddonModWorkshopAccess;
  @Input({ required: true }) module!: CoreCourseModuleData;
  /** What was assessed, if that is known. */
  @Input() submission?: AddonModWorkshopSubmissionData;

  readonly showGrade = AddonModWorkshopHelper.showGrade;
  /** Whether there is something to look at. */
  canViewAssessment = false;
  /** Whether it is the user's own, and can be done now. */
  canSelfAssess = false;
  /** Whether a change of it waits on the device. */
  offline = false;
  profile?: CoreUserProfile;
  loaded = false;

  private readonly currentUserId = CoreSites.getCurrentSiteUserId();

  async ngOnInit(): Promise<void> {
    const { assessment, access, currentUserId, courseId } = this;
    const { reviewerid, grade } = assessment;
    this.canViewAssessment = !!grade; // "0" is a grade
    this.canSelfAssess = !!access.assessingallowed && reviewerid === currentUserId;
    // Just the profile is kept from the two results, as loadOffline reports through the fields.
    // Without a reviewer id no profile is asked for.
    [this.profile] = await Promise.all([
      reviewerid ? getProfile(reviewerid, courseId) : undefined,
      // this fails if nothing is stored, as is usual
      CoreUtils.ignoreErrors(this.loadOffline(reviewerid === currentUserId)),
    ]);
    this.loaded = true;
  }

  /** Shows what the reviewer says. */
  async gotoAssessment(event: Event): Promise<void> {
    // Returns before the event is touched, so a tap that isn't meant for this method is left to
    // other handlers.
    if (this.canSelfAssess || !this.canViewAssessment) return;
    event.preventDefault();
    event.stopPropagation();
    // Undefined from findSubmission means that the user has already seen an error, so the next
    // line can return silently.
    const submission = this.submission ?? (await this.findSubmission());
    if (!submission) return;
    const { assessment, profile, courseId, module, workshop, access } = this;
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${courseId}/${module.id}/${submission.id}/${assessment.id}`,
      {
        params: { assessment, submission, profile, module, workshop, access },
      },
    );
  }

  /** Lets the user assess. */
  async gotoOwnAssessment(event: Event): Promise<void> {
    if (!this.canSelfAssess || !this.submission) return;
    event.preventDefault();
    event.stopPropagation();
    const { assessment, profile, courseId, module, workshop, access, submission } = this;
    // The path ends with the submission, unlike the one in gotoAssessment; the assessment travels
    // in the params alone.
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${courseId}/${module.id}/${submission.id}`,
      {
        params: { module, workshop, access, profile, submission, assessment },
      },
    );
  }

  /**
   * The user's own assessment and a teacher's evaluation of somebody else's are stored apart, so
   * isOwn picks which one to read. A read that fails leaves the method before offline is set.
   */
  private async loadOffline(isOwn: boolean): Promise<void> {
    const { assessment, workshop } = this;
    if (isOwn) {
      const {
        inputdata: { weight },
      } = await AddonModWorkshopOffline.getAssessment(workshop.id, assessment.id);
      this.offline = true;
      // only users who assign work choose a weight, so it may be missing
      if (typeof weight === 'number') assessment.weight = weight;
      return;
    }
    const { weight, gradinggradeover } = await AddonModWorkshopOffline.getEvaluateAssessment(
      workshop.id,
      assessment.id,
    );
    this.offline = true;
    assessment.weight = weight;
    // An empty stored value turns into undefined, so that a grade from the site doesn't show
    // through once it was cleared on the device.
    assessment.gradinggradeover = gradinggradeover || undefined;
  }

  private async findSubmission(): Promise<AddonModWorkshopSubmissionData | undefined> {
    const {
      workshop: { id, coursemodule },
      assessment: { submissionid },
    } = this;
    const modal = await CoreDomUtils.showModalLoading();
    try {
      // The await matters: without it a rejection would pass by the catch, and the loading dialog
      // would go before the submission is there.
      return await AddonModWorkshopHelper.getSubmissionById(id, submissionid, { cmId: coursemodule });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Cannot load submission');
      return undefined;
    } finally {
      void modal.dismiss();
    }
  }
}
