import { beginSending, withSent } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows } from '@/core/classes/waiting-row';
import { CoreNetwork } from '@/core/services/network';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import {
  AddonModAssignOffline,
  type AddonModAssignOfflineSubmission,
  readSubmissionRecord,
} from '../../services/assign-offline';
import { getSavedWork } from '../../services/assign-sync/arrived';
import { AddonModAssignSubmissionDelegate } from '../../services/submission-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../../types';

interface Edit {
  assign: AddonModAssignAssign;
  /** With which the form has begun. */
  submission: AddonModAssignSubmission;
  /** What the site had when the user decided to replace it, if he knows of something newer. */
  seen?: AddonModAssignSubmission;
  inputData: AddonModAssignInputData;
  userId: number;
  /** Whether the edit is stored on the device without trying to send it, for example as earlier work waits there. */
  mustWait: boolean;
  siteId: string;
}

/**
 * Sends an edit to the site, or stores it on the device when the site can't be reached. Answers where the edit is now;
 * "nowhere" when there was nothing to save.
 */
export async function saveEdit({
  assign,
  submission,
  seen = submission,
  inputData,
  userId,
  mustWait,
  siteId,
}: Edit): Promise<'site' | 'device' | 'nowhere'> {
  const prepare = (offline: boolean): Promise<AddonModAssignPluginData> =>
    AddonModAssignHelper.prepareSubmissionPluginData(assign, submission, inputData, offline, siteId);
  const isEmpty = (data: AddonModAssignPluginData): boolean => !Object.keys(data).length;
  const allowsDrafts = !!assign.submissiondrafts;

  let stored: AddonModAssignOfflineSubmission | undefined, making: Promise<unknown> | undefined;

  /** @param isSent Whether the site may get the edit without the app hearing of it. */
  const makeRows = async (isSent: boolean): Promise<CoreWaitingRow[]> => {
    // The data are prepared once more, as those for the site name uploaded files, which are not on the device.
    const pluginData = await prepare(true);
    if (isEmpty(pluginData)) return [];
    const row = await AddonModAssignOffline.toSubmissionRow(
      assign.id,
      assign.course,
      pluginData,
      seen.timemodified,
      !allowsDrafts,
      userId,
      siteId,
    );
    stored = readSubmissionRecord(row.record);
    // this goes on with what waits, and not with what the site has by now
    if (stored.onlinetimemodified !== seen.timemodified) return [row];
    // the site may have that which the edit replaces, and this one once it is sent
    const known = await beginSending(seen.plugins ?? [], siteId);
    if (isSent) known.versions.push((await getSavedWork(assign, submission, stored, siteId)).plugins);
    return [withSent(row, known)];
  };
  if (mustWait || !CoreNetwork.isOnline()) {
    await storeRows(await makeRows(false));
    return stored ? 'device' : 'nowhere';
  }

  const send = async (wait: () => Promise<void>): Promise<'site' | 'device' | 'nowhere'> => {
    try {
      const pluginData = await prepare(false);
      if (isEmpty(pluginData)) return 'nowhere';
      await CoreUtils.ignoreErrors(making); // if the device can't keep the edit, it is sent all the same
      const saved = stored && (await getSavedWork(assign, submission, stored, siteId));
      await AddonModAssign.saveSubmissionOnline(assign.id, pluginData, siteId, saved);
      return 'site';
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      await wait();
      return stored ? 'device' : 'nowhere';
    }
  };
  /** Deletes the copies of the files, as nothing waits that needs them. */
  const deleteCopies = (): Promise<void> =>
    CoreUtils.allPromisesIgnoringErrors(
      (submission.plugins ?? []).map(
        (plugin) =>
          stored &&
          AddonModAssignSubmissionDelegate.deletePluginOfflineData(assign, submission, plugin, stored, siteId),
      ),
    );
  try {
    const place = await CoreOutbox.keepWhile(siteId, () => (making = makeRows(true)), send);
    if (place !== 'device') await deleteCopies();
    return place;
  } catch (error) {
    await deleteCopies();
    throw error;
  }
}
