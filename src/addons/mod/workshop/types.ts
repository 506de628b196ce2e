import type { CoreEventSiteData } from '@/core/singletons/events';
import type { CoreFileEntry } from '@/core/services/file-helper';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreGradesMenuItem } from '@/core/features/grades/types';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { CoreWSExternalFile, CoreWSExternalWarning } from '@/core/services/ws/types';
import type {
  ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED,
  ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
  AddonModWorkshopAssessmentMode,
  AddonModWorkshopExampleMode,
  AddonModWorkshopOverallFeedbackMode,
  AddonModWorkshopPhase,
  AddonModWorkshopSubmissionType,
} from './constants';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED]: CoreEventSiteData & { workshopId: number; submissionId?: number };
    [ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED]: CoreEventSiteData & {
      workshopId: number;
      assessmentId: number;
      userId: number;
    };
    [ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED]: CoreEventSiteData;
    [ADDON_MOD_WORKSHOP_AUTO_SYNCED]: CoreEventSiteData & { workshopId: number; warnings: string[] };
  }
}

/** How to read from a site. */
export interface AddonModWorkshopReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModWorkshopUserOptions extends AddonModWorkshopReadOptions {
  userId?: number;
}

export interface AddonModWorkshopSubmissionsOptions extends AddonModWorkshopUserOptions {
  groupId?: number;
}

export interface AddonModWorkshopReportOptions extends AddonModWorkshopReadOptions {
  groupId?: number;
  page?: number;
  perPage?: number;
}

export interface AddonModWorkshopFormOptions extends AddonModWorkshopReadOptions {
  mode?: AddonModWorkshopAssessmentMode;
}

export interface AddonModWorkshopWorkshop {
  id: number;
  course: number;
  coursemodule: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSExternalFile[];
  phase: AddonModWorkshopPhase;
  /** Name of the way in which work is graded. */
  strategy?: string;
  useexamples?: boolean;
  examplesmode?: AddonModWorkshopExampleMode;
  submissiontypetext?: AddonModWorkshopSubmissionType;
  submissiontypefile?: AddonModWorkshopSubmissionType;
  /** How many files a submission can have. */
  nattachments?: number;
  maxbytes?: number;
  submissionfiletypes?: string;
  overallfeedbackmode?: AddonModWorkshopOverallFeedbackMode;
  overallfeedbackfiles?: number;
  overallfeedbackmaxbytes?: number;
  /** The best grade for a submission, and for the assessments of a user. */
  grade?: number;
  gradinggrade?: number;
  gradedecimals?: number;
  conclusion?: string;
  instructauthors?: string;
  instructauthorsfiles?: CoreWSExternalFile[];
  instructreviewers?: string;
  instructreviewersfiles?: CoreWSExternalFile[];
}

/** What the user may do now. */
export interface AddonModWorkshopAccess {
  cansubmit?: boolean;
  canviewallsubmissions?: boolean;
  canviewpublishedsubmissions?: boolean;
  canpublishsubmissions?: boolean;
  canviewallassessments?: boolean;
  canswitchphase?: boolean;
  canmanageexamples?: boolean;
  canallocate?: boolean;
  canoverridegrades?: boolean;
  candeletesubmissions?: boolean;
  creatingsubmissionallowed?: boolean;
  modifyingsubmissionallowed?: boolean;
  assessingallowed?: boolean;
}

export interface AddonModWorkshopPhaseTask {
  code: string;
  title: string;
  link?: string;
  /** HTML. */
  details?: string;
  /** Nothing while it is to be done, the empty text when it was missed, "info", or "1" when it is done. */
  completed?: string | number | boolean | null;
}

export interface AddonModWorkshopPhaseData {
  code: AddonModWorkshopPhase;
  title: string;
  tasks: AddonModWorkshopPhaseTask[];
  actions: { type?: string; label?: string; url?: string; method?: string }[];
  /** Address that makes it the current phase. */
  switchUrl?: string;
}

/** The phases by their codes. */
export type AddonModWorkshopPhases = Record<number, AddonModWorkshopPhaseData>;

type Grade = string | number | null;

/** What somebody hands in. */
export interface AddonModWorkshopWork {
  title: string;
  content?: string;
  files: CoreFileEntry[];
}

export interface AddonModWorkshopSubmission {
  /** 0 for one that only the device has, or that is none. */
  id: number;
  workshopid: number;
  example: boolean;
  authorid: number;
  /** In seconds. */
  timecreated: number;
  timemodified: number;
  title: string;
  content?: string;
  contenttrust: number;
  attachment: number;
  contentfiles?: CoreWSExternalFile[];
  attachmentfiles?: CoreFileEntry[];
  grade?: Grade;
  /** The grade that a teacher has given in place of it. */
  gradeover?: Grade;
  gradeoverby?: number | null;
  /** What the author got for assessing. */
  gradinggrade?: Grade;
  published?: boolean | number;
  late?: number;
  feedbackauthor?: string;
}

