import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleGradeInfo } from '@/core/features/course/types';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesFormattedItem } from '@/core/features/grades/types';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModAssignAssign } from '../../types';
import { hidesNames } from './states';

/** How an assignment is graded, and what the gradebook holds for a user. */
export interface AddonModAssignGradebook {
  /** Absent when the user may not grade, or the assignment has no grade. */
  info?: CoreCourseModuleGradeInfo;
  items: CoreGradesFormattedItem[];
}

/** @param isFresh Whether to ask the site even if there is a stored answer. */
export async function readGradebook(
  assign: AddonModAssignAssign,
  userId: number,
  isFresh = false,
  siteId?: string,
): Promise<AddonModAssignGradebook> {
  const info = await CoreCourse.getModuleBasicGradeInfo(assign.cmid, siteId);
  if (!info) return { items: [] };

  // While names are hidden, people have other ids, which the gradebook doesn't know.
  const items = CoreGradesHelper.getGradeModuleItems(assign.course, assign.cmid, userId, undefined, siteId, isFresh);
  return { info, items: await (hidesNames(assign) ? CoreUtils.ignoreErrors(items, []) : items) };
}
