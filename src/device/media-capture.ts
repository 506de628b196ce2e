import { inject, InjectionToken } from '@angular/core';
import { FILE_STORE } from '@/device';
import { keepFile } from './capture/kept-files';
import { pickFile } from './capture/pick-file';
import type { FileStore } from './files/file-store';

export interface CapturedFile {
  name: string;
  /** Address of the file. */
  fullPath: string;
  type?: string;
}

export enum CaptureErrorCode {
  /** The user has closed the camera or recorder without taking anything. */
  NO_MEDIA_FILES = 3,
  /** The device has no camera or microphone. */
  NOT_SUPPORTED = 20,
}

export class CaptureError extends Error {
  constructor(
    readonly code: CaptureErrorCode,
    message: string,
  ) {
    super(message);
  }
}

/** Records audio and video. Rejects with a `CaptureError` if there is no recording. */
export interface DeviceMediaCapture {
  /** Whether the app can use the microphone and the camera. */
  readonly canGetUserMedia: boolean;
  /** Whether the web view can record their sound and pictures. */
  readonly canRecord: boolean;
  /** Makes one recording. The limit has no effect. */
  captureAudio(options?: { limit?: number }): Promise<CapturedFile[]>;
  captureVideo(options?: { limit?: number }): Promise<CapturedFile[]>;
}

export function webMediaCapture(files: FileStore): DeviceMediaCapture {
  const keep = async (recording: Blob | undefined, name: string): Promise<CapturedFile[]> => {
    if (!recording) throw new CaptureError(CaptureErrorCode.NO_MEDIA_FILES, 'Nothing was recorded.');
    return [{ name, fullPath: await keepFile(files, recording, name), type: recording.type }];
  };
  const canGetUserMedia = !!navigator.mediaDevices;
  const canRecord = 'MediaRecorder' in window;

  return {
    canGetUserMedia,
    canRecord,
    captureAudio: async () => {
      const recording = await pickFile('audio/*', true);
      return keep(recording, recording?.name ?? '');
    },
    captureVideo: async () => {
      if (!canGetUserMedia || !canRecord) {
        const recording = await pickFile('video/*', true);
        return keep(recording, recording?.name ?? '');
      }
      const recording = await (await import('./capture/record-video')).recordVideo();
      return keep(recording, recording?.type === 'video/mp4' ? 'video.mp4' : 'video.webm');
    },
  };
}

export const MEDIA_CAPTURE = new InjectionToken<DeviceMediaCapture>('Media capture', {
  providedIn: 'root',
  factory: () => webMediaCapture(inject(FILE_STORE)),
});
