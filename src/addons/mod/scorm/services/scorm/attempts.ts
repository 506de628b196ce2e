/*
 * Combines the items of a package with the user data of an attempt, and decides from settings and
 * state which attempt is played. Each item gets its visibility, prerequisites, status and exit
 * value, and an attempt is incomplete as long as a visible, launchable item is. The decision
 * itself is a plain function that makes no requests: callers pass in whether the attempt is
 * incomplete.
 */
import { inject, Injectable } from '@angular/core';
import { AddonModScormForceAttempt, AddonModScormMode } from '../../constants';
import type {
  AddonModScormAttemptAndMode,
  AddonModScormDataMap,
  AddonModScormRecord,
  AddonModScormScoRecord,
  AddonModScormScoState,
  AddonModScormUserDataOptions,
} from '../../types';
import { type AddonModScormTrackData, evalPrerequisites } from './prerequisites';
import { AddonModScormReads } from './reads';

/** Which attempt is played, how, and what has been done of it. */
@Injectable({ providedIn: 'root' })
export class AddonModScormAttempts {
  private readonly reads = inject(AddonModScormReads);

  /** The items of a package with what an attempt says of them. */
  async getScosWithData(
    scormId: number,
    attempt: number,
    options: AddonModScormUserDataOptions = {},
  ): Promise<AddonModScormScoState[]> {
    const scos = await this.reads.getScos(scormId, options);
    const data = await this.reads.getScormUserData(scormId, attempt, { ...options, scos });
    // An attempt may say nothing of an item, though the type of the index doesn't show it.
    const userDataOf = ({ id }: AddonModScormScoRecord): AddonModScormDataMap | undefined =>
      id in data ? data[id].userdata : undefined;
    // By identifier, since that is how prerequisites name other parts. It has to be complete
    // before the first item is described, as a prerequisite may point to a later one.
    const trackData: AddonModScormTrackData = new Map(
      scos.flatMap((sco) => {
        const userData = userDataOf(sco);
        return userData ? [[sco.identifier, userData] as const] : [];
      }),
    );
    return scos.map((sco) => ({ ...sco, ...describeState(userDataOf(sco), trackData) }));
  }

  /** Whether something of an attempt is left to do. */
  async isAttemptIncomplete(
    scormId: number,
    attempt: number,
    options?: AddonModScormUserDataOptions,
  ): Promise<boolean> {
    const scos = await this.getScosWithData(scormId, attempt, options);
    // An item without user data has no `isvisible` here, so it doesn't make the attempt
    // incomplete.
    return scos.some(({ isvisible, launch, status }) => isvisible && launch && isStatusIncomplete(status));
  }
}

function describeState(
  userData: AddonModScormDataMap | undefined,
  trackData: AddonModScormTrackData,
): Partial<AddonModScormScoState> {
  if (!userData) return {};
  const { isvisible, prerequisites, status, exitvar, score_raw: scoreraw } = userData;
  const exitName = String(exitvar ?? 'cmi.core.exit');
  // The site sends `'false'` as text, which would be truthy. Prerequisites that can't be parsed
  // throw, and the whole list fails with them.
  return {
    isvisible: isvisible === undefined || (!!isvisible && isvisible !== 'false'),
    prereq: prerequisites === undefined || evalPrerequisites(String(prerequisites), trackData),
    status: String(status || 'notattempted'),
    exitvar: exitName,
    exitvalue: userData[exitName],
    scoreraw,
  };
}

/**
 * `failed` is not in the list: such a part is finished, while one that was just browsed is not.
 */
export const isStatusIncomplete = (status?: string): boolean =>
  !status || ['notattempted', 'incomplete', 'browsed'].includes(status);

/**
 * Decides which attempt the player opens, and how.
 *
 * @param attempt The one that the user would go on with; 0 for none.
 * @param wantsNew Whether the user asks for a new one.
 */
export function determineAttemptAndMode(
  scorm: AddonModScormRecord,
  requestedMode: string,
  attempt: number,
  wantsNew = false,
  isIncomplete = false,
  canSaveTracks = true,
): AddonModScormAttemptAndMode {
  const { BROWSE, NORMAL, REVIEW } = AddonModScormMode;
  const forced = Number(scorm.forcenewattempt ?? 0);
  if (!canSaveTracks)
    return { mode: scorm.hidebrowse ? NORMAL : (requestedMode as AddonModScormMode), attempt, newAttempt: false };
  // A wish for a new attempt keeps the number: browsing attempt 2 anew gives 2 with `newAttempt`
  // set.
  if (requestedMode === BROWSE && !scorm.hidebrowse)
    return { mode: BROWSE, attempt: attempt || 1, newAttempt: !attempt || wantsNew };
  if (forced === AddonModScormForceAttempt.ALWAYS) return { mode: NORMAL, attempt: attempt + 1, newAttempt: true };

  // An incomplete attempt is gone on with, even if new ones are forced on completion.
  const newAttempt = !attempt || (!isIncomplete && (!!forced || wantsNew));
  if (newAttempt && (!scorm.maxattempt || attempt < scorm.maxattempt))
    return { mode: NORMAL, attempt: attempt + 1, newAttempt };
  // Also reached when a new attempt is due but the limit is used up; the number then stays and
  // `newAttempt` remains true.
  return { mode: isIncomplete ? NORMAL : REVIEW, attempt, newAttempt };
}
