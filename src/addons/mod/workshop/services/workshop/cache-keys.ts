/*
 * Builds the keys under which answers of the site are stored. Reading and invalidating both take
 * them from here, since an answer is only found again under a key made of the same values. Apart
 * from the list of a course, they all begin with the prefix and the workshop id, so one call can
 * reach everything about a workshop.
 */
import { AddonModWorkshopAssessmentMode } from '../../constants';

const PREFIX = 'qzaModWorkshop:';

/**
 * The word before the number keeps course 5 apart from workshop 5, whose keys have the 5 right
 * after the prefix.
 */
export const getWorkshopDataCacheKey = (courseId: number): string => `${PREFIX}workshop:${courseId}`;
/** What the keys of everything below begin with. */
export const getWorkshopDataPrefixCacheKey = (workshopId: number): string => PREFIX + workshopId;

export const getWorkshopAccessInformationDataCacheKey = (workshopId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:access`;
export const getUserPlanDataCacheKey = (workshopId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:userplan`;
export const getSubmissionsDataCacheKey = (workshopId: number, userId = 0, groupId = 0): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:submissions:${userId}:${groupId}`;
export const getSubmissionDataCacheKey = (workshopId: number, submissionId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:submission:${submissionId}`;
export const getGradesDataCacheKey = (workshopId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:grades`;
/**
 * The page is not part of the key, so invalidating takes none either.
 */
export const getGradesReportDataCacheKey = (workshopId: number, groupId = 0): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:report:${groupId}`;
export const getSubmissionAssessmentsDataCacheKey = (workshopId: number, submissionId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:assessments:${submissionId}`;
export const getReviewerAssessmentsDataCacheKey = (workshopId: number, userId = 0): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:reviewerassessments:${userId}`;
export const getAssessmentDataCacheKey = (workshopId: number, assessmentId: number): string =>
  `${getWorkshopDataPrefixCacheKey(workshopId)}:assessment:${assessmentId}`;
/**
 * The default mode has to stay the same as in getAssessmentForm.
 */
export const getAssessmentFormDataCacheKey = (
  workshopId: number,
  assessmentId: number,
  mode: string = AddonModWorkshopAssessmentMode.ASSESSMENT,
): string => `${getWorkshopDataPrefixCacheKey(workshopId)}:assessmentsform:${assessmentId}:${mode}`;
