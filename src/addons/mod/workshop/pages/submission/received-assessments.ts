import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModWorkshopPhase } from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopSubmission,
  AddonModWorkshopWorkshop,
} from '../../types';

/**
 * What the user may see of what others say of a submission; nothing when only the page before knows.
 *
 * @param assessmentId The assessment that is being looked at.
 */
export async function readReceivedAssessments(
  workshop: AddonModWorkshopWorkshop,
  submission: AddonModWorkshopSubmission,
  access: AddonModWorkshopAccess,
  assessmentId?: number,
): Promise<AddonModWorkshopAssessment[] | undefined> {
  const isAuthor = submission.authorid === CoreSites.getCurrentSiteUserId();
  const options = { cmId: workshop.coursemodule };
  const isSelfAssessment = isAuthor && !!assessmentId && !access.canviewallassessments;
  if (isSelfAssessment) {
    return [
      AddonModWorkshopHelper.realGradeValue(
        workshop,
        await AddonModWorkshopHelper.findAssessment(workshop.id, assessmentId, options),
      ),
    ];
  }
  if (!access.canviewallassessments && !(isAuthor && workshop.phase === AddonModWorkshopPhase.PHASE_CLOSED))
    return undefined;

  const assessments = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submission.id, options);
  return assessments.map((assessment) => AddonModWorkshopHelper.realGradeValue(workshop, assessment));
}

/** What the user has to assess of a submission. After a reload there is no page before that could tell. */
export async function findAssessmentToDo(
  workshop: AddonModWorkshopWorkshop | undefined,
  submissionId: number,
  { assessingallowed }: AddonModWorkshopAccess,
): Promise<AddonModWorkshopAssessment | undefined> {
  if (!workshop || !assessingallowed) return undefined;
  const assessments = await CoreUtils.ignoreErrors(
    AddonModWorkshop.getReviewerAssessments(workshop.id, { cmId: workshop.coursemodule }),
    [],
  );
  return assessments.find(({ submissionid }) => submissionid === submissionId);
}
