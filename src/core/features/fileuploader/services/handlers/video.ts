/*
 * Offers recording a video as a source of files. It mirrors the audio handler: the same shared
 * functions decide on availability and types, and the same helper method does the recording and
 * answers the final result.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { canRecord, getRecordableTypes } from './recordable-types';

/** Offers to record a video. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderVideoHandlerService implements CoreFileUploaderHandler {
  name = 'CoreFileUploaderVideo';
  priority = 1400;

  async isEnabled(): Promise<boolean> {
    return canRecord();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    // On iOS only video/quicktime can remain: from video/mp4 and video/quicktime, just the second
    // is kept. An empty answer means that none of the accepted types can be recorded.
    return getRecordableTypes(mimetypes, 'video', 'video/quicktime');
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.fileuploader.video',
      class: 'core-fileuploader-video-handler',
      icon: 'videocam',
      // False asks for a video instead of sound. As treated is true, the result needs no further
      // copy or upload.
      action: async (maxSize, upload, _, mimetypes) => ({
        treated: true,
        result: await CoreFileUploaderHelper.uploadAudioOrVideo(false, maxSize, upload, mimetypes),
      }),
    };
  }
}

export const CoreFileUploaderVideoHandler = makeSingletonProxy(CoreFileUploaderVideoHandlerService);
