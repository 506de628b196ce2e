/*
 * Offers recording sound as a source of files. Whether the entry is enabled and which types it
 * supports is decided by functions shared with the video handler, and the recording itself is left
 * to CoreFileUploaderHelper.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { canRecord, getRecordableTypes } from './recordable-types';

/** Offers to record sound. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderAudioHandlerService implements CoreFileUploaderHandler {
  name = 'CoreFileUploaderAudio';
  priority = 1600;

  async isEnabled(): Promise<boolean> {
    return canRecord();
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    // On iOS only audio/wav can remain, so a list with just audio/ogg becomes empty there. Android
    // keeps every audio type, other platforms those that MediaRecorder supports.
    return getRecordableTypes(mimetypes, 'audio', 'audio/wav');
  }

  getData(): CoreFileUploaderHandlerData {
    return {
      title: 'core.fileuploader.audio',
      class: 'core-fileuploader-audio-handler',
      icon: 'mic',
      // True asks for sound; the video handler passes false to the same method.
      action: async (maxSize, upload, _, mimetypes) => ({
        treated: true,
        result: await CoreFileUploaderHelper.uploadAudioOrVideo(true, maxSize, upload, mimetypes),
      }),
    };
  }
}

export const CoreFileUploaderAudioHandler = makeSingletonProxy(CoreFileUploaderAudioHandlerService);
