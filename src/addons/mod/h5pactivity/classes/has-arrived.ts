import { askSite, getSent } from '@/core/classes/arrived';
import type { CoreXAPIStatementsDBRecord } from '@/core/features/xapi/services/database';
import type { CoreXAPISent } from '@/core/features/xapi/services/offline';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModH5PActivity } from '../services/h5pactivity';
import type { AddonModH5PActivityAttempt } from '../types';

interface Statement {
  object?: { id?: string };
  result?: { score?: { raw?: number; max?: number }; duration?: string };
}

export interface ArrivedResults {
  /** Ids of the results that the site has as attempts, though nobody has heard of it. */
  ids: number[];
  /** Number of the user's last attempt there. */
  lastAttempt: number;
}

/** Looks for results that were sent without an answer: sent again, each would be another attempt. */
export async function findArrivedResults(
  activityId: number,
  rows: CoreXAPIStatementsDBRecord[],
  siteId: string,
): Promise<ArrivedResults> {
  // older sites can't list attempts
  if (!rows.length || !(await CoreSites.getSite(siteId)).wsAvailable('mod_h5pactivity_get_attempts'))
    return { ids: [], lastAttempt: 0 };
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const attempts = await askSite(async () => (await AddonModH5PActivity.getUserAttempts(activityId, options)).attempts);
  const lastAttempt = Math.max(0, ...attempts.map(({ attempt }) => attempt));
  const ids = rows.flatMap((row) => {
    // people who practise get equal results again and again, so only what has come since it was sent can be it
    const { since, versions, confirmed = [] }: CoreXAPISent = getSent(row) ?? { since: Infinity, versions: [] };
    const possible = [...attempts];
    for (const other of confirmed) {
      const index = possible.findLastIndex((attempt) => isSame(attempt, other));
      if (index >= 0) possible.splice(index, 1);
    }
    const arrived = possible.find(
      (attempt) =>
        attempt.timecreated >= since * 1000 && attempt.attempt > (versions[0] ?? 0) && isSame(attempt, row.statements),
    );
    if (!arrived) return [];
    // each attempt stands for one result, as the user may have got the same marks twice
    attempts.splice(attempts.indexOf(arrived), 1);
    return [row.id];
  });
  return { ids, lastAttempt };
}

/**
 * Whether an attempt on the site is a stored result. Attempts with the same marks only differ in the time that they
 * took, which some contents don't tell.
 */
function isSame({ rawscore, maxscore, duration = 0 }: AddonModH5PActivityAttempt, json: string): boolean {
  const { score, duration: time = '' } = findWhole(json)?.result ?? {};
  const seconds = Number(/^PT([\d.]+)S$/.exec(time)?.[1] ?? 0);
  return rawscore === score?.raw && maxscore === score.max && Math.abs(duration - seconds) <= 1;
}

/** The result of the whole content, of which the site makes an attempt. */
export const findWhole = (json: string): Statement | undefined =>
  CoreTextUtils.parseJSON<Statement[]>(json, []).find(({ object }) => !object?.id?.includes('subContentId='));
