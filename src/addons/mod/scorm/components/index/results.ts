import type { AddonModScormAttemptCount, AddonModScormAttemptGrade, AddonModScormRecord } from '../../types';
import { AddonModScorm } from '../../services/scorm';

/** The grade of an attempt, ready to be shown. */
export type AddonModScormGradedAttempt = AddonModScormAttemptGrade & { gradeFormatted: string };

export interface AddonModScormResults {
  onlineAttempts: AddonModScormGradedAttempt[];
  offlineAttempts: AddonModScormGradedAttempt[];
  /** What the site makes of its attempts; -1 when that is nothing. */
  grade: number;
  gradeFormatted: string;
}

/** Reads the grades of all attempts. Those that go on on the device don't count for the site. */
export async function getResults(
  scorm: AddonModScormRecord,
  { online, offline }: AddonModScormAttemptCount,
): Promise<AddonModScormResults> {
  const read = (attempts: number[], isOffline: boolean): Promise<AddonModScormGradedAttempt[]> =>
    Promise.all(
      [...attempts]
        .sort((a, b) => a - b)
        .map(async (attempt) => {
          const grade = await AddonModScorm.getAttemptGrade(scorm, attempt, isOffline);
          return { ...grade, gradeFormatted: AddonModScorm.formatGrade(scorm, grade.score) };
        }),
    );
  const [onlineAttempts, offlineAttempts] = await Promise.all([
    read(
      online.filter((attempt) => !offline.includes(attempt)),
      false,
    ),
    read(offline, true),
  ]);
  const grade = AddonModScorm.calculateScormGrade(
    scorm,
    Object.fromEntries(onlineAttempts.map((attempt) => [attempt.num, attempt])),
  );
  return { onlineAttempts, offlineAttempts, grade, gradeFormatted: AddonModScorm.formatGrade(scorm, grade) };
}
