/*
 * Sends the stored tracks of one attempt, with one request for each part, and marks the parts that
 * arrive. If all of them get through, the attempt is deleted from the device. If only some do, a
 * snapshot of what the site has now is stored before the error is passed on, so that the next sync
 * can recognise the attempt as its own.
 */
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreLogger } from '@/core/singletons/logger';
import type { AddonModScormTrack, AddonModScormUserDataMap } from '../../types';
import { AddonModScorm } from '../scorm';
import { AddonModScormOffline } from '../scorm-offline';

/** Sends an attempt part by part, and then forgets it. What was not sent stays for the next time. */
export async function syncAttempt(scormId: number, attempt: number, cmId: number, siteId: string): Promise<void> {
  const tracks = new Map<number, AddonModScormTrack[]>();
  for (const { scoid, element, value } of await AddonModScormOffline.getScormStoredData(
    scormId,
    attempt,
    true,
    false,
    siteId,
  )) {
    // Elements without a dot are not sent. A value of 0 is kept, as only null and undefined become
    // ''.
    if (element.includes('.')) tracks.set(scoid, [...(tracks.get(scoid) ?? []), { element, value: value ?? '' }]);
  }

  // Waits for every part even if one fails, so that the marks are set before the outcome is
  // judged.
  const results = await Promise.allSettled(
    [...tracks].map(async ([scoId, changes]) => {
      await AddonModScorm.saveTracksOnline(scormId, scoId, attempt, changes, siteId);
      // If the mark can't be stored, the part still counts as sent, because the site has it.
      await CoreUtils.ignoreErrors(AddonModScormOffline.markAsSynced(scormId, attempt, scoId, siteId));
    }),
  );
  const failure = results.find((result) => result.status === 'rejected');
  if (!failure) return CoreUtils.ignoreErrors(AddonModScormOffline.deleteAttempt(scormId, attempt, siteId));

  const isPartSent = results.some(({ status }) => status === 'fulfilled');
  const logger = CoreLogger.getInstance('AddonModScormSyncProvider');
  logger.error(
    `${isPartSent ? 'Some parts' : 'All'} of attempt ${attempt} of ${scormId} could not be sent`,
    failure.reason,
  );
  if (isPartSent) await saveSyncSnapshot(scormId, attempt, cmId, siteId);
  throw failure.reason;
}

/** Remembers what the site has of an attempt now, so that the rest can join it. */
async function saveSyncSnapshot(scormId: number, attempt: number, cmId: number, siteId: string): Promise<void> {
  const read = (readingStrategy?: CoreSitesReadingStrategy): Promise<AddonModScormUserDataMap> =>
    AddonModScorm.getScormUserData(scormId, attempt, { cmId, siteId, readingStrategy });
  const data = await read(CoreSitesReadingStrategy.ONLY_NETWORK).catch(async () => {
    // Without an answer from the site, the snapshot is put together from the stored data and the
    // tracks marked as synced. The copy keeps these additions out of the stored data.
    const known = CoreUtils.clone(await read().catch((): AddonModScormUserDataMap => ({})));
    for (const { scoid, element, value } of await AddonModScormOffline.getScormStoredData(
      scormId,
      attempt,
      false,
      true,
      siteId,
    )) {
      known[scoid] ??= { scoid, userdata: {}, defaultdata: {} };
      known[scoid].userdata[element] = String(value ?? ''); // the site sends all values as texts
    }
    return known;
  });
  await AddonModScormOffline.setAttemptSnapshot(scormId, attempt, data, siteId);
}
