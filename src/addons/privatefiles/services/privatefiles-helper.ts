import { Injectable } from '@angular/core';
import { getSendingTime } from '@/core/classes/arrived';
import { toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { AddonPrivateFilesInfo } from '../types';
import { ADDON_PRIVATEFILES_UPLOADS_TABLE, type AddonPrivateFilesUpload } from './database';
import { AddonPrivateFiles } from './privatefiles';
import { getUploadFolder, hasNewFile } from './uploads';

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
    await CoreFileUploaderHelper.confirmUploadFile((await CoreFile.getFileObjectFromFileEntry(file)).size);
    await this.keepAndUpload(file, siteId);
    void CoreDomUtils.showToast('core.fileuploader.fileuploaded', true, undefined, 'core-toast-success');
  }

  /** A photo may exist nowhere else, so it lies on the device until the site has it, whatever happens to the app. */
  private async keepAndUpload({ name, fullPath }: FileEntry, siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const upload: AddonPrivateFilesUpload = { begun: Date.now(), name, since: await getSendingTime(siteId) };
    const folder = getUploadFolder(upload.begun, siteId);
    const file = await CoreFile.moveFile(fullPath, CorePath.concatenatePaths(folder, name));
    try {
      await CoreOutbox.keepWhile(
        siteId,
        () => Promise.resolve([toWaitingRow(site, ADDON_PRIVATEFILES_UPLOADS_TABLE, upload)]),
        () => sendFile(file, upload.since, siteId),
      );
    } finally {
      await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
    }
  }
}

export const AddonPrivateFilesHelper = makeSingletonProxy(AddonPrivateFilesHelperProvider);

async function sendFile(file: FileEntry, since: number, siteId: string): Promise<void> {
  const { itemid } = await CoreFileUploaderHelper.uploadGenericFile(file.toURL(), file.name, undefined, false, siteId);
  const loading = await CoreDomUtils.showModalLoading('core.fileuploader.uploading', true);
  try {
    await AddonPrivateFiles.moveFromDraftToPrivate(itemid, siteId);
  } catch (error) {
    // The file may have arrived though the site's answer was lost. With an error, the user would upload it again, and
    // have it twice.
    if (
      CoreUtils.isWebServiceError(error) ||
      !(await CoreUtils.ignoreErrors(hasNewFile(file.name, since, siteId), false))
    )
      throw error;
  } finally {
    await loading.dismiss();
  }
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
