import { Injectable } from '@angular/core';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '@/core/features/fileuploader/types';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';

/** Offers the files from other apps wherever a file is uploaded. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesUploadHandlerService implements CoreFileUploaderHandler {
  readonly name = 'CoreSharedFilesUpload';
  readonly priority = 1300;

  async isEnabled(): Promise<boolean> {
    return CorePlatform.isIOS();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    return mimetypes;
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.sharedfiles.sharedfiles',
      class: 'core-sharedfiles-fileuploader-handler',
      icon: 'folder',
      action: async (maxSize, upload, allowOffline, mimetypes) => {
        void [maxSize, upload, allowOffline]; // the uploader sees to these
        return (await import('../sharedfiles-helper')).CoreSharedFilesHelper.pickSharedFile(mimetypes);
      },
    };
  }
}

export const CoreSharedFilesUploadHandler = makeSingletonProxy(CoreSharedFilesUploadHandlerService);
