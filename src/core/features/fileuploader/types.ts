import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { FileEntry } from '@/core/services/file';
import type { CoreWSFileUploadOptions } from '@/core/services/ws';
import type { UploadedFile } from '@/protocol';

/** How to send a file of the device to the site. */
export interface CoreFileUploaderOptions extends CoreWSFileUploadOptions {
  /** Whether the file leaves the device once the site has it. */
  deleteAfterUpload?: boolean;
}

/** What has become of a list of files that waits to be sent. It is kept beside the other offline data. */
export interface CoreFileUploaderStoreFilesResult {
  /** Files that the site has already. */
  online: { filename: string; fileurl: string }[];
  /** How many files lie in the folder. */
  offline: number;
}

/** A file that is to leave a draft item. */
export interface CoreFileUploaderDraftFile {
  filepath: string;
  filename: string;
}

/** The types of files that an activity accepts. */
export interface CoreFileUploaderTypeList {
  /** For people: what each entry of the activity's setting stands for. */
  info: CoreFileUploaderTypeListInfoEntry[];
  mimetypes: string[];
}

export interface CoreFileUploaderTypeListInfoEntry {
  name?: string;
  /** Extensions with their dots, separated by blanks. */
  extlist: string;
}

/** Where a user can take a file from, such as the camera. */
export interface CoreFileUploaderHandler extends CoreDelegateHandler {
  /** Those of the mime types that the source can deliver. A source without this is not offered where types matter. */
  getSupportedMimetypes?(mimetypes: string[]): string[];
  /** A new record each time. */
  getData(): CoreFileUploaderHandlerData;
}

/** What an entry of the sheet of sources is told. Sizes are in bytes, -1 being no limit. */
type CoreFileUploaderHandlerArguments = [maxSize?: number, upload?: boolean, allowOffline?: boolean, mimetypes?: string[]];

export interface CoreFileUploaderHandlerData {
  /** Key of the text. */
  title: string;
  class?: string;
  icon?: string;
  /** Runs when the user chooses the source. */
  action?(...args: CoreFileUploaderHandlerArguments): Promise<CoreFileUploaderHandlerResult>;
  /** Runs once the user sees the sheet. */
  afterRender?(...args: CoreFileUploaderHandlerArguments): void;
}

export interface CoreFileUploaderHandlerDataToReturn extends CoreFileUploaderHandlerData {
  priority: number;
  /** The accepted types that the source supports; absent when all are accepted. */
  mimetypes?: string[];
}

/** What a source answers: the final result, or a file to go on with. */
export interface CoreFileUploaderHandlerResult {
  /** Whether nothing is left to do: `result` is final. */
  treated: boolean;
  result?: CoreFileUploaderResult;
  fileEntry?: FileEntry;
  path?: string;
  /** Whether the given file is deleted once it has been used. */
  delete?: boolean;
}

/** A file in the user's draft area, or one in the temporary folder when nothing is uploaded yet. */
export type CoreFileUploaderResult = UploadedFile | FileEntry;
