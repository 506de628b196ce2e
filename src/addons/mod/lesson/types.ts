import type { CoreSitesReadOptions } from '@/core/services/sites/types';
import type { CoreWSExternalFile, CoreWSExternalWarning } from '@/core/services/ws/types';

// What the site sends.

export interface AddonModLessonLessonWSData {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSExternalFile[];
  /** Whether each answer has a score of its own. */
  custom?: boolean;
  /** How many questions a user should answer. */
  minquestions?: number;
  /** The best possible grade; 0 for a lesson without grades. */
  grade?: number;
  /** Attempts at each question; 0 for as many as one likes. */
  maxattempts?: number;
  /** Whether the lesson can be taken again. */
  retake?: boolean;
  /** Whether a question can be tried again after a wrong answer. */
  review?: boolean;
  /** Whether answers without a response get a general one. */
  feedback?: boolean;
  /** In seconds; 0 for none. */
  timelimit?: number;
  /** Whether people can go through their answers at the end. */
  modattempts?: boolean;
  progressbar?: boolean;
  /** Whether to tell the score after each page. The site only says so to those who may enter. */
  ongoing?: boolean;
  allowofflineattempts?: boolean;
  mediafiles?: CoreWSExternalFile[];
  mediawidth?: number;
  mediaheight?: number;
  slideshow?: boolean;
}

export interface AddonModLessonPreventAccessReason {
  reason: string;
  message: string;
}

export interface AddonModLessonGetAccessInformationWSResponse {
  canmanage: boolean;
  canviewreports: boolean;
  /** Retakes that the user has finished, and so the number of the one that goes on. */
  attemptscount: number;
  firstpageid: number;
  lastpageseen: number;
  leftduringtimedsession: boolean;
  preventaccessreasons: AddonModLessonPreventAccessReason[];
}

export interface AddonModLessonPageWSData {
  id: number;
  /** 0 after the last page. */
  nextpageid: number;
  /** See `AddonModLessonPageSubtypes`. */
  qtype: number;
  /** Whether a question takes several answers. */
  qoption: boolean;
  /** See `AddonModLessonPageTypes`. */
  type: number;
  title?: string;
  contents?: string;
  display?: boolean;
  displayinmenublock?: boolean;
}

export interface AddonModLessonPageEntry {
  page: AddonModLessonPageWSData;
  /** Where its answers lead. */
  jumps: number[];
  /** In bytes. */
  filessizetotal: number;
}

/** An answer of a page: a choice, a text to type, a pair to match, or a button. */
export interface AddonModLessonPageAnswer {
  id: number;
  jumpto?: number;
  score?: number;
  answer?: string;
  response?: string;
  answerfiles?: CoreWSExternalFile[];
  responsefiles?: CoreWSExternalFile[];
  /** Added where answers of several pages come together. */
  pageid?: number;
}

export interface AddonModLessonMessage {
  message: string;
}

export interface AddonModLessonGetPageDataWSResponse {
  page?: AddonModLessonPageWSData;
  /** -9 when the lesson is over. */
  newpageid: number;
  /** The page as HTML, with its form. */
  pagecontent?: string;
  ongoingscore: string;
  /** Percentage. */
  progress: number;
  displaymenu: boolean;
  messages: AddonModLessonMessage[];
  answers: AddonModLessonPageAnswer[];
  contentfiles: CoreWSExternalFile[];
}

export interface AddonModLessonPossibleJump {
  pageid: number;
  jumpto: number;
  /** The page to which it leads. */
  calculatedjump: number;
}

/** By page, then by jump. */
export type AddonModLessonPossibleJumps = Record<number, Record<number, AddonModLessonPossibleJump>>;

/** The pages of a lesson by id. */
export type AddonModLessonPageIndex = Record<number, AddonModLessonPageWSData>;

export interface AddonModLessonQuestionAttempt {
  pageid: number;
  answerid: number;
  correct: boolean;
  useranswer: unknown;
  /** In seconds. */
  timeseen: number;
}

export interface AddonModLessonContentPageView {
  pageid: number;
  /** In seconds. */
  timeseen: number;
}

export interface AddonModLessonTimer {
  /** In seconds. */
  starttime: number;
}

export interface AddonModLessonAttemptOverview {
  /** The number of the retake, from 0 on. */
  try: number;
  grade: number | null;
  /** In seconds, as the next one. */
  timestart: number;
  timeend: number;
  end: number;
}

export interface AddonModLessonStudentOverview {
  id: number;
  fullname: string;
  bestgrade: number;
  attempts: AddonModLessonAttemptOverview[];
}

export interface AddonModLessonRetakesOverview {
  lessonscored: boolean;
  numofattempts: number;
  avescore: number | null;
  highscore: number | null;
  lowscore: number | null;
  /** In seconds, as the other times. The time of all retakes together. */
  avetime: number | null;
  hightime: number | null;
  lowtime: number | null;
  students?: AddonModLessonStudentOverview[];
}

export interface AddonModLessonAnswerPageWSData {
  page?: AddonModLessonPageWSData;
  title: string;
  contents: string;
  /** The name of its type. */
  qtype: string;
  /** Whether the user has not been there. */
  grayout: number;
  answerdata?: {
    score: string;
    response: string;
    /** Pairs of an answer and its statistics, both as HTML. */
    answers?: string[][];
  };
}

export interface AddonModLessonGetUserAttemptWSResponse {
  answerpages: AddonModLessonAnswerPageWSData[];
  userstats: {
    grade: number;
    /** In seconds, as the next one. */
    completed: number;
    timetotake: number;
    gradeinfo?: { earned: number; total: number };
  };
}

export interface AddonModLessonLaunchAttemptWSResponse {
  messages: AddonModLessonMessage[];
}

