/** The fields of an upload, except for the token. */
export interface UploadFields {
  /** Id of the draft area for the file. 0 creates a new one. */
  itemid: string;
  filearea: string;
}

/** Name of the field with the file. */
export const UPLOAD_FILE_FIELD = 'file';

/** Description of a file that the site has stored. */
export interface UploadedFile {
  itemid: number;
  component: string;
  contextid: number;
  userid: string;
  filearea: string;
  filename: string;
  filepath: string;
  license: string;
  author: string;
  source: string;
  filesize: number;
  url: string;
}
