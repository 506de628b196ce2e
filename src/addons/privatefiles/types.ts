import type { CoreWSFile } from '@/core/services/file-helper';

/** What can be browsed: the user's own files, or those of the site. */
export type AddonPrivateFilesRoot = 'my' | 'site';

/** Says to the site which folder is meant. */
export interface AddonPrivateFilesFolder {
  /** -1 for the context that level and instance tell. */
  contextid: number;
  component: string;
  filearea: string;
  itemid: number;
  filepath: string;
  filename: string;
  contextlevel?: string;
  instanceid?: number;
}

/** A file or folder as the site sends it. Courses and activities are folders without a component. */
export interface AddonPrivateFilesWSFile extends CoreWSFile {
  contextid: number;
  component: string | null;
  filearea: string | null;
  itemid: number | null;
  filepath: string;
  filename: string;
  isdir: boolean;
  url: string;
}

export interface AddonPrivateFilesFile extends AddonPrivateFilesWSFile {
  /** Copy of `url`. */
  fileurl: string;
  /** Its icon. */
  imgPath: string;
}

/** What a user has stored. */
export interface AddonPrivateFilesInfo {
  filecount: number;
  foldercount: number;
  /** In bytes. */
  filesize: number;
  /** What counts towards the quota, in bytes. */
  filesizewithoutreferences: number;
}

/** What became of uploads that were cut off. */
export interface AddonPrivateFilesSyncResult {
  updated: boolean;
  warnings: string[];
}
