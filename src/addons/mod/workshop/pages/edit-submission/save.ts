import { getSendingTime, getSent, withSent } from '@/core/classes/arrived';
import { storeRows } from '@/core/classes/waiting-row';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { AddonModWorkshopAction as Action } from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import { describeWork, findHandedIn, isLatestOnSite } from '../../services/workshop-sync/arrived';
import type { AddonModWorkshopSubmission, AddonModWorkshopWork, AddonModWorkshopWorkshop } from '../../types';

interface Edit {
  workshop: AddonModWorkshopWorkshop;
  /** 0 for a new one. */
  submissionId: number;
  title: string;
  content: string;
  files: CoreFileEntry[];
  takesFiles: boolean;
  /**
   * What was handed in from this form without an answer. The site may have it when the user tries again, perhaps with a
   * changed text.
   */
  sent: AddonModWorkshopWork[];
  siteId: string;
}

/**
 * Brings a submission to the site or, when it doesn't get there, to the device. Answers its id, or false when it waits
 * on the device.
 */
export async function saveSubmission(edit: Edit): Promise<number | false> {
  const {
    workshop: { id },
    submissionId,
    siteId,
  } = edit;
  const savedId = await sendOrStore(edit);
  // the submission is saved, and older changes on the device must not be shown in its place
  await CoreUtils.allPromisesIgnoringErrors([
    savedId || submissionId ? AddonModWorkshopOffline.deleteSubmissionAction(id, Action.ADD, siteId) : undefined,
    ...(savedId
      ? [
          AddonModWorkshopOffline.deleteSubmissionAction(id, Action.UPDATE, siteId, savedId),
          AddonModWorkshopHelper.deleteSubmissionStoredFiles(id, siteId),
        ]
      : []),
  ]);
  return savedId;
}

async function sendOrStore(edit: Edit): Promise<number | false> {
  const {
    workshop: { id },
    siteId,
  } = edit;
  if (!CoreNetwork.isOnline()) {
    await storeRows([await toRow(edit, edit.sent)]);
    return false;
  }
  const versions = [...edit.sent, describeWork(edit)];
  try {
    return await CoreOutbox.keepWhile(
      siteId,
      async () => [await toRow(edit, versions)],
      (wait) => send(edit, wait),
    );
  } catch (error) {
    // the form still has the files, and nothing waits that needs their copies
    if (!(await AddonModWorkshopOffline.hasWorkshopOfflineData(id, siteId)))
      await CoreUtils.ignoreErrors(AddonModWorkshopHelper.deleteSubmissionStoredFiles(id, siteId));
    throw error;
  }
}

/**
 * Also stores the files.
 *
 * @param versions Those that the site may have.
 */
async function toRow(
  { workshop: { id, course }, submissionId, title, content, files, siteId }: Edit,
  versions: AddonModWorkshopWork[],
) {
  const row = await AddonModWorkshopOffline.toSubmissionRow({
    workshopId: id,
    courseId: course,
    action: submissionId ? Action.UPDATE : Action.ADD,
    submissionId,
    title,
    content,
    attachmentsId: await AddonModWorkshopHelper.storeSubmissionFiles(id, files, siteId),
    siteId,
  });
  if (submissionId || !versions.length) return row;
  return withSent(row, { since: await getSendingTime(siteId), versions });
}

async function send(edit: Edit, wait: () => Promise<void>): Promise<number | false> {
  const {
    workshop: { id, course },
    submissionId,
    title,
    content,
    files,
    takesFiles,
    siteId,
  } = edit;
  let hasUploaded = false;
  try {
    const attachmentsId = takesFiles
      ? await AddonModWorkshopHelper.uploadOrStoreSubmissionFiles(id, files, false, siteId)
      : undefined;
    hasUploaded = files.length > 0;
    return submissionId
      ? await AddonModWorkshop.updateSubmission(id, submissionId, course, title, content, attachmentsId, siteId)
      : await add(edit, attachmentsId);
  } catch (error) {
    // work whose files have arrived stays in the form, from where they need not be sent again
    if (hasUploaded || CoreUtils.isWebServiceError(error)) throw error;
    await wait();
    return false;
  }
}

async function add(
  { workshop, title, content, files, sent, siteId }: Edit,
  attachmentsId?: number,
): Promise<number | false> {
  const work = describeWork({ title, content, files });
  try {
    return await AddonModWorkshop.addSubmission(workshop.id, workshop.course, title, content, attachmentsId, siteId);
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) {
      sent.push(work);
      throw error;
    }
    const submission =
      (await findHandedIn(workshop, [work, ...sent], siteId)) ?? (await findStoredOnSite(workshop, siteId));
    if (!submission) throw error;
    if (isLatestOnSite(submission, work, sent)) return submission.id;
    return AddonModWorkshop.updateSubmission(
      workshop.id,
      submission.id,
      workshop.course,
      title,
      content,
      attachmentsId,
      siteId,
    );
  }
}

/** The submission on the site, if it is what has waited on the device until now, or what that was when it was sent. */
async function findStoredOnSite(
  workshop: AddonModWorkshopWorkshop,
  siteId: string,
): Promise<AddonModWorkshopSubmission | undefined> {
  const stored = await CoreUtils.ignoreErrors(
    AddonModWorkshopOffline.getSubmissionAction(workshop.id, Action.ADD, siteId),
  );
  if (!stored) return undefined;
  const { attachmentsid } = stored;
  const files = attachmentsid
    ? await AddonModWorkshopHelper.getSubmissionFilesFromOfflineFilesObject(attachmentsid, workshop.id, siteId)
    : [];
  return findHandedIn(
    workshop,
    [{ ...stored, files }, ...(getSent<AddonModWorkshopWork>(stored)?.versions ?? [])],
    siteId,
  );
}
