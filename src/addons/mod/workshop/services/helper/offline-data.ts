import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModWorkshopAction as Action } from '../../constants';
import type { AddonModWorkshopSubmissionData } from '../../types';
import type { AddonModWorkshopOfflineSubmission } from '../workshop-offline';
import { getSubmissionFilesFromOfflineFilesObject } from './files';

const emptySubmission = (): AddonModWorkshopSubmissionData => ({
  id: 0,
  workshopid: 0,
  title: '',
  content: '',
  timemodified: 0,
  timecreated: 0,
  example: false,
  authorid: 0,
  contenttrust: 0,
  attachment: 0,
  published: false,
  late: 0,
});

/** The actions that are about a submission. The user's own may also have been handed in on the device. */
export function getActionsOn(
  submissionId: number,
  actions: AddonModWorkshopOfflineSubmission[],
  isOwn = false,
): AddonModWorkshopOfflineSubmission[] {
  return actions.filter(({ submissionid }) => (submissionid ? submissionid === submissionId : isOwn));
}

/**
 * Shows a submission as it will be once what waits on the device has been sent. The record is changed itself. Without
 * one, and with a submission that waits, there is a new one.
 *
 * @param actions Those that are about this submission.
 */
export async function applyOfflineData(
  submission: AddonModWorkshopSubmissionData,
  actions: AddonModWorkshopOfflineSubmission[],
): Promise<AddonModWorkshopSubmissionData>;
export async function applyOfflineData(
  submission: AddonModWorkshopSubmissionData | undefined,
  actions: AddonModWorkshopOfflineSubmission[],
): Promise<AddonModWorkshopSubmissionData | undefined>;
export async function applyOfflineData(
  submission: AddonModWorkshopSubmissionData | undefined,
  actions: AddonModWorkshopOfflineSubmission[],
): Promise<AddonModWorkshopSubmissionData | undefined> {
  if (!actions.length) return submission;

  const result = submission ?? emptySubmission();
  let files: CoreFileEntry[] = [];
  for (const { action, title, content, courseid, attachmentsid, workshopid } of actions) {
    if (action === Action.DELETE) {
      result.deleted = true;
      continue;
    }
    Object.assign(result, {
      title: CoreTextUtils.escapeHTML(title), // sites send titles as HTML
      content: CoreTextUtils.replacePluginfileUrls(content, result.contentfiles),
      courseid,
      offline: true,
    });
    files = attachmentsid ? await getSubmissionFilesFromOfflineFilesObject(attachmentsid, workshopid) : [];
  }
  result.attachmentfiles = files;
  return result;
}
