import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import type { AddonModQuizAttemptStates, AddonModQuizMarksDisplay } from './constants';

/** What the access rules of a quiz ask for, by field name. Goes along with every call that is about an attempt. */
export type AddonModQuizPreflightData = Record<string, string | number>;

/** Answers by the names of the fields in the questions' forms. */
export type AddonModQuizAnswers = CoreQuestionAnswerMap;

export interface AddonModQuizReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModQuizUserReadOptions extends AddonModQuizReadOptions {
  /** Default: the site's user. */
  userId?: number;
}

/** A quiz, as "mod_quiz_get_quizzes_by_courses" describes it. Times are in seconds. */
export interface AddonModQuizQuizWSData {
  id: number;
  course: number;
  coursemodule: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** 0 for never. */
  timeclose?: number;
  /** 0 for none. */
  timelimit?: number;
  /** How long an attempt can still be submitted once its time is over. */
  graceperiod?: number;
  /** How many attempts there are; 0 for as many as one likes. */
  attempts?: number;
  grademethod?: number;
  /** The best possible grade. */
  grade?: number;
  /** The best possible sum of marks. */
  sumgrades?: number | null;
  decimalpoints?: number;
  /** -1 for as many as `decimalpoints`. */
  questiondecimalpoints?: number;
  hasfeedback?: number;
  /** 0 for a quiz that is still empty. */
  hasquestions?: number;
  /** "sequential" when there is no way back. */
  navmethod?: string;
  preferredbehaviour?: string;
  allowofflineattempts?: number;
  /** Seconds after which changed answers are saved by themselves; 0 for never. */
  autosaveperiod?: number;
}

/** A quiz with what the pages show of it. */
export interface AddonModQuizQuizData extends AddonModQuizQuizWSData {
  sumGradesFormatted?: string;
  gradeFormatted?: string;
  showAttemptColumn?: boolean;
  showGradeColumn?: boolean;
  showMarkColumn?: boolean;
  showFeedbackColumn?: boolean;
}

export interface AddonModQuizAttemptWSData {
  id: number;
  quiz?: number;
  userid?: number;
  /** 1 for the user's first attempt. */
  attempt?: number;
  /** Id of the use of its questions. */
  uniqueid?: number;
  /** Slots with commas between them; 0 ends a page. */
  layout?: string;
  currentpage?: number;
  preview?: number;
  state?: AddonModQuizAttemptStates;
  timestart?: number;
  timefinish?: number;
  /** Absent until all is graded. */
  sumgrades?: number | null;
}

/** An attempt with what the pages show of it. */
export interface AddonModQuizAttempt extends AddonModQuizAttemptWSData {
  /** Whether the user has finished it on this device, and the site doesn't know. */
  finishedOffline?: boolean;
  rescaledGrade?: string;
  finished?: boolean;
  readableState?: string[];
  readableMark?: string;
  readableGrade?: string;
  highlightGrade?: boolean;
}

export interface AddonModQuizGetQuizzesByCoursesWSResponse {
  quizzes: AddonModQuizQuizWSData[];
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_quiz_get_quiz_access_information". */
export interface AddonModQuizGetQuizAccessInformationWSResponse {
  canattempt: boolean;
  canpreview: boolean;
  canreviewmyattempts: boolean;
  /** What the rules say, for people. */
  accessrules: string[];
  /** Names of the rules, such as "quizaccess_password". */
  activerulenames: string[];
  preventaccessreasons: string[];
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_quiz_get_attempt_access_information". */
export interface AddonModQuizGetAttemptAccessInformationWSResponse {
  /** In seconds. */
  endtime?: number | null;
  /** Whether the user has no attempt left. */
  isfinished: boolean;
  preventnewattemptreasons: string[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizGetQuizRequiredQtypesWSResponse {
  questiontypes: string[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizGetUserAttemptsWSResponse {
  attempts: AddonModQuizAttemptWSData[];
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_quiz_get_user_best_grade". */
export interface AddonModQuizGetUserBestGradeWSResponse {
  hasgrade: boolean;
  grade?: number;
  gradetopass?: number;
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizReviewOptions {
  [name: string]: number | boolean | undefined;
  marks?: AddonModQuizMarksDisplay;
  overallfeedback?: number | boolean;
}

/** What the user may see of finished attempts. */
export interface AddonModQuizCombinedReviewOptions {
  /** For at least one attempt. */
  someoptions: AddonModQuizReviewOptions;
  /** For every attempt. */
  alloptions: AddonModQuizReviewOptions;
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizGetCombinedReviewOptionsWSResponse {
  someoptions: { name: string; value: number }[];
  alloptions: { name: string; value: number }[];
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_quiz_get_quiz_feedback_for_grade". */
export interface AddonModQuizGetQuizFeedbackForGradeWSResponse {
  feedbacktext: string;
  feedbackinlinefiles?: CoreWSFile[];
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_quiz_get_attempt_data": one page of an attempt. */
export interface AddonModQuizGetAttemptDataWSResponse {
  attempt: AddonModQuizAttemptWSData;
  questions: CoreQuestionRecord[];
  /** -1 on the last page. */
  nextpage: number;
  messages?: string[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizGetAttemptSummaryWSResponse {
  questions: CoreQuestionRecord[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizReviewItem {
  id?: string;
  title: string;
  /** HTML. */
  content: string;
}

/** The answer of "mod_quiz_get_attempt_review". */
export interface AddonModQuizGetAttemptReviewWSResponse {
  attempt: AddonModQuizAttemptWSData;
  /** In the quiz's scale; may be empty. */
  grade?: string;
  additionaldata: AddonModQuizReviewItem[];
  questions: CoreQuestionRecord[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizStartAttemptWSResponse {
  attempt: AddonModQuizAttemptWSData;
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModQuizProcessAttemptWSResponse {
  state: AddonModQuizAttemptStates;
  warnings?: CoreWSExternalWarning[];
}

/** What came of sending the attempts at a quiz that were made offline. */
export interface AddonModQuizSyncResult {
  warnings: string[];
  /** Whether the attempt that was open on the site is finished there now. */
  attemptFinished: boolean;
  /** Whether something was sent or dropped. */
  updated: boolean;
}

export interface AddonModQuizAttemptFinishedData {
  quizId: number;
  attemptId: number;
  /** Whether the site knows. */
  synced: boolean;
}

export interface AddonModQuizAutoSyncData {
  quizId: number;
  attemptFinished: boolean;
  warnings: string[];
}
