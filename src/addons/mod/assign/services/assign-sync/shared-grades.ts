import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModAssignParticipant } from '../../types';
import { AddonModAssign } from '../assign';
import { type AddonModAssignOfflineGrade, readGradeRecord } from '../assign-offline';
import { ADDON_MOD_ASSIGN_GRADES_TABLE, type AddonModAssignGradeRecord } from '../database';

/**
 * What a whole group got becomes a grade of each member, together with what he got before or after it.
 *
 * @param rows Those that wait, oldest first.
 * @returns The rows of the members by their ids.
 */
export function shareGrades(
  rows: AddonModAssignGradeRecord[],
  students: AddonModAssignParticipant[],
): Map<number, AddonModAssignGradeRecord> {
  const grades = new Map<number, AddonModAssignGradeRecord>();
  for (const row of rows) {
    const id = Math.abs(row.userid);
    const first = row.applytoall ? students.find((student) => student.id === id) : undefined;
    for (const { id: userid } of first ? students.filter((one) => teamOf(one) === teamOf(first)) : [{ id }]) {
      const own = { userid, applytoall: first ? 0 : row.applytoall, addattempt: userid === id ? row.addattempt : 0 };
      grades.set(userid, joinGrades(grades.get(userid), { ...row, ...own }));
    }
  }
  return grades;
}

export const readWaitingGrades = async (assignId: number, siteId?: string): Promise<AddonModAssignGradeRecord[]> =>
  (await CoreSites.getSiteDb(siteId)).getRecords(ADDON_MOD_ASSIGN_GRADES_TABLE, { assignid: assignId }, 'timemodified');

/** The grade that waits for a user. It may have been given to his whole group. */
export async function getWaitingGrade(
  assignId: number,
  userId: number,
  siteId?: string,
): Promise<AddonModAssignOfflineGrade | undefined> {
  const rows = await readWaitingGrades(assignId, siteId);
  const own = rows.find(({ userid }) => userid === userId);
  const isForGroup = rows.some((row) => row !== own && row.applytoall);
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
  const students = isForGroup
    ? await CoreUtils.ignoreErrors(AddonModAssign.listParticipants(assignId, 0, options), [])
    : [];
  const grade = shareGrades(isForGroup ? rows : own ? [own] : [], students).get(userId);
  return grade && readGradeRecord({ ...grade, applytoall: own?.applytoall ?? 0 });
}

/** The group for which somebody submits; 0 for those who are in none or in several. */
const teamOf = ({ groupid, groups = [] }: AddonModAssignParticipant): number =>
  groupid ?? (groups.length === 1 ? groups[0].id : 0);

/** What a student has after two grades: the later one leaves what it doesn't hold. */
function joinGrades(first: AddonModAssignGradeRecord | undefined, last: AddonModAssignGradeRecord) {
  if (!first) return last;
  const [before, after] = [first, last].map(readGradeRecord);
  return {
    ...last,
    ...(last.grade === null && first.grade !== null && { grade: first.grade, timemodified: first.timemodified }),
    addattempt: first.addattempt || last.addattempt,
    outcomes: JSON.stringify({ ...before.outcomes, ...after.outcomes }),
    plugindata: JSON.stringify({ ...before.plugindata, ...after.plugindata }),
  };
}
