import {
  CoreFileUploader,
  type CoreFileUploaderStoreFilesResult,
} from '@/core/features/fileuploader/services/fileuploader';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreTextUtils } from '@/core/services/text-utils';

/** Name of the stored answer that tells which files belong to it. */
export const ATTACHMENTS_OFFLINE = 'attachments_offline';

/** The list of attachments that the user works on while the question is shown. */
export const workingList = (
  question: CoreQuestionRecord,
  component: string,
  componentId: string | number,
): CoreFileEntry[] => CoreFileSession.getFiles(component, CoreQuestion.getQuestionComponentId(question, componentId));

export const parseStoredFiles = (json: unknown): CoreFileUploaderStoreFilesResult =>
  CoreTextUtils.parseJSON(String(json), { online: [], offline: 0 });

/** Keeps the files of the list on the device, and what they are in the answers. */
export async function storeAttachments(
  question: CoreQuestionRecord,
  answers: CoreQuestionAnswerMap,
  name: string,
  component: string,
  componentId: string | number,
  siteId?: string,
): Promise<void> {
  const folder = CoreQuestion.getQuestionFolder(
    question.type,
    component,
    CoreQuestion.getQuestionComponentId(question, componentId),
    siteId,
  );
  const stored = await CoreFileUploader.storeFilesToUpload(folder, workingList(question, component, componentId));
  answers[`${name}_offline`] = JSON.stringify(stored);
}

/** Brings the draft area of the answer up to date with a list of files. */
export async function sendAttachments(
  question: CoreQuestionRecord,
  draftId: number,
  files: CoreFileEntry[],
  siteId?: string,
): Promise<void> {
  const original = CoreQuestionHelper.getResponseFileAreaFiles(question, 'attachments');
  const removed = CoreFileUploader.getFilesToDelete(original, files);
  // where the site can't do that, the files stay with their names, and the answers can still be saved
  const canDelete = await CoreFileUploader.canDeleteDraftFiles(siteId);
  if (removed.length && canDelete) await CoreFileUploader.deleteDraftFiles(draftId, removed, siteId);
  await CoreFileUploader.uploadFiles(draftId, canDelete ? files : [...files, ...original], siteId);
}
