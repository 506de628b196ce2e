import { askSite, getSent } from '@/core/classes/arrived';
import type { CoreXAPIStatementsDBRecord } from '@/core/features/xapi/services/database';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModH5PActivity } from '../services/h5pactivity';
import type { AddonModH5PActivityAttempt } from '../types';

interface Statement {
  object?: { id?: string };
  result?: { score?: { raw?: number; max?: number }; duration?: string };
}

/**
 * Ids of the results that the site has as attempts, though nobody has heard of it: sent again, each would be another
 * attempt.
 */
export async function findArrivedResults(
  activityId: number,
  rows: CoreXAPIStatementsDBRecord[],
  siteId: string,
): Promise<number[]> {
  // only those that were sent without an answer: people who practise get equal results again and again
  const sentRows = rows.filter(getSent);
  // older sites can't list attempts
  if (!sentRows.length || !(await CoreSites.getSite(siteId)).wsAvailable('mod_h5pactivity_get_attempts')) return [];
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const attempts = await askSite(async () => (await AddonModH5PActivity.getUserAttempts(activityId, options)).attempts);
  return sentRows.flatMap((row) => {
    const { id, statements } = row;
    const since = (getSent(row)?.since ?? Infinity) * 1000;
    const index = attempts.findIndex((attempt) => attempt.timecreated >= since && isSame(attempt, statements));
    if (index < 0) return [];
    // each attempt stands for one result, as the user may have got the same marks twice
    attempts.splice(index, 1);
    return [id];
  });
}

/**
 * Whether an attempt on the site is a stored result. Attempts with the same marks only differ in the time that they
 * took, which some contents don't tell.
 */
function isSame({ rawscore, maxscore, duration = 0 }: AddonModH5PActivityAttempt, json: string): boolean {
  const whole = CoreTextUtils.parseJSON<Statement[]>(json, []).find(
    ({ object }) => !object?.id?.includes('subContentId='),
  );
  const { score, duration: time = '' } = whole?.result ?? {};
  const seconds = Number(/^PT([\d.]+)S$/.exec(time)?.[1] ?? 0);
  return rawscore === score?.raw && maxscore === score.max && Math.abs(duration - seconds) <= 1;
}
