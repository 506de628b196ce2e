import type { FormControl, FormRecord } from '@angular/forms';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModDataEntryAction, AddonModDataTemplateName } from './constants';

/** A database. All times from the site are in seconds. */
export interface AddonModDataDatabaseRecord extends Partial<Record<AddonModDataTemplateName, string>> {
  id: number;
  course: number;
  /** Id of the course module. */
  coursemodule: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** Whether users can comment on entries. */
  comments?: boolean;
  /** Whether entries are only visible to others when a teacher has approved them. */
  approval?: boolean;
  /** Whether users can change their entries after the approval. */
  manageapproved?: boolean;
  /** 0 for no limit. */
  timeavailablefrom?: number;
  timeavailableto?: number;
  /** How ratings are combined into one. 0 if there are no ratings. */
  assessed?: number;
  scale?: number;
  csstemplate?: string;
}

export interface AddonModDataFieldRecord {
  id: number;
  dataid: number;
  /** Type of the field, such as "checkbox". */
  type: string;
  name: string;
  description?: string;
  required?: boolean;
  // The meaning of these settings depends on the type.
  param1?: string;
  param2?: string;
  param3?: string;
}

/** The value of a field in an entry. The meaning of the texts depends on the type of the field. */
export interface AddonModDataEntryContent {
  id?: number;
  fieldid?: number;
  /** Id of the entry. */
  recordid?: number;
  content?: string | null;
  content1?: string | null;
  content2?: string | null;
  content3?: string | null;
  content4?: string | null;
  files?: CoreFileEntry[];
}

/** The values of an entry by field id. */
export type AddonModDataContents = Record<number, AddonModDataEntryContent | undefined>;

export interface AddonModDataEntryRecord {
  /** Negative if the site doesn't have the entry yet. */
  id: number;
  /** Id of the author. */
  userid: number;
  fullname?: string;
  groupid: number;
  dataid: number;
  timecreated: number;
  timemodified: number;
  approved: boolean;
  canmanageentry: boolean;
  contents: AddonModDataContents;
  tags?: CoreTagItem[];
  /** Whether the entry was deleted on the device, and this is not sent yet. */
  deleted?: boolean;
  /** Whether there are changes on the device that are not sent yet. */
  hasOffline?: boolean;
}

/** An entry in the form in which the site sends it. */
export type AddonModDataWSEntry = Omit<AddonModDataEntryRecord, 'contents'> & { contents?: AddonModDataEntryContent[] };

export interface AddonModDataAccessInfo {
  /** Whether the database is open now. */
  timeavailable: boolean;
  canaddentry: boolean;
  canapprove: boolean;
  entrieslefttoadd: number;
  entrieslefttoview: number;
}

export interface AddonModDataEntries {
  entries: AddonModDataEntryRecord[];
  totalcount: number;
  /** Only in the results of a search: the number of entries that were searched. */
  maxcount?: number;
}

export interface AddonModDataEntryAnswer {
  entry: AddonModDataEntryRecord;
  ratinginfo?: CoreRatingInfo;
}

/** A page of entries, including changes that are stored on the device but not sent yet. */
export interface AddonModDataEntriesResult extends AddonModDataEntries {
  /** Entries that the site hasn't listed, the newest one first. */
  offlineEntries: AddonModDataEntryRecord[];
  hasOfflineActions: boolean;
  hasOfflineRatings: boolean;
}

/** A value of an entry, in the form in which it is sent and stored on the device. */
export interface AddonModDataEditItem {
  fieldid: number;
  /** Empty if the field has only one value. */
  subfield: string;
  /** The value as JSON, or an empty text if there is none. */
  value: string;
}

/** A value or files that a field has read from the form. */
export interface AddonModDataFieldEditData {
  fieldid: number;
  subfield?: string;
  value?: unknown;
  files?: CoreFileEntry[];
}

/** A search term for a field or for the author. */
export interface AddonModDataSearchItem {
  name: string;
  value: unknown;
}

/** The reason why the site refuses a field. */
export interface AddonModDataFieldNotification {
  fieldname: string;
  notification: string;
}

/** The result of saving an entry. */
export interface AddonModDataSaveResult {
  /** Id of the new entry. 0 or missing if it was refused. */
  newentryid?: number;
  /** Whether the site has accepted a changed entry. */
  updated?: boolean;
  generalnotifications?: string[];
  fieldnotifications?: AddonModDataFieldNotification[];
  /** Whether the entry was sent. Otherwise, it is stored on the device. */
  sent?: boolean;
}

/** For each action and detail, whether it is available for an entry. */
export type AddonModDataActionFlags = Record<AddonModDataEntryAction, boolean>;

/** The values of a form by control name. */
export type AddonModDataFormValues = Record<string, unknown>;
/** The form of an entry. The fields in it add their controls themselves. */
export type AddonModDataForm = FormRecord<FormControl<unknown>>;

export interface AddonModDataReadOptions {
  /** Course module id. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModDataEntriesOptions extends AddonModDataReadOptions {
  /** 0 for all participants. */
  groupId?: number;
  /**
   * What the entries are sorted by: the id of a field, or 0 for the time when they were added, -1 and -2 for the first
   * and last name of the author, -3 for the approval, and -4 for the last change.
   */
  sort?: number;
  order?: string;
  page?: number;
  perPage?: number;
}

export interface AddonModDataSearchOptions extends AddonModDataEntriesOptions {
  search?: string;
  advSearch?: AddonModDataSearchItem[];
}

/** The search terms and the order of the entries. */
export interface AddonModDataSearchState {
  sortBy: string;
  sortDirection: string;
  page: number;
  text: string;
  searching: boolean;
  searchingAdvanced: boolean;
  advanced: AddonModDataSearchItem[];
}

/** The position of an entry in the list. Entries that are not sent yet have negative positions. */
export interface AddonModDataListPosition {
  offset?: number;
  sortBy?: string | number;
  sortDirection?: string;
}
