import { Injectable } from '@angular/core';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModGlossaryOffline } from './glossary-offline';

/** The files of entries that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryHelperProvider {
  /** Keeps files in the place of those that the entry had. */
  async storeFiles(
    glossaryId: number,
    concept: string,
    timecreated: number,
    files: CoreFileEntry[],
    siteId?: string,
  ): Promise<CoreFileUploaderStoreFilesResult> {
    return CoreFileUploader.storeFilesToUpload(
      await AddonModGlossaryOffline.getEntryFolder(glossaryId, concept, timecreated, siteId),
      files,
    );
  }

  async getStoredFiles(
    glossaryId: number,
    concept: string,
    timecreated: number,
    siteId?: string,
  ): Promise<FileEntry[]> {
    return CoreFileUploader.getStoredFiles(
      await AddonModGlossaryOffline.getEntryFolder(glossaryId, concept, timecreated, siteId),
    );
  }

  async deleteStoredFiles(glossaryId: number, concept: string, timecreated: number, siteId?: string): Promise<void> {
    const folder = await AddonModGlossaryOffline.getEntryFolder(glossaryId, concept, timecreated, siteId);
    // this fails if the entry has no folder, as most entries have no files
    await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
  }
}

export const AddonModGlossaryHelper = makeSingletonProxy(AddonModGlossaryHelperProvider);