/** What becomes of an answer. */
export interface AddonModLessonProcessPageWSResponse {
  newpageid: number;
  /** Whether to go on at once, as there was nothing to answer. */
  inmediatejump?: boolean;
  /** Whether to go on at once, as there is nothing to say. */
  nodefaultresponse?: boolean;
  feedback?: string;
  messages?: AddonModLessonMessage[];
  correctanswer?: boolean;
  noanswer?: boolean;
  isessayquestion?: boolean;
  attemptsremaining?: number;
  maxattemptsreached?: boolean;
  reviewmode?: boolean;
  ongoingscore?: string;
}

export interface AddonModLessonEOLItem {
  name: string;
  value: unknown;
  message: string;
}

export interface AddonModLessonFinishAttemptWSResponse {
  data: AddonModLessonEOLItem[];
  messages: AddonModLessonMessage[];
  warnings?: CoreWSExternalWarning[];
}

// What the app makes of it.

/** What there is to say at the end of a lesson, by name. */
export type AddonModLessonEOLData = Partial<Record<string, AddonModLessonEOLItem>>;

export interface AddonModLessonFinishRetakeResponse {
  data: AddonModLessonEOLData;
  messages: AddonModLessonMessage[];
  warnings?: CoreWSExternalWarning[];
}

/** The fields of a page's form by name. */
export type AddonModLessonFormData = Record<string, unknown>;

/** How an answer was judged on the device. */
export interface AddonModLessonAnswerCheck {
  inmediatejump: boolean;
  /** A page or a jump; 0 for this page. */
  newpageid: number;
  answerid: number;
  /** What is stored with the attempt. */
  userresponse: unknown;
  noanswer: boolean;
  correctanswer: boolean;
  isessayquestion: boolean;
  response: string;
  studentanswer: string;
  /** 1 for HTML, when not set. */
  studentanswerformat?: number;
}

/** The answer of the site, or of the device in its place. */
export interface AddonModLessonProcessPageResponse extends AddonModLessonProcessPageWSResponse {
  /** Whether the site has the answer. */
  sent: boolean;
}

export interface AddonModLessonGrade {
  /** Questions that were answered. */
  nquestions: number;
  attempts: number;
  total: number;
  earned: number;
  /** Percentage. */
  grade: number;
  /** Essays, which somebody has to grade. */
  nmanual: number;
  manualpoints: number;
}

/** What was done at a page on the device, for the site to learn. */
export interface AddonModLessonPageAttempt {
  lessonid: number;
  retake: number;
  pageid: number;
  /** In seconds, by the clock of the site. */
  timemodified: number;
  courseid: number;
  data: AddonModLessonFormData | null;
  type: number;
  /** The page to which it has led. */
  newpageid: number;
  correct: number;
  answerid: number | null;
  useranswer: unknown;
  /** When it was sent without an answer of the site, which may have it. */
  sentat?: number | null;
  /** How many answers to the same page the site had before. */
  sentafter?: number | null;
}

/** The overview of a student's retakes, with a picture. */
export interface AddonModLessonStudent extends AddonModLessonStudentOverview {
  profileimageurl?: string;
}

export interface AddonModLessonDataSentData {
  lessonId: number;
  type: 'launch' | 'process' | 'finish';
  courseId?: number;
  outOfTime?: boolean;
  review?: boolean;
}

export interface AddonModLessonAutoSyncData {
  lessonId: number;
  warnings: string[];
}

export interface AddonModLessonSyncResult {
  warnings: string[];
  /** Whether something was sent, or dropped because the site has refused it. */
  updated: boolean;
  courseId?: number;
  /** What the site has said at the end, when the sync has finished a retake. */
  finished?: AddonModLessonFinishRetakeResponse;
}

/** What opens a lesson. */
export interface AddonModLessonPasswordData {
  accessInfo: AddonModLessonGetAccessInformationWSResponse;
  /** Absent when it needs none, as the next one. */
  password?: string;
  lesson?: AddonModLessonLessonWSData;
}

export interface AddonModLessonReadOptions extends CoreSitesReadOptions {
  cmId?: number;
}

export interface AddonModLessonPasswordOptions extends AddonModLessonReadOptions {
  password?: string;
}

export interface AddonModLessonUserOptions extends AddonModLessonReadOptions {
  /** Default: the site's own. */
  userId?: number;
}

export interface AddonModLessonAttemptsOptions extends AddonModLessonUserOptions {
  /** Whether only correct answers count. */
  correct?: boolean;
  pageId?: number;
}

export interface AddonModLessonPageDataOptions extends AddonModLessonPasswordOptions {
  /** Whether the user goes through a finished retake. */
  review?: boolean;
  includeContents?: boolean;
  /** Whether to work out what only the device knows. This needs the next two. */
  includeOfflineData?: boolean;
  accessInfo?: AddonModLessonGetAccessInformationWSResponse;
  jumps?: AddonModLessonPossibleJumps;
}

export interface AddonModLessonProcessPageOptions {
  password?: string;
  review?: boolean;
  offline?: boolean;
  accessInfo?: AddonModLessonGetAccessInformationWSResponse;
  jumps?: AddonModLessonPossibleJumps;
  siteId?: string;
  /** When the same was sent without an answer of the site, in seconds. */
  sentAt?: number;
}

export interface AddonModLessonFinishRetakeOptions {
  password?: string;
  outOfTime?: boolean;
  review?: boolean;
  offline?: boolean;
  accessInfo?: AddonModLessonGetAccessInformationWSResponse;
  siteId?: string;
  /** When the end was sent without an answer of the site, in seconds. */
  sentAt?: number;
}

export interface AddonModLessonGradeOptions extends AddonModLessonPasswordOptions {
  pageIndex?: AddonModLessonPageIndex;
  userId?: number;
  review?: boolean;
}
