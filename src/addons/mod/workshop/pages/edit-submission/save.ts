import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreUtils } from '@/core/services/utils';
import { AddonModWorkshopAction as Action } from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import type { AddonModWorkshopWorkshop } from '../../types';

interface Edit {
  workshop: AddonModWorkshopWorkshop;
  /** 0 for a new one. */
  submissionId: number;
  title: string;
  content: string;
  files: CoreFileEntry[];
  takesFiles: boolean;
  siteId: string;
}

/** Brings a submission to the site or, when it doesn't get there, to the device. Answers its id, or false when it waits on the device. */
export async function saveSubmission(edit: Edit): Promise<number | false> {
  const { workshop, submissionId, title, content, files, takesFiles, siteId } = edit, { id, course } = workshop;
  let attachmentsId: number | undefined;
  try {
    if (takesFiles) attachmentsId = await AddonModWorkshopHelper.uploadOrStoreSubmissionFiles(id, files, false, siteId);
  } catch (error) {
    if (CoreUtils.isWebServiceError(error)) throw error;
    await store(edit, await AddonModWorkshopHelper.uploadOrStoreSubmissionFiles(id, files, true, siteId));
    return false;
  }

  const allowOffline = !files.length, savedId = submissionId
    ? await AddonModWorkshop.updateSubmission(id, submissionId, course, title, content, attachmentsId, siteId, allowOffline)
    : await AddonModWorkshop.addSubmission(id, course, title, content, attachmentsId, siteId, allowOffline);
  if (savedId) {
    await CoreUtils.allPromisesIgnoringErrors([ // the site has it, and nothing older is to cover it
      AddonModWorkshopOffline.deleteSubmissionAction(id, Action.ADD, siteId),
      AddonModWorkshopOffline.deleteSubmissionAction(id, Action.UPDATE, siteId, savedId),
      AddonModWorkshopHelper.deleteSubmissionStoredFiles(id, siteId),
    ]);
  }
  return savedId;
}

async function store({ workshop, submissionId, title, content, siteId }: Edit, files: CoreFileUploaderStoreFilesResult): Promise<void> {
  const action = submissionId ? Action.UPDATE : Action.ADD;
  await AddonModWorkshopOffline.saveSubmission(workshop.id, workshop.course, title, content, files, submissionId, action, siteId);
}
