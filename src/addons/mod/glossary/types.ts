import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import type { CoreWSExternalFile } from '@/core/services/ws/types';

export interface AddonModGlossaryRecord {
  id: number;
  /** Id of the course module. */
  coursemodule: number;
  course: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** "dictionary", "fullwithauthor", "encyclopedia" … */
  displayformat: string;
  /** In which orders one can browse: "letter", "cat", "date", "author". */
  browsemodes: string[];
  allowcomments?: boolean | number;
  /** How ratings are summed up; 0 for no ratings. */
  assessed?: number;
  scale?: number;
  /** Whether texts of the course link to the entries. */
  usedynalink?: boolean | number;
  allowduplicatedentries?: boolean | number;
}

/** An entry as the site sends it. Times are in seconds. */
export interface AddonModGlossaryEntry {
  id: number;
  glossaryid: number;
  userid: number;
  userfullname: string;
  userpictureurl: string;
  concept: string;
  definition: string;
  definitioninlinefiles?: CoreWSExternalFile[];
  attachment: boolean;
  attachments?: CoreWSExternalFile[];
  timecreated: number;
  timemodified: number;
  /** False while a teacher has not looked at it. */
  approved: boolean;
  usedynalink: boolean;
  casesensitive: boolean;
  fullmatch: boolean;
  tags?: CoreTagItem[];
}

/** One page of entries. */
export interface AddonModGlossaryEntries {
  /** Of all pages. */
  count: number;
  entries: AddonModGlossaryEntry[];
  ratinginfo?: CoreRatingInfo;
}

export interface AddonModGlossaryCategory {
  id: number;
  name: string;
}

/** One entry. What is found in a stored list comes without ratings and permissions. */
export interface AddonModGlossaryEntryAnswer {
  entry: AddonModGlossaryEntry;
  ratinginfo?: CoreRatingInfo;
  permissions?: { candelete: boolean; canupdate: boolean };
  /** Where the stored list begins in which the entry was found. */
  from?: number;
}

/** What else there is to say of an entry, by the names of the site. */
export type AddonModGlossaryEntryOptions = Partial<Record<string, string | number>>;

/** Files of an entry: in a draft area, or kept on the device. */
export type AddonModGlossaryAttachments = number | CoreFileUploaderStoreFilesResult;

export interface AddonModGlossaryReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModGlossaryListOptions extends AddonModGlossaryReadOptions {
  /** How many come before the page. */
  from?: number;
  limit?: number;
}

export interface AddonModGlossaryAddOptions {
  /** In milliseconds. */
  timeCreated?: number;
  /** Whether the entry may wait on the device. */
  allowOffline?: boolean;
  /** Whether an entry that waits must have a concept of its own. The site looks by itself. */
  checkDuplicates?: boolean;
  cmId?: number;
  siteId?: string;
}
