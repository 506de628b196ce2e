import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import type { FileEntry } from '@/core/services/file';
import { makeSingletonProxy } from '@/core/singletons';
import type { UploadedFile } from '@/protocol';
import type { CoreFileUploaderResult } from '../types';
import { CoreFileUploader } from './fileuploader';
import * as copies from './fileuploader/copies';
import * as errors from './fileuploader/errors';
import { SourcePicker } from './fileuploader/source-picker';
import * as sources from './fileuploader/sources';
import * as uploads from './fileuploader/uploads';

/**
 * Lets users choose or create files, and uploads them. The steps are in `fileuploader/`.
 *
 * Functions that upload a file answer what the site has stored. The others answer a copy of the file in the temporary
 * folder.
 */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderHelperProvider extends joinParts(() => [sources, copies, uploads, errors]) {
  private readonly picker = new SourcePicker();

  /** @param maxSize In bytes; -1 for no limit. */
  async selectAndUploadFile(maxSize?: number, title?: string, mimetypes?: string[]): Promise<UploadedFile> {
    return (await this.selectFileWithPicker(maxSize, false, title, mimetypes, true)) as UploadedFile;
  }

  /** Lets the user choose a file, and copies it to the temporary folder. */
  async selectFile(maxSize?: number, allowOffline?: boolean, title?: string, mimetypes?: string[]): Promise<FileEntry> {
    return (await this.selectFileWithPicker(maxSize, allowOffline, title, mimetypes, false)) as FileEntry;
  }

  /** Lets the user choose a source, and then a file. Rejects with a `CoreCanceledError` if no file was chosen. */
  async selectFileWithPicker(
    maxSize?: number,
    allowOffline?: boolean,
    title?: string,
    mimetypes?: string[],
    upload?: boolean,
  ): Promise<CoreFileUploaderResult> {
    return this.picker.select({ maxSize, allowOffline, title, mimetypes, upload });
  }

  /** Ends the selection with a file. */
  fileUploaded(result: CoreFileUploaderResult): void {
    this.picker.finish(result);
  }

  /** Ends the selection without a file. */
  filePickerClosed(): void {
    this.picker.cancel();
  }

  async uploadGenericFile(
    uri: string,
    name: string,
    type?: string,
    deleteAfterUpload?: boolean,
    siteId?: string,
  ): Promise<UploadedFile> {
    return this.uploadFile(
      uri,
      -1,
      false,
      CoreFileUploader.getFileUploadOptions(uri, name, type, deleteAfterUpload),
      siteId,
    );
  }
}

export const CoreFileUploaderHelper = makeSingletonProxy(CoreFileUploaderHelperProvider);
