/*
 * Offers the device's albums as a source of files on mobile devices. The accepted types are
 * narrowed to pictures and videos, and choosing the entry hands over to CoreFileUploaderHelper,
 * whose answer is passed on as final.
 */
import { Injectable } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';

/** Offers pictures and videos from the device's albums. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderAlbumHandlerService implements CoreFileUploaderHandler {
  name = 'CoreFileUploaderAlbum';
  priority = 2000;

  async isEnabled(): Promise<boolean> {
    return CorePlatform.isMobile();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    // The slash is part of the match: of image/png, video/mp4 and audio/wav, the first two stay.
    return mimetypes.filter((type) => /^(image|video)\//.test(type));
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.fileuploader.photoalbums',
      class: 'core-fileuploader-album-handler',
      icon: 'images',
      // The first argument of uploadImage is all that differs from the camera's action. The
      // allowOffline argument isn't used.
      action: async (maxSize, upload, _, mimetypes) => ({
        treated: true,
        result: await CoreFileUploaderHelper.uploadImage(true, maxSize, upload, mimetypes),
      }),
    };
  }
}

export const CoreFileUploaderAlbumHandler = makeSingletonProxy(CoreFileUploaderAlbumHandlerService);
