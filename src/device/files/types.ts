export interface FileStat {
  folder: boolean;
  /** In bytes; 0 for a folder. */
  size: number;
  /** When it was last written, in milliseconds; 0 for a folder. */
  modified: number;
}

export interface FolderItem {
  name: string;
  folder: boolean;
}

/** What the server said of a downloaded file. */
export interface DownloadedFile {
  size: number;
  /** Its mime type without parameters; empty when the server named none. */
  type: string;
}

/** A stored file sent as a field of a form. */
export interface FileUpload {
  path: string;
  /** Name of the form's field that holds the file. */
  field: string;
  /** Name and mime type to send it under. */
  name: string;
  type?: string;
  /** The form's other fields. */
  fields?: Record<string, string>;
}

/** Bytes done so far, and all of them when that is known. */
export type FileProgress = (done: number, total?: number) => void;

/** Files put into this folder are gone after the app's next start: the place for pictures just taken and files just picked. */
export const TEMPORARY_FOLDER = 'tmp';

/**
 * The device's files. Paths are relative to the folder of the app's files, "" being that folder itself; a path never leads out of it.
 *
 * Operations reject with a `FileError`, and transfers with a `TransferError` when the network or the server is to blame. What fails
 * leaves the files as they were: new content takes its place only when it is complete.
 */
export interface FileStore {
  stat(path: string): Promise<FileStat>;
  list(path: string): Promise<FolderItem[]>;
  /** Size of everything below a folder, in bytes. */
  size(path: string): Promise<number>;
  makeFolder(path: string): Promise<void>;
  read(path: string): Promise<File>;
  /** Writes a file, making its folders and replacing its old content unless `append` is set. */
  write(path: string, data: Blob | string, append?: boolean, progress?: FileProgress): Promise<void>;
  /** Moves a file or a folder. A file of that name is replaced; folders are merged. */
  move(from: string, to: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Deletes a file, or a folder with all that is in it. */
  delete(path: string): Promise<void>;
  freeSpace(): Promise<number>;
  unzip(zip: string, folder: string, progress?: FileProgress): Promise<void>;
  download(url: string, path: string, progress?: FileProgress, abort?: AbortSignal): Promise<DownloadedFile>;
  /** Posts a stored file and gives the text of the answer. */
  upload(url: string, file: FileUpload, progress?: FileProgress, abort?: AbortSignal): Promise<string>;
}
