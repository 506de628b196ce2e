import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModAssignOfflineGrade } from '../assign-offline';
import type { AddonModAssignGradebook } from '../assign/gradebook';

/** The value of an option of a scale, whose options are separated by commas; 0 when the scale has no such option. */
export function getSelectedScaleId(scale: string, option: string): number {
  return option ? scale.split(',').findIndex((label) => label.trim() === option) + 1 : 0;
}

/** Answers a copy of an offline grade, in which values that are newer in the gradebook have replaced the older ones. */
export function takeNewerGrades(
  { items, info }: AddonModAssignGradebook,
  offline: AddonModAssignOfflineGrade,
): { grade: number | null; outcomes: Record<number, number> } {
  let { grade } = offline;
  const outcomes = { ...offline.outcomes };
  for (const item of items.filter((one) => Number(one['gradedategraded'] ?? 0) >= offline.timemodified)) {
    const text = CoreTextUtils.cleanTags(item.gradeformatted).trim();
    if (item.outcomeid) {
      const scale = info?.outcomes?.find(({ id }) => String(id) === String(item.outcomeid))?.scale;
      if (scale) outcomes[Number(item['itemnumber'])] = getSelectedScaleId(scale, text);
    } else if (grade !== null && !item.scaleid) {
      const newer = info?.scale ? getSelectedScaleId(info.scale, text) : CoreUtils.unformatFloat(text, true);
      // the gradebook writes "-" for no grade
      if (typeof newer === 'number' && (newer || !info?.scale)) grade = newer;
    }
  }
  return { grade, outcomes };
}
