import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModWorkshopAssessment, AddonModWorkshopWorkshop } from '../../types';

/** Makes a grade in per cent a text in points. A text is one already. */
export function realGradeValueHelper(value?: string | number | null, max = 0, decimals = 0): string | undefined {
  if (typeof value === 'string') return value;
  if (value === undefined || value === null) return undefined;
  return max === 0 ? '0' : CoreUtils.formatFloat(CoreTextUtils.roundToDecimals((max * value) / 100, decimals));
}

/** Does so for all grades of an assessment, and answers it. */
export function realGradeValue(
  { grade: max, gradinggrade: gradingMax, gradedecimals }: AddonModWorkshopWorkshop,
  assessment: AddonModWorkshopAssessment,
): AddonModWorkshopAssessment {
  assessment.grade = realGradeValueHelper(assessment.grade, max, gradedecimals);
  assessment.gradinggrade = realGradeValueHelper(assessment.gradinggrade, gradingMax, gradedecimals);
  assessment.gradinggradeover = realGradeValueHelper(assessment.gradinggradeover, gradingMax, gradedecimals);
  return assessment;
}

/** Whether there is a grade. 0 is one. */
export const showGrade = (grade?: string | number | null): boolean => grade !== undefined && grade !== null;
