/** The fields of an upload beside the token. */
export interface UploadFields {
  /** The draft item that takes the file; 0 for a new one. */
  itemid: string;
  filearea: string;
}

/** The name of the field with the file. */
export const UPLOAD_FILE_FIELD = 'file';

/** What the site has stored. */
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
