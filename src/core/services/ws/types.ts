import type { CoreWSMembersExpected, CoreWSSplitRequest, CoreWSTypeExpected } from '@/core/classes/site/types';
import type { FileEntry } from '@/core/services/file/entry';
import type { FormRecord } from '@/protocol';

/** Parameters whose values are all text, as they are sent. */
export type CoreWSTextParams = FormRecord;

/** Options of a call with a token. */
export interface CoreWSPreSets {
  siteUrl: string;
  /** Empty when there is none. */
  wsToken: string;
  /** Whether to leave out characters that the site cannot store. */
  cleanUnicode?: boolean;
  typeExpected?: CoreWSTypeExpected;
  responseExpected?: boolean;
  membersExpected?: CoreWSMembersExpected;
  splitRequest?: CoreWSSplitRequest;
}

/** Options of a call without a token. */
export interface CoreWSAjaxPreSets {
  siteUrl: string;
  /** Whether to do without the browser's session. */
  noLogin?: boolean;
  useGet?: boolean;
}

export interface CoreWSFileUploadOptions {
  fileName?: string;
  mimeType?: string;
  /** The draft item to add the file to; 0 for a new one. */
  itemId?: number;
  /** Default: "draft". */
  fileArea?: string;
}

/** A file that has been stored on the device. */
export interface CoreWSDownloadedFile extends FileEntry {
  /** Below the base folder of the app's files. */
  path: string;
  /** Empty when the file has none. */
  extension: string;
}

/** A remark in an answer. */
export interface CoreWSExternalWarning {
  item?: string;
  itemid?: number;
  warningcode: string;
  message: string;
}

/** A file as answers describe it. */
export interface CoreWSExternalFile {
  fileurl: string;
  filename?: string;
  filepath?: string;
  filesize?: number;
  timemodified?: number;
  mimetype?: string;
  isexternalfile?: boolean | number;
  repositorytype?: string;
  icon?: string;
}

/** The answer of functions that only say whether it worked. */
export interface CoreStatusWithWarningsWSResponse {
  status: boolean;
  warnings?: CoreWSExternalWarning[];
}