/** A submission as pages show it: with what else is known of it, and with what waits on the device. */
export interface AddonModWorkshopSubmissionData extends AddonModWorkshopSubmission {
  courseid?: number;
  /** Whether a change of it waits. */
  offline?: boolean;
  /** Whether its deletion waits. */
  deleted?: boolean;
  reviewedby?: AddonModWorkshopAssessment[];
  reviewerof?: AddonModWorkshopAssessment[];
  /** How many of the assessments are done, and how many there are; only while people assess. */
  reviewedbydone?: number;
  reviewedbycount?: number;
  reviewerofdone?: number;
  reviewerofcount?: number;
}

export interface AddonModWorkshopAssessment {
  id: number;
  submissionid: number;
  reviewerid: number;
  weight?: number;
  /** In per cent, until `realGradeValue` has made texts of them. */
  grade?: Grade;
  gradinggrade?: Grade;
  gradinggradeover?: Grade;
  gradinggradeoverby?: number | null;
  feedbackauthor?: string;
  feedbackreviewer?: string;
  feedbackattachmentfiles?: CoreFileEntry[];
  feedbackcontentfiles?: CoreWSExternalFile[];
  /** In seconds. */
  timecreated?: number;
  timemodified?: number;

  // What the app adds.
  submission?: AddonModWorkshopSubmissionData;
  form?: AddonModWorkshopAssessmentForm;
  strategy?: string;
  offline?: boolean;
  /** Whether the site has got it, but has not told the grade yet. */
  isSent?: boolean;
  /** Whether it is that of the user who looks at it. */
  ownAssessment?: boolean;
}

export interface AddonModWorkshopGrades {
  submissionlongstrgrade?: string;
  assessmentlongstrgrade?: string;
}

export interface AddonModWorkshopReportReviewer {
  userid: number;
  assessmentid: number;
  submissionid: number;
  grade: Grade;
  gradinggrade: Grade;
  gradinggradeover: Grade;
  weight: number;
}

export interface AddonModWorkshopReportRow {
  userid: number;
  submissionid?: number | null;
  submissiontitle?: string | null;
  submissionmodified?: number | null;
  submissiongrade?: Grade;
  submissiongradeover?: Grade;
  submissiongradeoverby?: number | null;
  submissionpublished?: boolean | number | null;
  gradinggrade?: Grade;
  reviewedby?: AddonModWorkshopReportReviewer[];
  reviewerof?: AddonModWorkshopReportReviewer[];
}

export interface AddonModWorkshopReport {
  grades?: AddonModWorkshopReportRow[];
  totalcount: number;
}

export interface AddonModWorkshopFormField {
  name: string;
  value: string;
}

/** One criterion of an assessment form, or what was chosen for it. Each way of grading has members of its own. */
export interface AddonModWorkshopDimension {
  /** Begins with 1. */
  number: number;
  description?: string;
  dimensionid?: string | number;
  gradeid?: string | number;
  grade?: string | number;
  peercomment?: string;
  chosenlevelid?: string | number;
  /** The two answers, in words. */
  grade0?: string;
  grade1?: string;
  /** The levels of a rubric. */
  fields?: AddonModWorkshopDimensionLevel[];
  /** Set by the handler of the way of grading, as the next one. */
  dimtitle?: string;
  grades?: CoreGradesMenuItem[];
}

export interface AddonModWorkshopDimensionLevel {
  number: number;
  levelid?: string | number;
  definition?: string;
}

/** Limits of a criterion. */
export interface AddonModWorkshopDimensionInfo {
  id: number;
  min?: number;
  max?: number;
  weight?: string | number;
  /** Options, separated by commas. */
  scale?: string;
  scaleid?: number;
}

/** What reviewers fill in. */
export interface AddonModWorkshopAssessmentForm {
  /** How many criteria count. The site spells it so. */
  dimenssionscount: number;
  descriptionfiles: CoreWSExternalFile[];
  dimensionsinfo: AddonModWorkshopDimensionInfo[];
  warnings?: CoreWSExternalWarning[];
  /** The criteria by their positions, of which some may be missing. */
  fields: AddonModWorkshopDimension[];
  /** What is saved of each. */
  current: AddonModWorkshopDimension[];
  options: Record<string, string>;
}

/** What the user has chosen for a criterion. */
export interface AddonModWorkshopSelectedValue {
  number?: number;
  /** Absent while nothing is chosen. */
  grade?: string | number;
  chosenlevelid?: string | number;
  peercomment?: string;
}

/** What is wrong with an assessment: a message for each field. It is thrown as it is. */
export type AddonModWorkshopFieldErrors = Record<string, string>;

/** An assessment as a site takes it, by the names of its fields. */
export type AddonModWorkshopAssessmentData = Record<string, string | number | CoreFileUploaderStoreFilesResult>;

export interface AddonModWorkshopSyncResult {
  warnings: string[];
  /** Whether something was sent or dropped. */
  updated: boolean;
}
