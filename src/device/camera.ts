/*
 * Gets a picture or video from the photo library or the camera and answers the address of a stored
 * copy. The source decides between the browser's file dialog and the app's own camera screen. Both
 * answer a `File` or `undefined`, so cancelling is turned into an error in a single place, before
 * anything is stored.
 */
import { inject, InjectionToken } from '@angular/core';
import { FILE_STORE } from '@/device';
import { keepFile } from './capture/kept-files';
import { pickFile } from './capture/pick-file';
import type { FileStore } from './files/file-store';
import { CaptureError, CaptureErrorCode } from './media-capture';

export enum PictureSource {
  PHOTO_LIBRARY = 0,
  CAMERA = 1,
}
export enum PictureEncoding {
  JPEG = 0,
  PNG = 1,
}
export enum LibraryMedia {
  PICTURE = 0,
  VIDEO = 1,
  ALL = 2,
}

export interface CameraOptions {
  source: PictureSource;
  /** From 0 to 100. */
  quality?: number;
  encoding?: PictureEncoding;
  /** Which files the photo library offers. Default: pictures. */
  media?: LibraryMedia;
}

export interface DeviceCamera {
  /**
   * Answers the address of a picture's file. The caller has to move or delete the file. Rejects with a `CaptureError`
   * if the user cancels.
   */
  getPicture(options: CameraOptions): Promise<string>;
}

/**
 * The keys are the values of `LibraryMedia`, so the fallback 0 in `getPicture` means pictures.
 */
const LIBRARY_TYPES = {
  [LibraryMedia.PICTURE]: 'image/*',
  [LibraryMedia.VIDEO]: 'video/*',
  [LibraryMedia.ALL]: 'image/*,video/*',
};

export function webCamera(files: FileStore): DeviceCamera {
  return {
    getPicture: async (options) => {
      const picture =
        options.source === PictureSource.CAMERA
          ? await takePicture(options)
          : await pickFile(LIBRARY_TYPES[options.media ?? 0]);
      if (!picture) throw new CaptureError(CaptureErrorCode.NO_MEDIA_FILES, 'No image selected');

      return keepFile(files, picture, picture.name);
    },
  };
}

async function takePicture({ encoding, quality = 50 }: CameraOptions): Promise<File | undefined> {
  // Browsers leave `mediaDevices` out on pages without a secure connection. The file dialog then
  // opens the phone's camera, and encoding and quality have no effect.
  if (!navigator.mediaDevices) return pickFile('image/*', true);

  const type = encoding === PictureEncoding.PNG ? 'png' : 'jpeg';
  const camera = await import('./capture/take-picture');
  // The quality goes from 0 to 1 here, so the default of 50 becomes 0.5.
  const picture = await camera.takePicture(`image/${type}`, quality / 100);

  // `keepFile` needs a name for the path, which a plain blob doesn't have.
  return picture && new File([picture], type === 'png' ? 'picture.png' : 'picture.jpg', { type: picture.type });
}

export const CAMERA = new InjectionToken<DeviceCamera>('Camera', {
  providedIn: 'root',
  factory: () => webCamera(inject(FILE_STORE)),
});
