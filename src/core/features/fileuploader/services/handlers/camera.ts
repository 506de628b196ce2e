/*
 * Offers taking a picture as a source of files, on mobile devices and in browsers that give access
 * to the camera. Choosing the entry calls the same helper method as the album handler, and its
 * answer is final.
 */
import { Injectable } from '@angular/core';
import { CoreApp } from '@/core/services/app';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';

/** Offers to take a picture. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderCameraHandlerService implements CoreFileUploaderHandler {
  name = 'CoreFileUploaderCamera';
  priority = 1800;

  async isEnabled(): Promise<boolean> {
    // Unlike for recording, canRecordMedia doesn't matter here, as a still picture needs no
    // MediaRecorder.
    return CorePlatform.isMobile() || CoreApp.canGetUserMedia();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    return mimetypes.filter((type) => type === 'image/jpeg' || type === 'image/png');
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.fileuploader.camera',
      class: 'core-fileuploader-camera-handler',
      icon: 'camera',
      action: async (maxSize, upload, _, mimetypes) => ({
        treated: true,
        result: await CoreFileUploaderHelper.uploadImage(false, maxSize, upload, mimetypes),
      }),
    };
  }
}

export const CoreFileUploaderCameraHandler = makeSingletonProxy(CoreFileUploaderCameraHandlerService);
