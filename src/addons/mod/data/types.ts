import type { FormControl, FormRecord } from '@angular/forms';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModDataEntryAction, AddonModDataTemplateName } from './constants';

/** Times are in seconds, as everywhere at the site. */
export interface AddonModDataDatabaseRecord extends Partial<Record<AddonModDataTemplateName, string>> {
  id: number;
  course: number;
  /** Id of the course module. */
  coursemodule: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** Whether entries can be commented on. */
  comments?: boolean;
  /** Whether entries are for everybody only once they are approved. */
  approval?: boolean;
  /** Whether people can still change what was approved. */
  manageapproved?: boolean;
  /** 0 for no limit. */
  timeavailablefrom?: number;
  timeavailableto?: number;
  /** How ratings are summed up; 0 for none. */
  assessed?: number;
  scale?: number;
  csstemplate?: string;
}

export interface AddonModDataFieldRecord {
  id: number;
  dataid: number;
  /** Such as "checkbox". */
  type: string;
  name: string;
  description?: string;
  required?: boolean;
  // What these mean is the type's own matter.
  param1?: string;
  param2?: string;
  param3?: string;
}

/** What an entry has in one field. The meaning of the texts is the field type's own matter. */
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

/** By field id. */
export type AddonModDataContents = Record<number, AddonModDataEntryContent | undefined>;

export interface AddonModDataEntryRecord {
  /** Negative as long as the site doesn't have the entry. */
  id: number;
  /** The author. */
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
  /** Whether its deletion waits on the device. */
  deleted?: boolean;
  /** Whether anything of it waits on the device. */
  hasOffline?: boolean;
}

/** As the site sends it. */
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
  /** Of a search only: how many there are to search in. */
  maxcount?: number;
}

export interface AddonModDataEntryAnswer {
  entry: AddonModDataEntryRecord;
  ratinginfo?: CoreRatingInfo;
}

/** A page of entries with all that waits on the device. */
export interface AddonModDataEntriesResult extends AddonModDataEntries {
  /** Those that the site doesn't have yet, newest first. */
  offlineEntries: AddonModDataEntryRecord[];
  hasOfflineActions: boolean;
  hasOfflineRatings: boolean;
}

/** A part of an entry as it is sent, and as it waits on the device. */
export interface AddonModDataEditItem {
  fieldid: number;
  /** "" when the field has one value only. */
  subfield: string;
  /** JSON, or "" for nothing. */
  value: string;
}

/** A part of an entry as a field takes it out of the form: a value, or files. */
export interface AddonModDataFieldEditData {
  fieldid: number;
  subfield?: string;
  value?: unknown;
  files?: CoreFileEntry[];
}

/** What a search asks of the entries. */
export interface AddonModDataSearchItem {
  name: string;
  value: unknown;
}

/** Why a field is not accepted. */
export interface AddonModDataFieldNotification {
  fieldname: string;
  notification: string;
}

/** What became of an entry that was saved. */
export interface AddonModDataSaveResult {
  /** Of an added entry; 0 or nothing when it was not accepted. */
  newentryid?: number;
  /** Whether a changed entry was accepted. */
  updated?: boolean;
  generalnotifications?: string[];
  fieldnotifications?: AddonModDataFieldNotification[];
  /** Whether the site has seen it. Otherwise it waits on the device. */
  sent?: boolean;
}

/** Whether an entry offers or shows each of them. */
export type AddonModDataActionFlags = Record<AddonModDataEntryAction, boolean>;

/** The values of a form by the names of their controls. */
export type AddonModDataFormValues = Record<string, unknown>;
/** Gets its controls from the fields in it. */
export type AddonModDataForm = FormRecord<FormControl<unknown>>;

export interface AddonModDataReadOptions {
  /** Id of the course module. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModDataEntriesOptions extends AddonModDataReadOptions {
  /** 0 for everybody. */
  groupId?: number;
  /** A field's id, or 0 time added, -1 and -2 names of the author, -3 approved, -4 last change. */
  sort?: number;
  order?: string;
  page?: number;
  perPage?: number;
}

export interface AddonModDataSearchOptions extends AddonModDataEntriesOptions {
  search?: string;
  advSearch?: AddonModDataSearchItem[];
}

/** What the user searches for, and in which order the entries come. */
export interface AddonModDataSearchState {
  sortBy: string;
  sortDirection: string;
  page: number;
  text: string;
  searching: boolean;
  searchingAdvanced: boolean;
  advanced: AddonModDataSearchItem[];
}

/** Where in a list an entry stands. Those that wait on the device come before 0. */
export interface AddonModDataListPosition {
  offset?: number;
  sortBy?: string | number;
  sortDirection?: string;
}
