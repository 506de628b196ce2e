import { Injectable } from '@angular/core';
import { getSendingTime } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { AddonPrivateFilesInfo } from '../types';
import { AddonPrivateFiles } from './privatefiles';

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
    const since = await getSendingTime(siteId);
    const file = await CoreFileUploaderHelper.selectAndUploadFile(getUploadLimit(info));
    if (!file) throw new CoreError(Translate.instant('core.fileuploader.errorwhileuploading'));

    const loading = await CoreDomUtils.showModalLoading('core.fileuploader.uploading', true);
    try {
      try {
        await AddonPrivateFiles.moveFromDraftToPrivate(file.itemid, siteId);
      } catch (error) {
        // The file may have arrived though the site's answer was lost. With an error, the user would upload it again,
        // and have it twice.
        if (
          CoreUtils.isWebServiceError(error) ||
          !(await CoreUtils.ignoreErrors(hasNewFile(file.filename, since, siteId), false))
        )
          throw error;
      }
      void CoreDomUtils.showToast('core.fileuploader.fileuploaded', true, undefined, 'core-toast-success');
    } finally {
      await loading.dismiss();
    }
  }
}

export const AddonPrivateFilesHelper = makeSingletonProxy(AddonPrivateFilesHelperProvider);

/** Whether a private file has come since a time, in seconds: the answer may be lost, but not the file. */
async function hasNewFile(name: string, since: number, siteId: string): Promise<boolean> {
  const instanceid = (await CoreSites.getSite(siteId)).getUserId();
  await AddonPrivateFiles.invalidateDirectory('my', undefined, siteId);
  const files = await AddonPrivateFiles.getFiles(
    { ...AddonPrivateFiles.getPrivateFilesRootParams(), instanceid },
    siteId,
  );
  return files.some(({ filename, timemodified = 0 }) => filename === name && timemodified >= since);
}

/** How large the file may be, in bytes. The site refuses what the limit lets through. */
function getUploadLimit(info?: AddonPrivateFilesInfo): number {
  const { usermaxuploadfilesize, userquota } = CoreSites.getRequiredCurrentSite().getInfo() ?? {};
  const limit = usermaxuploadfilesize || NO_LIMIT;
  if (userquota === undefined) return limit;

  const left = userquota > 0 ? Math.max(userquota - (info?.filesizewithoutreferences ?? 0), 0) : NO_LIMIT;
  return Math.min(limit, left);
}
