/*
 * Offers shared files as an upload source on iOS. The handler itself only describes the entry;
 * choosing a file and checking its type are left to the helper.
 */
import { Injectable } from '@angular/core';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '@/core/features/fileuploader/types';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';

/** Adds shared files to the sources of files for uploads. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesUploadHandlerService implements CoreFileUploaderHandler {
  readonly name = 'CoreSharedFilesUpload';
  readonly priority = 1300;

  async isEnabled(): Promise<boolean> {
    return CorePlatform.isIOS();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    // Nothing is excluded here, since a shared file can have any type. The accepted types filter
    // the list later.
    return mimetypes;
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.sharedfiles.sharedfiles',
      class: 'core-sharedfiles-fileuploader-handler',
      icon: 'folder',
      action: async (maxSize, upload, allowOffline, mimetypes) => {
        // these are handled when the file is uploaded
        void [maxSize, upload, allowOffline];
        // The helper is loaded on first use. The promise rejects when the modal closes without a
        // file or the type is not accepted.
        return (await import('../sharedfiles-helper')).CoreSharedFilesHelper.pickSharedFile(mimetypes);
      },
    };
  }
}

export const CoreSharedFilesUploadHandler = makeSingletonProxy(CoreSharedFilesUploadHandlerService);
