import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { AddonModScormMode } from './constants';

export interface AddonModScormReadOptions {
  siteId?: string;
  /** Id of the course module, to which stored answers belong. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
}

/** Which data of an attempt are wanted. */
export interface AddonModScormUserDataOptions extends AddonModScormReadOptions {
  /** Whether the attempt is on the device. */
  offline?: boolean;
  /** Only the items of this organization. */
  organization?: string;
  /** The items of the package, if they are known. */
  scos?: AddonModScormScoRecord[];
}

/**
 * A package in the answer of "mod_scorm_get_scorms_by_courses", with what the app adds. Details are absent while the
 * site withholds them.
 */
export interface AddonModScormRecord {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** The standard that the package follows, as "SCORM_1.2". */
  version?: string;
  packageurl?: string;
  reference?: string;
  /** In bytes; 0 when the site doesn't know. */
  packagesize?: number;
  sha1hash?: string;
  protectpackagedownloads?: boolean;
  /** In seconds, as the next one; 0 for none. */
  timeopen?: number;
  timeclose?: number;
  /** 0 for as many as one likes. */
  maxattempt?: number;
  grademethod?: number;
  whatgrade?: number;
  maxgrade?: number;
  forcenewattempt?: number;
  lastattemptlock?: boolean;
  /** Whether a part with a score counts as completed. */
  forcecompleted?: boolean;
  hidebrowse?: boolean;
  hidetoc?: number;
  displaycoursestructure?: boolean;
  displayattemptstatus?: number;
  skipview?: number;
  /** Id of the part that a new attempt starts with. */
  launch?: number;
  /** Whether the next part opens by itself. */
  auto?: boolean;
  autocommit?: boolean;
  /** Whether the site opens the package in a window, of the size that follows. */
  popup?: number;
  width?: number;
  height?: number;
  scormtype?: string;
  /** Why the site withholds the details. */
  warningMessage?: string;
  /** Whether texts are as short as the standard wants them. */
  scormStandard?: number;
  /** Address of the activity on the site; the folder of its package is named after it. */
  moduleurl?: string;
}

/** An item of a package's manifest: something to launch ("sco" or an asset), a heading, or an organization. */
export interface AddonModScormScoRecord {
  id: number;
  /** Identifier of the organization that it belongs to. Empty for an organization. */
  organization: string;
  /** Identifier of the item above it. "/" for an organization. */
  parent: string;
  identifier: string;
  /** Path in the package, or an address. Empty for what can't be launched. */
  launch: string;
  /** "sco", empty for an organization, anything else for an asset. */
  scormtype: string;
  title: string;
  sortorder: number;
  extradata?: { element: string; value: string }[];
}

export type AddonModScormOrganization = Pick<AddonModScormScoRecord, 'identifier' | 'title' | 'sortorder'>;

export type AddonModScormDataValue = string | number;

/** Values by element, as "cmi.core.lesson_status". Those without a point are what the site makes of the others. */
export type AddonModScormDataMap = Record<string, AddonModScormDataValue | undefined>;

export interface AddonModScormScoUserData {
  scoid: number;
  /** What was stored. */
  userdata: AddonModScormDataMap;
  /** What the part starts with. */
  defaultdata: AddonModScormDataMap;
}

/** The data of an attempt by the ids of its parts. */
export type AddonModScormUserDataMap = Record<number, AddonModScormScoUserData>;

export interface AddonModScormTrack {
  element: string;
  value: AddonModScormDataValue;
}

/** What the user may do. Empty on sites that don't say. */
export interface AddonModScormAccessInfo {
  cansavetrack?: boolean;
  canskipview?: boolean;
  canviewreport?: boolean;
  canviewscores?: boolean;
}

export interface AddonModScormAttemptRef {
  num: number;
  /** Whether it is on the device. */
  offline: boolean;
}

export interface AddonModScormAttemptCount {
  /** Numbers of the attempts that the site has. */
  online: number[];
  /** Numbers of the attempts on the device. */
  offline: number[];
  total: number;
  lastAttempt: AddonModScormAttemptRef;
}

export interface AddonModScormAttemptGrade {
  num: number;
  score: number;
  hasCompletedPassedSCO: boolean;
}

export interface AddonModScormAttemptAndMode {
  mode: AddonModScormMode;
  attempt: number;
  newAttempt: boolean;
}

/** An item with what an attempt says of it. What it says nothing of has none of the further fields. */
export interface AddonModScormScoState extends AddonModScormScoRecord {
  isvisible?: boolean;
  /** Whether everything was done that has to come before. */
  prereq?: boolean;
  status?: string;
  /** Name of the element that tells how the user has left the part. */
  exitvar?: string;
  exitvalue?: AddonModScormDataValue;
  scoreraw?: AddonModScormDataValue;
}

export interface AddonModScormStatusIcon {
  icon: string;
  description: string;
}

/** A line of the table of contents. */
export interface AddonModScormTocEntry extends AddonModScormScoState {
  children: AddonModScormTocEntry[];
  /** How deep it stands, from 0. */
  level: number;
  icon?: AddonModScormStatusIcon;
  incomplete?: boolean;
}

export interface AddonModScormPlayEventData {
  scormId: number;
  scoId: number;
  attempt: number;
}

/** What a link to the player asks for. */
export interface AddonModScormAutoPlayData {
  mode?: string;
  newAttempt?: boolean;
  organizationId?: string;
  scoId?: number;
}

export interface AddonModScormSyncResult {
  warnings: string[];
  /** Whether the site now has an attempt finished that it did not have before. */
  attemptFinished: boolean;
  updated: boolean;
}

export interface AddonModScormAutoSyncData extends AddonModScormSyncResult {
  scormId: number;
}

// What the site answers.

export interface AddonModScormGetScormsByCoursesWSResponse {
  scorms: AddonModScormRecord[];
  options?: { name: string; value: string }[];
  warnings?: { item?: string; itemid?: number; warningcode: string; message: string }[];
}

export interface AddonModScormGetScormUserDataWSResponse {
  data: { scoid: number; userdata: AddonModScormTrack[]; defaultdata: AddonModScormTrack[] }[];
}
