import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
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
    const file = await CoreFileUploaderHelper.selectAndUploadFile(getUploadLimit(info));
    if (!file) throw new CoreError(Translate.instant('core.fileuploader.errorwhileuploading') as string);

    const loading = await CoreDomUtils.showModalLoading('core.fileuploader.uploading', true);
    try {
      await AddonPrivateFiles.moveFromDraftToPrivate(file.itemid);
      void CoreDomUtils.showToast('core.fileuploader.fileuploaded', true, undefined, 'core-toast-success');
    } finally {
      await loading.dismiss();
    }
  }
}

export const AddonPrivateFilesHelper = makeSingletonProxy(AddonPrivateFilesHelperProvider);

/** How large the file may be, in bytes. The site refuses what the limit lets through. */
function getUploadLimit(info?: AddonPrivateFilesInfo): number {
  const { usermaxuploadfilesize, userquota } = CoreSites.getRequiredCurrentSite().getInfo() ?? {};
  const limit = usermaxuploadfilesize || NO_LIMIT;
  if (userquota === undefined) return limit;

  const left = userquota > 0 ? Math.max(userquota - (info?.filesizewithoutreferences ?? 0), 0) : NO_LIMIT;
  return Math.min(limit, left);
}
