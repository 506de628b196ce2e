/*
 * Brings a submission to the site or keeps it on the device, then removes what it replaces. Work
 * that must wait, or finds no connection, is stored as a row at once; other work is sent through
 * the outbox, which is given such a row for the time of the request. A refusal by the site reaches
 * the caller, while other failures leave the work waiting. If a new submission is refused, an
 * earlier attempt may have arrived without its answer getting back, so the code looks for that one
 * and updates it where needed.
 */
import { beginSending, getSent, withSent } from '@/core/classes/arrived';
import { storeRows } from '@/core/classes/waiting-row';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { AddonModWorkshopAction as Action } from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import { storeWork } from '../../services/workshop/stored-answers';
import { describeWork, findHandedIn, isLatestOnSite } from '../../services/workshop-sync/arrived';
import type { AddonModWorkshopWork, AddonModWorkshopWorkshop } from '../../types';

interface Edit {
  workshop: AddonModWorkshopWorkshop;
  /** 0 for a new one. */
  submissionId: number;
  title: string;
  content: string;
  files: CoreFileEntry[];
  /**
   * True with an empty list still goes through the upload, whereas false sends no attachments id
   * at all.
   */
  takesFiles: boolean;
  /** Whether a sync has to send it, as the form has begun with filtered texts. */
  mustWait?: boolean;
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
  // A rejection ends the function here, so older changes on the device survive a failed save.
  // Otherwise the result decides what goes: 12 removes the stored new submission, the stored
  // change of 12 and the stored files. False with submissionId 12 removes only the stored new
  // submission. False with 0 removes nothing, as the row that waits is this very work.
  const savedId = await sendOrStore(edit);
  // the submission is saved, and older changes on the device must not be shown in its place
  await CoreUtils.allPromisesIgnoringErrors([
    savedId || submissionId ? AddonModWorkshopOffline.deleteSubmissionAction(id, Action.ADD, siteId) : undefined,
    ...(savedId
      ? [
          storeWork(id, savedId, edit, siteId),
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
    mustWait,
    siteId,
  } = edit;
  // Work that must wait is stored even with a connection.
  if (mustWait || !CoreNetwork.isOnline()) {
    await storeRows([await toRow(edit)]);
    return false;
  }
  try {
    // The row also records that this version is being sent. If the answer gets lost, a later save
    // can find the version through readStored and recognise it on the site.
    return await CoreOutbox.keepWhile(
      siteId,
      async () => [withSent(await toRow(edit), await beginSending(describeWork(edit), siteId))],
      (wait) => send(edit, wait),
    );
  } catch (error) {
    // the form still has the files, and nothing waits that needs their copies
    if (!(await AddonModWorkshopOffline.hasWorkshopOfflineData(id, siteId)))
      await CoreUtils.ignoreErrors(AddonModWorkshopHelper.deleteSubmissionStoredFiles(id, siteId));
    // Thrown on even if the clean-up failed, so that the caller hears of the first error.
    throw error;
  }
}

/** Also stores the files. */
async function toRow({ workshop: { id, course }, submissionId, title, content, files, siteId }: Edit) {
  // The files are stored before the row is built, as the row carries what that storing answers.
  return AddonModWorkshopOffline.toSubmissionRow({
    workshopId: id,
    courseId: course,
    action: submissionId ? Action.UPDATE : Action.ADD,
    submissionId,
    title,
    content,
    attachmentsId: await AddonModWorkshopHelper.storeSubmissionFiles(id, files, siteId),
    siteId,
  });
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
  try {
    // The reading is passed as a function, which leaves it to locateFiles whether the site is
    // asked for its files.
    const current = await AddonModWorkshopHelper.locateFiles(files, () => readFiles(edit));
    const attachmentsId = takesFiles
      ? await AddonModWorkshopHelper.uploadOrStoreSubmissionFiles(id, current, false, siteId)
      : undefined;
    return submissionId
      ? await AddonModWorkshop.updateSubmission(id, submissionId, course, title, content, attachmentsId, siteId)
      : await add(edit, attachmentsId);
  } catch (error) {
    // The site has answered and said no, so keeping the work for later would only repeat the
    // refusal. Other errors, including those that add passes on, may come from the connection.
    if (CoreUtils.isWebServiceError(error)) throw error;
    // Awaited before answering, because false promises that the work is on the device.
    await wait();
    return false;
  }
}

async function readFiles({ workshop, submissionId, siteId }: Edit): Promise<CoreFileEntry[] | undefined> {
  // The files have to be those on the site now, not those of a stored answer.
  const readingStrategy = CoreSitesReadingStrategy.ONLY_NETWORK;
  const options = { cmId: workshop.coursemodule, siteId, readingStrategy };
  return (await AddonModWorkshop.getSubmission(workshop.id, submissionId, options)).attachmentfiles;
}

async function add(edit: Edit, attachmentsId?: number): Promise<number | false> {
  const { workshop, title, content, siteId } = edit;
  try {
    return await AddonModWorkshop.addSubmission(workshop.id, workshop.course, title, content, attachmentsId, siteId);
  } catch (error) {
    // Not a refusal: send turns this into waiting.
    if (!CoreUtils.isWebServiceError(error)) throw error;
    const earlier = await readStored(workshop, siteId);
    // The current edit is looked for along with the earlier versions, as any of them may be the
    // one that arrived.
    const submission = await findHandedIn(workshop, [edit, ...earlier], siteId);
    // Nothing of the user's got there unnoticed, so the refusal is genuine and the user should see
    // it.
    if (!submission) throw error;
    // The site already has this version, and its id is all that the caller needs.
    if (isLatestOnSite(submission, edit, earlier)) return submission.id;
    // If "Mine" arrived without an answer and the user now saves "Newer", adding is refused,
    // "Mine" is found, and this changes it to "Newer".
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

/** What has waited on the device until now, with what that was when it was sent. */
async function readStored({ id }: AddonModWorkshopWorkshop, siteId: string): Promise<AddonModWorkshopWork[]> {
  // A failed reading counts as nothing stored, so that add can still go on to its own decision.
  const stored = await CoreUtils.ignoreErrors(AddonModWorkshopOffline.getSubmissionAction(id, Action.ADD, siteId));
  if (!stored) return [];
  const { attachmentsid } = stored;
  const files = attachmentsid
    ? await AddonModWorkshopHelper.getSubmissionFilesFromOfflineFilesObject(attachmentsid, id, siteId)
    : [];
  // The stored row comes first, followed by the versions recorded in it as sent. A row that was
  // never sent gives just itself.
  return [describeWork({ ...stored, files }), ...(getSent<AddonModWorkshopWork>(stored)?.versions ?? [])];
}
