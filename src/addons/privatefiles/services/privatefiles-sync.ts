import { Injectable } from '@angular/core';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFile, isNotFound } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { PRIVATE_FILES_COMPONENT } from '../constants';
import type { AddonPrivateFilesSyncResult } from '../types';
import { ADDON_PRIVATEFILES_UPLOADS_TABLE as UPLOADS, type AddonPrivateFilesUpload } from './database';
import { AddonPrivateFiles } from './privatefiles';
import { getUploadFolder, hasArrived } from './uploads';

/** All uploads of an account are sent as one. */
const SYNC_ID = 'uploads';

/** Uploads private files once more if the line was lost, or the app has ended, before the site had them. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesSyncProvider extends CoreSyncBaseProvider<AddonPrivateFilesSyncResult> {
  protected override componentTranslatableString = 'addon.privatefiles.privatefiles';

  constructor() {
    super('AddonPrivateFilesSync');
  }

  async syncAllUploads(siteId?: string): Promise<void> {
    await this.syncOnSites('private files', (id) => this.syncUploads(id), siteId);
  }

  /** Answers whether the site has new files. What it has refused is told the next time that the user looks there. */
  async syncUploads(siteId: string): Promise<boolean> {
    const { updated, warnings } = await this.startSync(SYNC_ID, siteId, () => this.performSync(siteId));
    await this.keepSyncWarnings(SYNC_ID, warnings, siteId);
    return updated;
  }

  async showWarnings(siteId: string): Promise<void> {
    await this.showSyncWarnings(SYNC_ID, siteId);
  }

  private async performSync(siteId: string): Promise<AddonPrivateFilesSyncResult> {
    const result: AddonPrivateFilesSyncResult = { updated: false, warnings: [] };
    const uploads = await (await CoreSites.getSiteDb(siteId)).getRecords<AddonPrivateFilesUpload>(UPLOADS);
    await this.waitForChanges(
      SYNC_ID,
      result,
      uploads.map(async ({ begun, name }) => {
        const folder = getUploadFolder(begun, siteId);
        const change = { siteId, table: UPLOADS, key: { begun }, getFolders: () => Promise.resolve([folder]) };
        if (await this.sendStoredChange<AddonPrivateFilesUpload>(result, name, change, (row) => upload(row, siteId)))
          await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
      }),
      siteId,
    );
    if (result.updated) {
      await AddonPrivateFiles.invalidateDirectory('my', undefined, siteId);
      await AddonPrivateFiles.invalidatePrivateFilesInfoForUser(undefined, siteId);
    }
    return result;
  }
}

export const AddonPrivateFilesSync = makeSingletonProxy(AddonPrivateFilesSyncProvider);

async function upload({ begun, name, since }: AddonPrivateFilesUpload, siteId: string): Promise<void> {
  const path = CorePath.concatenatePaths(getUploadFolder(begun, siteId), name);
  const file = await CoreFile.getFile(path).catch((error: unknown) => {
    if (!isNotFound(error)) throw error;
  });
  // the site had it before the app ended, or the user has deleted the app's files
  if (!file || (await hasArrived(file, since, siteId))) return;
  const draftId = await CoreFileUploader.uploadOrReuploadFile(file, 0, PRIVATE_FILES_COMPONENT, undefined, siteId);
  await AddonPrivateFiles.moveFromDraftToPrivate(draftId, siteId);
}
