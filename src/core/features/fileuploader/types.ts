import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { FileEntry } from '@/core/services/file';
import type { CoreWSFileUploadOptions } from '@/core/services/ws';
import type { UploadedFile } from '@/protocol';

/** Options for uploading a file of the device. */
export interface CoreFileUploaderOptions extends CoreWSFileUploadOptions {
  /** Whether the file is deleted from the device after the upload. */
  deleteAfterUpload?: boolean;
}

/** A list of files that waits to be sent. It is stored with the other offline data. */
export interface CoreFileUploaderStoreFilesResult {
  /** The files that are on the site already. */
  online: { filename: string; fileurl: string }[];
  /** The number of files in the folder. */
  offline: number;
}

/** A file that is to be deleted from a draft area. */
export interface CoreFileUploaderDraftFile {
  filepath: string;
  filename: string;
}

/** The types of files that an activity accepts. */
export interface CoreFileUploaderTypeList {
  /** The descriptions of the accepted types for the user, in the order of the activity's setting. */
  info: CoreFileUploaderTypeListInfoEntry[];
  mimetypes: string[];
}

export interface CoreFileUploaderTypeListInfoEntry {
  name?: string;
  /** File extensions with their dots, separated by spaces. */
  extlist: string;
}

/** A source from which users can take files, such as the camera. */
export interface CoreFileUploaderHandler extends CoreDelegateHandler {
  /**
   * The given types that the source supports. Sources without this method are only offered when all types are accepted.
   */
  getSupportedMimetypes?(mimetypes: string[]): string[];
  /** The data of the entry. Must answer a new object each time. */
  getData(): CoreFileUploaderHandlerData;
}

/** The arguments for the functions of an entry. Sizes are in bytes, and -1 means no limit. */
type CoreFileUploaderHandlerArguments = [
  maxSize?: number,
  upload?: boolean,
  allowOffline?: boolean,
  mimetypes?: string[],
];

export interface CoreFileUploaderHandlerData {
  /** Key of the text. */
  title: string;
  class?: string;
  icon?: string;
  /** Called when the user chooses the source. */
  action?(...args: CoreFileUploaderHandlerArguments): Promise<CoreFileUploaderHandlerResult>;
  /** Called when the list of sources is on the screen. */
  afterRender?(...args: CoreFileUploaderHandlerArguments): void;
}

export interface CoreFileUploaderHandlerDataToReturn extends CoreFileUploaderHandlerData {
  priority: number;
  /** The accepted types that the source supports. Undefined when all types are accepted. */
  mimetypes?: string[];
}

/** The answer of a source: the final result, or a file that has to be copied or uploaded. */
export interface CoreFileUploaderHandlerResult {
  /** Whether the file was copied or uploaded already, so that `result` is final. */
  treated: boolean;
  result?: CoreFileUploaderResult;
  fileEntry?: FileEntry;
  path?: string;
  /** Whether the file is to be deleted after it was used. */
  delete?: boolean;
}

/** A file in a draft area of the user. If nothing was uploaded yet, a file in the temporary folder. */
export type CoreFileUploaderResult = UploadedFile | FileEntry;
