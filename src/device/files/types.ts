export interface FileStat {
  folder: boolean;
  /** Size in bytes. 0 for folders. */
  size: number;
  /** Time of the last change, in milliseconds. 0 for folders. */
  modified: number;
}

export interface FolderItem {
  name: string;
  folder: boolean;
}

/** Information that the server has sent with a downloaded file. */
export interface DownloadedFile {
  size: number;
  /** MIME type without parameters. Empty if the server hasn't sent one. */
  type: string;
}

/** How a stored file is sent as a field of a form. */
export interface FileUpload {
  path: string;
  /** Name of the form's field that holds the file. */
  field: string;
  /** Name and MIME type that the server gets. */
  name: string;
  type?: string;
  /** The form's other fields. */
  fields?: Record<string, string>;
}

export interface UnzipOptions {
  /** Pattern for the paths in the archive. The other files are left out. */
  only?: RegExp;
  /** Whether the folders of the archive will be moved to different places. Without this, moving them takes long. */
  apart?: boolean;
}

/** Reports how many bytes are done, and how many there are in total if that is known. */
export type FileProgress = (done: number, total?: number) => void;

/**
 * The app deletes the files of this folder at its next start. So it is the place for new pictures and chosen files
 * until they are used.
 */
export const TEMPORARY_FOLDER = 'tmp';

/**
 * The files of the app on the device. Paths are relative to their folder, and "" stands for that folder itself. Paths
 * that lead out of it are refused.
 *
 * Operations reject with a `FileError`, or with a `TransferError` if the network or the server has failed. A failed
 * operation leaves existing files unchanged, as new content only replaces a file when it is complete.
 */
export interface FileStore {
  stat(path: string): Promise<FileStat>;
  list(path: string): Promise<FolderItem[]>;
  /** Total size of all files in a folder, in bytes. */
  size(path: string): Promise<number>;
  makeFolder(path: string): Promise<void>;
  read(path: string): Promise<File>;
  /** Writes a file and creates its folders if needed. Replaces the old content unless `append` is set. */
  write(path: string, data: Blob | string, append?: boolean, progress?: FileProgress): Promise<void>;
  /** Moves a file or a folder. Replaces a file at the new path. If there is a folder, both are merged. */
  move(from: string, to: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Moves a folder to the place of another one, whose files are deleted. */
  replace(from: string, to: string): Promise<void>;
  /** Deletes a file, or a folder with everything in it. */
  delete(path: string): Promise<void>;
  freeSpace(): Promise<number>;
  unzip(zip: string, folder: string, progress?: FileProgress, options?: UnzipOptions): Promise<void>;
  download(url: string, path: string, progress?: FileProgress, abort?: AbortSignal): Promise<DownloadedFile>;
  /** Sends a stored file in a form, and answers the text of the response. */
  upload(url: string, file: FileUpload, progress?: FileProgress, abort?: AbortSignal): Promise<string>;
}
