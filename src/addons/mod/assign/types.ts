import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { CoreWSExternalFile, CoreWSExternalWarning } from '@/core/services/ws/types';

// Times are in seconds.

export interface AddonModAssignReadOptions {
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModAssignSubmissionStatusOptions extends AddonModAssignReadOptions {
  /** The user of the site by default. */
  userId?: number;
  groupId?: number;
  /** Whether `userId` stands for somebody whose name is hidden. */
  isBlind?: boolean;
  /** False for texts as they were written, without the site's filters. Such an answer is not stored. */
  filter?: boolean;
}

export type AddonModAssignPluginSubtype = 'assignsubmission' | 'assignfeedback';

/** One setting of a plugin. */
export interface AddonModAssignConfig {
  plugin: string;
  subtype: AddonModAssignPluginSubtype;
  name: string;
  value: string;
}

export type AddonModAssignPluginConfig = Record<string, string>;

/** An element of the answer of "mod_assign_get_assignments". */
export interface AddonModAssignAssign {
  id: number;
  cmid: number;
  course: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  introattachments?: CoreWSFile[];
  activityattachments?: CoreWSFile[];
  allowsubmissionsfromdate: number;
  duedate: number;
  cutoffdate: number;
  /** 0 for none. */
  timelimit?: number;
  /** -1 for any number. */
  maxattempts: number;
  attemptreopenmethod: string;
  /** Whether work stays a draft until the user submits it. */
  submissiondrafts: number;
  requiresubmissionstatement: number;
  /** HTML. */
  submissionstatement?: string;
  /** Whether the members of a group hand in one submission together. */
  teamsubmission: number;
  preventsubmissionnotingroup: number;
  blindmarking: number;
  revealidentities: number;
  markingworkflow: number;
  /** Whether only people who work on a submission get the attached files. */
  submissionattachments?: number;
  configs: AddonModAssignConfig[];
}

export interface AddonModAssignPlugin {
  /** Such as "onlinetext". */
  type: string;
  name: string;
  fileareas?: { area: string; files?: CoreWSExternalFile[] }[];
  editorfields?: { name: string; description: string; text: string; format: number }[];
}

export interface AddonModAssignSubmission {
  /** 0 when there is none yet. */
  id: number;
  /** 0 when it is the submission of a group. */
  userid: number;
  attemptnumber: number;
  timecreated: number;
  timemodified: number;
  /** When the time of a timed attempt began to run. */
  timestarted?: number | null;
  status: string;
  groupid: number;
  gradingstatus?: string;
  plugins?: AddonModAssignPlugin[];
}

export interface AddonModAssignLastAttempt {
  submission?: AddonModAssignSubmission;
  teamsubmission?: AddonModAssignSubmission;
  submissiongroup?: number | null;
  /** Added by the app. */
  submissiongroupname?: string;
  submissiongroupmemberswhoneedtosubmit?: number[];
  usergroups?: number[];
  submissionsenabled: boolean;
  locked: boolean;
  canedit: boolean;
  caneditowner?: boolean;
  cansubmit: boolean;
  extensionduedate?: number | null;
  gradingstatus: string;
}

export interface AddonModAssignFeedback {
  /** When a new attempt has begun, this is still the grade of the one before. */
  grade?: { userid?: number; grade?: string; grader?: number; timemodified?: number; attemptnumber?: number };
  /** HTML. */
  gradefordisplay: string;
  gradeddate: number;
  plugins?: AddonModAssignPlugin[];
  /** Added by the app: whether the display holds a grade in several parts. */
  advancedgrade?: boolean;
}

export interface AddonModAssignGradingSummary {
  participantcount: number;
  submissiondraftscount: number;
  submissionssubmittedcount: number;
  submissionsneedgradingcount: number;
  submissionsenabled: boolean;
  warnofungroupedusers: string | boolean;
}

export interface AddonModAssignPreviousAttempt {
  attemptnumber: number;
  submission?: AddonModAssignSubmission;
}

/** The answer of "mod_assign_get_submission_status". */
export interface AddonModAssignSubmissionStatus {
  lastattempt?: AddonModAssignLastAttempt;
  feedback?: AddonModAssignFeedback;
  previousattempts?: AddonModAssignPreviousAttempt[];
  /** For teachers only. */
  gradingsummary?: AddonModAssignGradingSummary;
  assignmentdata?: { attachments?: { intro?: CoreWSFile[]; activity?: CoreWSFile[] }; activity?: string };
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModAssignGrade {
  userid: number;
  /** A number as text; below 0 for none. */
  grade: string;
  timemodified: number;
  grader?: number;
  attemptnumber?: number;
}

export interface AddonModAssignParticipant {
  /** Id of the user, or a number that hides who it is. */
  id: number;
  fullname?: string;
  profileimageurl?: string;
  groupid?: number;
  groupname?: string;
  groups?: { id: number; name: string }[];
  submitted: boolean;
}

/** A submission, with the person or group that it belongs to. */
export interface AddonModAssignSubmissionFormatted extends Omit<AddonModAssignSubmission, 'userid'> {
  userid?: number;
  /** The participant's id, hidden or not. */
  submitid: number;
  blindid?: number;
  userfullname?: string;
  userprofileimageurl?: string;
  manyGroups: boolean;
  noGroups: boolean;
  groupname?: string;
}

/** A submission as lists show it. */
export interface AddonModAssignSubmissionForList extends AddonModAssignSubmissionFormatted {
  needsGrading?: boolean;
  statusColor: string;
  statusTranslated: string;
  gradingColor: string;
  gradingStatusTranslationId: string;
}

/** What plugins send with a submission or a grade, by the names of the site's form fields. */
export type AddonModAssignPluginData = Record<string, unknown>;

/** The values of a form by the names of its fields. */
export type AddonModAssignInputData = Record<string, unknown>;

/** The text of an editor as the site takes it. */
export interface AddonModAssignEditorData {
  text: string;
  format: number;
  /** Id of the draft area with the files of the text. */
  itemid?: number;
}

export interface AddonModAssignSyncResult {
  warnings: string[];
  updated: boolean;
  /** Users whose grades were not sent, as a teacher is working on them. */
  gradesBlocked: number[];
}

export interface AddonModAssignSubmissionSavedEventData {
  assignmentId: number;
  submissionId: number;
  /** The user who has handed in or graded the work. */
  userId: number;
}

export interface AddonModAssignSyncedEventData {
  assignId: number;
  warnings: string[];
  gradesBlocked: number[];
  /** The page that has asked for the sync. */
  context?: 'submission' | 'submission-list';
  submitId?: number;
}
