/*
 * Gets a file from the camera, the albums, a recorder or the file chooser of the device, and
 * passes it on for upload or as a temporary copy. Each way runs in the same order: the device
 * delivers a path, the type is checked against the accepted ones, options with the final name are
 * built, and the last step uploads or copies. The type can only be checked afterwards, since the
 * device may deliver something other than what it was asked for.
 */
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { explainFileError } from '@/core/services/file/explain';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePlatform } from '@/core/services/platform';
import { FileChooser, Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import {
  type CameraOptions,
  type CapturedFile,
  type ChosenFile,
  LibraryMedia,
  PictureEncoding,
  PictureSource,
} from '@/device';
import type { CoreFileUploaderOptions, CoreFileUploaderResult } from '../../types';
import { CoreFileUploader } from '../fileuploader';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { treatCaptureError, treatImageError } from './errors';
import { getNameFromPath } from './upload-options';

/** In percent. */
const PICTURE_QUALITY = 50;

/** Takes a picture, or lets the user choose one from the albums. */
export async function uploadImage(
  fromAlbum: boolean,
  maxSize?: number,
  upload?: boolean,
  mimetypes?: string[],
): Promise<CoreFileUploaderResult> {
  let path: string;
  try {
    path = await CoreFileUploader.getPicture(fromAlbum ? getAlbumOptions(mimetypes) : getCameraOptions(mimetypes));
  } catch (error) {
    throw treatImageError(
      error,
      Translate.instant(`core.fileuploader.${fromAlbum ? 'errorgettingimagealbum' : 'errorcapturingimage'}`),
    );
  }
  // Stays outside the try block, so that the message about a wrong type isn't treated as an error
  // of the camera. Only the path is known here, so its extension decides.
  assertType(mimetypes, path);
  // The extension is for a picture whose name has none, and matters only when the file is copied.
  return use(path, CoreFileUploader.getCameraUploadOptions(path, fromAlbum), maxSize, upload, 'jpg');
}

/** Records a sound or a video. */
export async function uploadAudioOrVideo(
  isAudio: boolean,
  maxSize?: number,
  upload?: boolean,
  mimetypes?: string[],
): Promise<CoreFileUploaderResult> {
  CoreLogger.getInstance('CoreFileUploaderHelperProvider').debug(
    `Trying to record a ${isAudio ? 'audio' : 'video'} file`,
  );
  let recording: CapturedFile;
  try {
    // The result is a list, of which only the first recording is used.
    [recording] = await (isAudio ? CoreFileUploader.captureAudio() : CoreFileUploader.captureVideo({ limit: 1 }));
  } catch (error) {
    throw treatCaptureError(
      error,
      isAudio ? 'core.fileuploader.errorcapturingaudio' : 'core.fileuploader.errorcapturingvideo',
    );
  }
  assertType(mimetypes, recording.fullPath);
  return use(recording.fullPath, CoreFileUploader.getMediaUploadOptions(recording), maxSize, upload);
}

/** Lets the user choose any file of the device. */
export async function chooseAndUploadFile(
  maxSize?: number,
  upload?: boolean,
  allowOffline?: boolean,
  mimetypes?: string[],
): Promise<CoreFileUploaderResult> {
  const file = await chooseFile(mimetypes);
  const name = (file.name === 'File' && CoreFileUploaderHelper.getChosenFileNameFromPath(file)) || file.name;
  assertType(mimetypes, name, file.mediaType);
  // The last argument of the options marks the file for deletion, which uploadFile also does when
  // the user gives up after a failure.
  return use(file.uri, CoreFileUploader.getFileUploadOptions(file.uri, name, file.mediaType, true), maxSize, upload);
}

/** The name for a chosen file, if the device doesn't tell one. */
export function getChosenFileNameFromPath({
  uri,
  mediaType,
}: Pick<ChosenFile, 'uri' | 'mediaType'>): string | undefined {
  const name = getNameFromPath(uri);
  const extension = CoreMimetypeUtils.getExtension(mediaType);
  return name && extension && !CoreMimetypeUtils.getFileExtension(name) ? `${name}.${extension}` : name || undefined;
}

async function chooseFile(mimetypes?: string[]): Promise<ChosenFile> {
  // Not awaited here, so the chooser doesn't have to wait for the modal. The finally block waits
  // for it, and so also closes a modal that appears late.
  const loading = CoreDomUtils.showModalLoading();
  try {
    const file = await FileChooser.getFile(mimetypes?.join(','));
    if (!file) throw new CoreCanceledError();
    return file;
  } catch (error) {
    // explains errors such as a lack of space on the device
    throw explainFileError(error);
  } finally {
    await (await loading).dismiss();
  }
}

async function use(
  path: string,
  options: CoreFileUploaderOptions,
  maxSize?: number,
  upload?: boolean,
  defaultExtension?: string,
): Promise<CoreFileUploaderResult> {
  // A limit of 0 or none becomes -1, which means no limit to uploadFile; a plain 0 would refuse
  // any file that isn't empty. The size is checked there, and the user is asked before a large
  // upload.
  if (upload) return CoreFileUploaderHelper.uploadFile(path, maxSize || -1, true, options);
  // If the device has already made a copy for the app, that is moved, so that the file isn't stored twice.
  return CoreFileUploaderHelper.copyToTmpFolder(
    path,
    CoreFile.isFileInAppFolder(path),
    maxSize,
    defaultExtension,
    options,
  );
}

function assertType(mimetypes: string[] | undefined, name: string, mimetype?: string): void {
  // Without a list of types everything passes, and so does a file whose type can't be found out.
  const problem = CoreFileUploader.isInvalidMimetype(mimetypes, name, mimetype);
  if (problem) throw new CoreError(problem);
}

function getAlbumOptions(mimetypes?: string[]): CameraOptions {
  const wants = (family: string): boolean => !mimetypes || mimetypes.some((type) => type.startsWith(family));
  const images = wants('image/');
  const videos = wants('video/');
  let media: LibraryMedia | undefined;
  // One family alone narrows the album: ['image/png', 'application/pdf'] gives pictures,
  // ['video/mp4'] gives videos. With both or neither, iOS is told to show all media, and on other
  // platforms the option stays undefined.
  if (images !== videos) media = images ? LibraryMedia.PICTURE : LibraryMedia.VIDEO;
  else if (CorePlatform.isIOS()) media = LibraryMedia.ALL;

  return { source: PictureSource.PHOTO_LIBRARY, quality: PICTURE_QUALITY, media };
}

function getCameraOptions(mimetypes: string[] = []): CameraOptions {
  let encoding: PictureEncoding | undefined;
  // JPEG wins when both are accepted, whatever their order in the list. With neither, the encoding
  // stays undefined and the check of the type after the shot decides.
  if (mimetypes.includes('image/jpeg')) encoding = PictureEncoding.JPEG;
  else if (mimetypes.includes('image/png')) encoding = PictureEncoding.PNG;

  return { source: PictureSource.CAMERA, quality: PICTURE_QUALITY, encoding };
}
