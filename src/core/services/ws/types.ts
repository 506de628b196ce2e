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
  /** Whether to remove characters that the site can't store, such as emojis. */
  cleanUnicode?: boolean;
  typeExpected?: CoreWSTypeExpected;
  responseExpected?: boolean;
  membersExpected?: CoreWSMembersExpected;
  splitRequest?: CoreWSSplitRequest;
}

/** Options of a call without a token. */
export interface CoreWSAjaxPreSets {
  siteUrl: string;
  /** Whether to send the request without the cookies of the browser's session. */
  noLogin?: boolean;
  useGet?: boolean;
  membersExpected?: CoreWSMembersExpected;
}

export interface CoreWSFileUploadOptions {
  fileName?: string;
  mimeType?: string;
  /** Id of the draft area for the file; 0 for a new one. */
  itemId?: number;
  /** "draft" by default. */
  fileArea?: string;
}

/** A file that was downloaded. */
export interface CoreWSDownloadedFile extends FileEntry {
  /** Relative to the base folder of the app's files. */
  path: string;
  /** Empty when the file has none. */
  extension: string;
}

/** A warning in an answer. */
export interface CoreWSExternalWarning {
  item?: string;
  itemid?: number;
  warningcode: string;
  message: string;
}

/** A file, as answers of sites describe it. */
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

/** The answer of functions that only tell whether they were successful. */
export interface CoreStatusWithWarningsWSResponse {
  status: boolean;
  warnings?: CoreWSExternalWarning[];
}
