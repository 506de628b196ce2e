import { CoreSites } from '@/core/services/sites';
import { AddonModWorkshopPhase } from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import type { AddonModWorkshopAccess, AddonModWorkshopAssessment, AddonModWorkshopSubmission, AddonModWorkshopWorkshop } from '../../types';

/**
 * What the user may see of what others say of a submission; nothing when only the page before knows.
 *
 * @param assessmentId The assessment that is being looked at.
 */
export async function readReceivedAssessments(
  workshop: AddonModWorkshopWorkshop, submission: AddonModWorkshopSubmission, access: AddonModWorkshopAccess, assessmentId?: number,
): Promise<AddonModWorkshopAssessment[] | undefined> {
  const isAuthor = submission.authorid === CoreSites.getCurrentSiteUserId(), options = { cmId: workshop.coursemodule };
  const isSelfAssessment = isAuthor && !!assessmentId && !access.canviewallassessments;
  if (isSelfAssessment) {
    return [AddonModWorkshopHelper.realGradeValue(workshop, await AddonModWorkshopHelper.findAssessment(workshop.id, assessmentId, options))];
  }
  if (!access.canviewallassessments && !(isAuthor && workshop.phase === AddonModWorkshopPhase.PHASE_CLOSED)) return undefined;

  const assessments = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submission.id, options);
  return assessments.map((assessment) => AddonModWorkshopHelper.realGradeValue(workshop, assessment));
}
