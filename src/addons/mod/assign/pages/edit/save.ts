import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { noteSentWork } from '../../services/assign-sync/arrived';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../../types';

interface Edit {
  assign: AddonModAssignAssign;
  submission: AddonModAssignSubmission;
  inputData: AddonModAssignInputData;
  userId: number;
  /** Whether earlier work waits on the device. This edit is then stored with it. */
  hasOffline: boolean;
  siteId: string;
}

/**
 * Sends an edit to the site, or stores it on the device when the site can't be reached. Answers where the edit is now;
 * "nowhere" when there was nothing to save.
 */
export async function saveEdit({
  assign,
  submission,
  inputData,
  userId,
  hasOffline,
  siteId,
}: Edit): Promise<'site' | 'device' | 'nowhere'> {
  const prepare = (offline: boolean): Promise<AddonModAssignPluginData> =>
    AddonModAssignHelper.prepareSubmissionPluginData(assign, submission, inputData, offline, siteId);
  const isEmpty = (data: AddonModAssignPluginData): boolean => !Object.keys(data).length;
  const allowsDrafts = !!assign.submissiondrafts;
  let isUnanswered = false;

  if (!hasOffline && CoreNetwork.isOnline()) {
    try {
      const pluginData = await prepare(false);
      if (isEmpty(pluginData)) return 'nowhere';
      await AddonModAssign.saveSubmission(
        assign.id,
        assign.course,
        pluginData,
        false,
        submission.timemodified,
        allowsDrafts,
        userId,
        siteId,
      );
      return 'site';
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      isUnanswered = true;
    }
  }

  // The data are prepared once more, as those for the site name uploaded files, which are not on the device.
  const pluginData = await prepare(true);
  if (isEmpty(pluginData)) return 'nowhere';
  await AddonModAssignOffline.saveSubmission(
    assign.id,
    assign.course,
    pluginData,
    submission.timemodified,
    !allowsDrafts,
    userId,
    siteId,
  );
  if (isUnanswered)
    await noteSentWork(
      assign,
      submission,
      await AddonModAssignOffline.getSubmission(assign.id, userId, siteId),
      siteId,
    );
  return 'device';
}
