import { Injectable } from '@angular/core';
import { getSendingTime } from '@/core/classes/arrived';
import { toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { AddonPrivateFilesInfo } from '../types';
import { ADDON_PRIVATEFILES_UPLOADS_TABLE, type AddonPrivateFilesUpload } from './database';
import { AddonPrivateFiles } from './privatefiles';
import { getUploadFolder, hasArrived } from './uploads';

const NO_LIMIT = -1;

/** Brings files into the private files of the user. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesHelperProvider {
  /**
   * Lets the user choose a file, and stores it on the site.
   *
   * @param info What the user has stored so far, when that is known.
   */
  async uploadPrivateFile(info?: AddonPrivateFilesInfo): Promise<void> {
    // large files take a while, and the user may go to another account
    const siteId = CoreSites.getCurrentSiteId();
    const file = await CoreFileUploaderHelper.selectFile(
      getUploadLimit(info),
      false,
      Translate.instant('core.fileuploader.uploadafile'),
    );
    // the line may have gone while the user took a photo
    await CoreFileUploaderHelper.confirmUploadFile((await CoreFile.getFileObjectFromFileEntry(file)).size, false, true);
    if (await this.keepAndUpload(file, siteId))
      void CoreDomUtils.showToast('core.fileuploader.fileuploaded', true, undefined, 'core-toast-success');
    else void CoreDomUtils.showToast('core.datastoredoffline', true, ToastDuration.LONG);
  }

  /**
   * A photo may exist nowhere else, so it lies on the device until the site has it, whatever happens to the app or the
   * line. Answers false if it waits there.
   */
  private async keepAndUpload({ name, fullPath }: FileEntry, siteId: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const upload: AddonPrivateFilesUpload = { begun: Date.now(), name, since: await getSendingTime(siteId) };
    const folder = getUploadFolder(upload.begun, siteId);
    const file = await CoreFile.moveFile(fullPath, CorePath.concatenatePaths(folder, name));
    return CoreOutbox.keepWhile(
      siteId,
      () => Promise.resolve([toWaitingRow(site, ADDON_PRIVATEFILES_UPLOADS_TABLE, upload)]),
      async (wait) => {
        let isWaiting = false;
        try {
          if (await sendFile(file, upload.since, siteId)) return true;
          await wait();
          isWaiting = true;
          return false;
        } catch (error) {
          if (CoreUtils.isWebServiceError(error)) await keepRefused(name, error, folder, siteId);
          throw error;
        } finally {
          // while the outbox still knows the file, or it would stay there for good if the app ended now
          if (!isWaiting) await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
        }
      },
    );
  }
}

export const AddonPrivateFilesHelper = makeSingletonProxy(AddonPrivateFilesHelperProvider);

/** Answers whether the site has the file. Rejects when the site refuses it, or when the user cancels the upload. */
async function sendFile(file: FileEntry, since: number, siteId: string): Promise<boolean> {
  if (!CoreNetwork.isOnline()) return false;
  const draft = await CoreFileUploaderHelper.uploadGenericFile(file.toURL(), file.name, undefined, false, siteId).catch(
    (error: Error) => {
      // Without a line, the user can only give up trying again. What the site has refused is kept for him when it is sent
      // once more.
      if (!error.message) throw error;
    },
  );
  if (!draft) return false;
  const loading = await CoreDomUtils.showModalLoading('core.fileuploader.uploading', true);
  try {
    await AddonPrivateFiles.moveFromDraftToPrivate(draft.itemid, siteId);
    return true;
  } catch (error) {
    if (CoreUtils.isWebServiceError(error)) throw error;
    // it may have arrived though the site's answer was lost
    return await CoreUtils.ignoreErrors(hasArrived(file, since, siteId), false);
  } finally {
    await loading.dismiss();
  }
}

/** Keeps a file that the site has refused, as there may be no other copy. Adds to the error where the user finds it. */
async function keepRefused(name: string, error: unknown, folder: string, siteId: string): Promise<void> {
  const warning = `${CoreTextUtils.escapeHTML(name)}: ${CoreTextUtils.getErrorMessageFromError(error)}`;
  await CoreRefusedWork.keep(warning, [], siteId, [folder]);
  CoreTextUtils.addTextToError(error, `<br><br>${Translate.instant('core.refusedfileskept')}`);
}

/** How large the file may be, in bytes. The site refuses what the limit lets through. */
function getUploadLimit(info?: AddonPrivateFilesInfo): number {
  const { usermaxuploadfilesize, userquota } = CoreSites.getRequiredCurrentSite().getInfo() ?? {};
  const limit = usermaxuploadfilesize || NO_LIMIT;
  if (userquota === undefined) return limit;

  const left = userquota > 0 ? Math.max(userquota - (info?.filesizewithoutreferences ?? 0), 0) : NO_LIMIT;
  // a quota that is used up is told by the site itself
  return Math.min(limit, left) || limit;
}
