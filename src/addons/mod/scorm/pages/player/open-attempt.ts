import { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModScormMode } from '../../constants';
import { AddonModScorm } from '../../services/scorm';
import { AddonModScormHelper } from '../../services/scorm-helper';
import type { AddonModScormAttemptCount, AddonModScormRecord } from '../../types';

interface AttemptRequest {
  mode: string;
  /** Whether the user asks for a new attempt. */
  wantsNew: boolean;
  canSaveTracks: boolean;
  cmId: number;
  siteId: string;
  /** Whether the player is still there: nobody should begin an attempt by leaving. */
  isOpen(): boolean;
}

export interface AddonModScormOpenAttempt {
  attempt: number;
  mode: AddonModScormMode;
  /** Whether it goes on on the device. */
  offline: boolean;
  /** Whether it has just begun. */
  isNew: boolean;
  /** Its number, when a later one exists. */
  attemptToContinue?: number;
}

/** Decides which attempt is played, and how. One that does not exist yet is begun. */
export async function openAttempt(
  scorm: AddonModScormRecord,
  attempts: AddonModScormAttemptCount,
  request: AttemptRequest,
): Promise<AddonModScormOpenAttempt> {
  const { cmId, siteId } = request;
  const { num, offline } = await AddonModScormHelper.determineAttemptToContinue(scorm, attempts, siteId);
  const isIncomplete = num > 0 && (await AddonModScorm.isAttemptIncomplete(scorm.id, num, { offline, cmId, siteId }));
  const { mode, attempt } = AddonModScorm.determineAttemptAndMode(
    scorm,
    request.mode,
    num,
    request.wantsNew,
    isIncomplete,
    request.canSaveTracks,
  );
  if (attempt <= num || !request.isOpen()) {
    return {
      attempt: num,
      mode,
      offline,
      isNew: false,
      attemptToContinue: num === attempts.lastAttempt.num ? undefined : num,
    };
  }
  return { ...(await beginAttempt(scorm, attempt, offline, attempts, request)), mode, isNew: true };
}

async function beginAttempt(
  scorm: AddonModScormRecord,
  attempt: number,
  isOffline: boolean,
  { online, offline, lastAttempt }: AddonModScormAttemptCount,
  { cmId, siteId }: AttemptRequest,
): Promise<{ attempt: number; offline: boolean }> {
  // the device has an attempt with this number, so a new one can't begin on the site before that is sent
  const isTaken = offline.includes(attempt);
  if (!isOffline && !isTaken) {
    try {
      await AddonModScorm.getScormUserData(scorm.id, attempt, {
        cmId,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      });
      return { attempt, offline: false };
    } catch {
      // if the site can't be reached, the attempt begins on the device
    }
  }
  const number = isTaken ? lastAttempt.num + 1 : attempt;
  await AddonModScormHelper.createOfflineAttempt(scorm, number, online.length, siteId);
  return { attempt: number, offline: true };
}
