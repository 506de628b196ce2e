import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile, type CoreFileProgress, CoreFileProvider, type FileEntry } from '@/core/services/file';
import { explainFileError } from '@/core/services/file/explain';
import { type CoreFileEntry, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreModals } from '@/core/services/modals';
import { CorePlatform } from '@/core/services/platform';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Camera, makeSingletonProxy, MediaCapture, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { CameraOptions, CapturedFile } from '@/device';
import type { UploadedFile } from '@/protocol';
import type { CoreFileUploaderDraftFile, CoreFileUploaderOptions, CoreFileUploaderStoreFilesResult } from '../types';
import { addDot, isInvalidMimetype, prepareFiletypeList } from './fileuploader/accepted-types';
import {
  getCameraUploadOptions,
  getFileUploadOptions,
  getMediaUploadOptions,
  typeOfName,
} from './fileuploader/upload-options';

export type * from '../types';

/** Id of a draft area that is always empty. It is sent for an empty list of files. */
const NO_FILES_ITEM_ID = 1;

/**
 * Uploads files of the device to the site. They are stored in a draft area of the user. The function that uses them
 * later gets the id of that area.
 *
 * Lists of files can have files of the site and files of the device.
 */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderProvider {
  /**
   * If a file has at least this size, the user is asked before the upload: the first value is for mobile data, the
   * second one for any connection. In bytes.
   */
  static readonly LIMITED_SIZE_WARNING = 1048576;
  static readonly WIFI_SIZE_WARNING = 10485760;

  /** Emits true when the device starts to take a picture or to record, and false after that. */
  readonly onGetPicture = new Subject<boolean>();
  readonly onAudioCapture = new Subject<boolean>();
  readonly onVideoCapture = new Subject<boolean>();

  /**
   * The uploaded files of each draft area, by their names there. A file is undefined while it isn't known whether it
   * has arrived.
   */
  private readonly draftItems = new Map<number, Map<string, FileEntry | undefined>>();

  readonly addDot = addDot;
  readonly isInvalidMimetype = isInvalidMimetype;
  readonly prepareFiletypeList = prepareFiletypeList;
  readonly getFileUploadOptions = getFileUploadOptions;
  readonly getMediaUploadOptions = getMediaUploadOptions;
  readonly getCameraUploadOptions = getCameraUploadOptions;

  /** @param uri Address of the file. If the upload fails, the file isn't deleted. */
  async uploadFile(
    uri: string,
    options: CoreFileUploaderOptions,
    onProgress?: CoreFileProgress,
    siteId?: string,
    abort?: AbortSignal,
  ): Promise<UploadedFile> {
    const { deleteAfterUpload, ...uploadOptions } = options;
    const site = await CoreSites.getSite(siteId);
    const result = await site.uploadFile(uri, uploadOptions, onProgress, abort);
    // if the file can't be deleted, that does no harm
    if (deleteAfterUpload) CoreFile.removeExternalFile(uri).catch(() => undefined);
    return result;
  }

  /** Uploads a file to a draft area. A file of the site is downloaded first. Answers the id of the area. */
  async uploadOrReuploadFile(
    file: CoreFileEntry,
    itemId = 0,
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): Promise<number> {
    return this.sendToDraftItem(file, CoreFile.getFileName(file) ?? '', itemId, component, componentId, siteId);
  }

  /** Uploads files to a new draft area. Answers its id. */
  async uploadOrReuploadFiles(
    files?: CoreFileEntry[],
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): Promise<number> {
    if (!files?.length) return NO_FILES_ITEM_ID;

    // A draft area can't have two files with the same name, and phones give the same name to all their pictures.
    const freeName = nameGiver();
    const send = (file: CoreFileEntry, itemId: number): Promise<number> =>
      this.sendToDraftItem(file, freeName(CoreFile.getFileName(file) ?? ''), itemId, component, componentId, siteId);
    const [first, ...others] = files;
    const itemId = await send(first, 0);
    await Promise.all(others.map((file) => send(file, itemId)));
    return itemId;
  }

  /**
   * Uploads the new files of a list to the draft area that has the files of the site. If the upload fails and is tried
   * again with the same area, only the missing files are uploaded, and files that the user has removed are deleted.
   */
  async uploadFiles(itemId: number, files: CoreFileEntry[] = [], siteId?: string): Promise<void> {
    const onSite = files.filter((file) => !CoreUtils.isFileEntry(file));
    const freeName = nameGiver(onSite);
    const wanted = new Map(files.filter(CoreUtils.isFileEntry).map((file) => [freeName(file.name), file]));
    const item = this.draftItems.get(itemId) ?? new Map<string, FileEntry | undefined>();
    this.draftItems.set(itemId, item);

    const isKept = (name: string, file?: FileEntry): boolean =>
      (!!file && wanted.get(name) === file) || onSite.some((other) => CoreFile.getFileName(other) === name);
    const unwanted = [...item]
      .filter(([name, file]) => !isKept(name, file))
      .map(([filename]) => ({ filepath: '/', filename }));
    if (unwanted.length && (await this.canDeleteDraftFiles(siteId)))
      await this.deleteDraftFiles(itemId, unwanted, siteId);
    unwanted.forEach(({ filename }) => item.delete(filename));

    // Waits for all uploads, even if one fails. Otherwise, some would still be running when the user tries again.
    await CoreUtils.allPromises(
      [...wanted]
        .filter(([name, file]) => item.get(name) !== file)
        .map(async ([name, file]) => {
          item.set(name, undefined);
          await this.uploadFile(
            file.toURL(),
            getFileUploadOptions(file.toURL(), name, undefined, false, 'draft', itemId),
            undefined,
            siteId,
          );
          item.set(name, file);
        }),
    );
  }

  /** Stores the files of a list in a folder until they can be sent. All other files in that folder are deleted. */
  async storeFilesToUpload(folderPath: string, files?: CoreFileEntry[]): Promise<CoreFileUploaderStoreFilesResult> {
    await CoreFile.removeUnusedFiles(folderPath, files ?? []);
    if (!files?.length) return { online: [], offline: 0 };

    const onDevice = files.filter(CoreUtils.isFileEntry);
    const folder = `${folderPath.replace(/^\/|\/$/g, '')}/`;
    const isStored = ({ fullPath }: FileEntry): boolean => fullPath.startsWith(folder);
    const freeName = nameGiver(onDevice.filter(isStored));
    await Promise.all(
      onDevice
        .filter((file) => !isStored(file))
        .map((file) => CoreFile.copyFile(file.toURL(), CorePath.concatenatePaths(folderPath, freeName(file.name)))),
    );

    return {
      online: files
        .filter((file): file is CoreWSFile => !CoreUtils.isFileEntry(file))
        .map((file) => ({ filename: file.filename ?? '', fileurl: CoreFileHelper.getFileUrl(file) })),
      offline: onDevice.length,
    };
  }

  async getStoredFiles(folderPath: string): Promise<FileEntry[]> {
    return CoreFile.getDirectoryContents(folderPath);
  }

  /** The files of a list that was stored to be sent later. */
  async getStoredFilesFromOfflineFilesObject(
    { online = [], offline }: Partial<CoreFileUploaderStoreFilesResult>,
    folderPath: string,
  ): Promise<CoreFileEntry[]> {
    if (!offline) return [...online];
    // if the stored files are missing, they can't be restored, and the rest of the list is still of use
    return [...online, ...(await this.getStoredFiles(folderPath).catch(() => []))];
  }

  /** The files of the site that the user has removed from a list. */
  getFilesToDelete(originalFiles: CoreWSFile[], currentFiles: CoreFileEntry[]): CoreFileUploaderDraftFile[] {
    const urls = new Set(
      currentFiles.map((file) => (CoreUtils.isFileEntry(file) ? undefined : CoreFileHelper.getFileUrl(file))),
    );
    return originalFiles
      .filter((file) => !urls.has(CoreFileHelper.getFileUrl(file)))
      .map(({ filepath = '', filename = '' }) => ({ filepath, filename }));
  }

  async deleteDraftFiles(draftitemid: number, files: CoreFileUploaderDraftFile[], siteId?: string): Promise<unknown> {
    return (await CoreSites.getSite(siteId)).write('core_files_delete_draft_files', { draftitemid, files });
  }

  async canDeleteDraftFiles(siteId?: string): Promise<boolean> {
    return CoreSites.getSite(siteId).then(
      (site) => this.canDeleteDraftFilesInSite(site),
      () => false,
    );
  }

  canDeleteDraftFilesInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_files_delete_draft_files');
  }

  /**
   * Whether two lists have different files, or another order. A new file of the device counts as another one, even if
   * its name is the same.
   */
  areFileListDifferent(a: CoreFileEntry[] = [], b: CoreFileEntry[] = []): boolean {
    const pathOnDevice = (file?: CoreFileEntry): string | undefined =>
      file && CoreUtils.isFileEntry(file) ? file.fullPath : undefined;
    return (
      a.length !== b.length ||
      a.some(
        (file, index) =>
          CoreFile.getFileName(file) !== CoreFile.getFileName(b[index]) ||
          pathOnDevice(file) !== pathOnDevice(b[index]),
      )
    );
  }

  /** Deletes files that were only copied to the device in order to be sent. */
  clearTmpFiles(files: CoreFileEntry[]): void {
    files
      .filter(CoreUtils.isFileEntry)
      .filter((file) => CoreFile.removeBasePath(file.toURL()).startsWith(`${CoreFileProvider.TMPFOLDER}/`))
      // errors are ignored, as the folder is emptied at the next start anyway
      .forEach((file) => file.remove(undefined, () => undefined));
  }

  async getPicture(options: CameraOptions): Promise<string> {
    return announce(this.onGetPicture, () => Camera.getPicture(options));
  }

  async captureVideo(options: { limit?: number }): Promise<CapturedFile[]> {
    return announce(this.onVideoCapture, () => MediaCapture.captureVideo(options));
  }

  async captureAudio(): Promise<CapturedFile[]> {
    return announce(this.onAudioCapture, async () => {
      const canRecord = CorePlatform.supportsMediaCapture() && CorePlatform.supportsWebAssembly();
      return canRecord ? [await this.captureAudioInApp()] : MediaCapture.captureAudio({ limit: 1 });
    });
  }

  /** Opens the recorder. Rejects with a `CoreCaptureError` when the user closes it. */
  async captureAudioInApp(): Promise<CapturedFile> {
    const { CoreFileUploaderAudioRecorderComponent } =
      await import('../components/audio-recorder/audio-recorder.module');
    const recording = await CoreModals.openSheet(CoreFileUploaderAudioRecorderComponent);
    if (!recording) throw new CoreError('Recording missing from audio capture');
    return recording;
  }

  private async sendToDraftItem(
    file: CoreFileEntry,
    name: string,
    itemId: number,
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): Promise<number> {
    const options: CoreFileUploaderOptions = { fileName: name, mimeType: typeOfName(name), fileArea: 'draft', itemId };
    if (CoreUtils.isFileEntry(file)) return (await this.uploadFile(file.toURL(), options, undefined, siteId)).itemid;

    const id = siteId ?? CoreSites.getCurrentSiteId();
    const url = CoreFileHelper.getFileUrl(file);
    // Without this time, it isn't known whether the downloaded copy is older than the last change. Uploading an old
    // copy would undo that change.
    if (!file.timemodified) await CoreFilepool.invalidateFileByUrl(id, url);
    const local = await CoreFilepool.downloadUrl(
      id,
      url,
      false,
      component,
      componentId,
      file.timemodified,
      undefined,
      undefined,
      file,
    );
    const copy = await CoreFile.getExternalFile(local);
    const { filesize, isexternalfile } = file;
    if (
      filesize &&
      !isexternalfile &&
      (await CoreFile.getMetadata(copy)).size !== filesize &&
      // another file that is downloaded in its place has its own size
      (await CorePluginFileDelegate.getDownloadableFile(file, id)) === file
    ) {
      // something else has answered in place of the site, and this must not take the place of the file
      await CoreFilepool.removeFileByUrl(id, url);
      throw new CoreError(Translate.instant('core.errortransferbroken'));
    }
    const { itemid } = await this.uploadFile(copy.toURL(), options, undefined, id);
    // it was only downloaded for the upload; if it can't be deleted, that does no harm
    CoreFilepool.removeFileByUrl(id, url).catch(() => undefined);
    return itemid;
  }
}

/** Creates a function that gives each file a unique name, such as "photo(1).jpg". */
export function nameGiver(files: CoreFileEntry[] = []): (name: string) => string {
  const used = Object.create(null) as Record<string, true>;
  files.forEach((file) => {
    used[(CoreFile.getFileName(file) ?? '').toLowerCase()] = true;
  });
  return (wanted) => {
    const name = CoreFile.calculateUniqueName(used, wanted);
    used[name.toLowerCase()] = true;
    return name;
  };
}

async function announce<T>(capturing: Subject<boolean>, capture: () => Promise<T>): Promise<T> {
  capturing.next(true);
  try {
    return await capture();
  } catch (error) {
    // explains errors such as a lack of space on the device
    throw explainFileError(error);
  } finally {
    capturing.next(false);
  }
}

export const CoreFileUploader = makeSingletonProxy(CoreFileUploaderProvider);
