/*
 * Shows a submission, and opens its page when asked to. Each time the parent hands over another
 * submission, it works out what to show, then loads the author, the teacher who graded it and any
 * evaluation stored on the device, and sets loaded at the end. The stored evaluation is written
 * into the submission object itself, which the parent shares.
 */
import { Component, inject, Input, type OnChanges, type SimpleChanges } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getProfile } from '../../classes/profile';
import { ADDON_MOD_WORKSHOP_COMPONENT, ADDON_MOD_WORKSHOP_PAGE_NAME, AddonModWorkshopPhase } from '../../constants';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopSubmissionData,
  AddonModWorkshopWorkshop,
} from '../../types';

/** A submission: all of it, or a row that leads to it. */
@Component({
  selector: 'addon-mod-workshop-submission',
  templateUrl: './submission.html',
  styleUrls: ['../people.scss', './submission.scss'],
  standalone: false,
})
export class AddonModWorkshopSubmissionComponent implements OnChanges {
  @Input({ required: true }) submission!: AddonModWorkshopSubmissionData;
  @Input({ required: true }) module!: CoreCourseModuleData;
  @Input({ required: true }) workshop!: AddonModWorkshopWorkshop;
  @Input({ required: true }) access!: AddonModWorkshopAccess;
  @Input({ required: true }) courseId!: number;
  /** The user's assessment of it. */
  @Input() assessment?: AddonModWorkshopAssessment;
  /** Whether to show a row. */
  @Input() summary = false;

  readonly component = ADDON_MOD_WORKSHOP_COMPONENT;
  readonly showGrade = AddonModWorkshopHelper.showGrade;
  profile?: CoreUserProfile;
  /** Whether anything about it waits on the device. */
  offline = false;
  /** Whether to show what the teacher says, and the way to the rest. */
  viewDetails = false;
  evaluateByProfile?: CoreUserProfile;
  loaded = false;

  private readonly route = inject(ActivatedRoute);

  async ngOnChanges({ submission: changed }: SimpleChanges): Promise<void> {
    // A change of the other inputs alone recomputes nothing. Angular compares by reference, so a
    // change inside the same submission object doesn't lead here either.
    if (!changed) return;
    const { submission, assessment, workshop, summary, courseId } = this;
    // A submissionId in the route means that the component already stands on the page of a
    // submission, where a way to it would lead nowhere new.
    const isOnOwnPage = CoreNavigator.getRouteParam('submissionId', { route: this.route }) !== undefined;
    // A first answer from the inputs; loadOfflineEvaluation can still turn it to true, but never
    // back.
    this.offline = !!submission.offline || !!assessment?.offline;
    this.viewDetails = !summary && workshop.phase === AddonModWorkshopPhase.PHASE_CLOSED && !isOnOwnPage;

    // The third result is dropped, as that method sets fields itself. A submission without an
    // author id gets the profile of the current user, and one without an id has no evaluation to
    // look for.
    const [profile, evaluateByProfile] = await Promise.all([
      getProfile(submission.authorid || CoreSites.getCurrentSiteUserId(), courseId),
      this.viewDetails && submission.gradeoverby ? getProfile(submission.gradeoverby, courseId) : undefined,
      // this fails if nothing is stored, as is usual
      submission.id && CoreUtils.ignoreErrors(this.loadOfflineEvaluation(submission.id)),
    ]);
    Object.assign(this, { profile, evaluateByProfile });
    this.loaded = true;
  }

  /** Opens it, unless only the device has it. */
  async gotoSubmission(): Promise<void> {
    const { submission, module, workshop, access, profile, assessment, courseId } = this;
    if (!submission.timemodified) return;
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${courseId}/${module.id}/${submission.id}`,
      {
        params: { module, workshop, access, profile, submission, assessment },
      },
    );
  }

  private async loadOfflineEvaluation(submissionId: number): Promise<void> {
    const { gradeover } = await AddonModWorkshopOffline.getEvaluateSubmission(this.workshop.id, submissionId);
    this.offline = true;
    // The grade is stored as text and cut to a whole number: "85.5" gives 85. "0" is a non-empty
    // string and gives 0, while an empty or missing value gives undefined and replaces the grade
    // from the site.
    this.submission.gradeover = gradeover ? parseInt(gradeover, 10) : undefined;
  }
}
