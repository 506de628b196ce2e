import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreWSExternalFile, CoreWSExternalWarning } from '@/core/services/ws/types';

export interface AddonModFeedbackFeedback {
  id: number;
  /** Id of the course module. */
  coursemodule: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** In seconds; 0 for never. */
  timeopen?: number;
  timeclose?: number;
  /** Whether people can answer more than once. */
  multiple_submit?: boolean;
  /** Whether the questions are numbered. */
  autonumbering?: boolean;
  /** HTML. */
  page_after_submit?: string;
  pageaftersubmitfiles?: CoreWSFile[];
}

export interface AddonModFeedbackAccess {
  canviewanalysis: boolean;
  cancomplete: boolean;
  cansubmit: boolean;
  canviewreports: boolean;
  canedititems: boolean;
  /** Whether there is nothing to answer. */
  isempty: boolean;
  isopen: boolean;
  isanonymous: boolean;
}

export interface AddonModFeedbackItem {
  id: number;
  /**
   * "label", "info", "numeric", "textfield", "textarea", "multichoice", "multichoicerated", "pagebreak" or "captcha".
   */
  typ: string;
  /** HTML. */
  name: string;
  label?: string;
  /** What it means depends on the type. */
  presentation: string;
  options: string;
  otherdata?: string;
  /** Whether it takes an answer. */
  hasvalue: boolean | number;
  required?: boolean;
  /** Id of the item on whose answer this one depends, or 0. */
  dependitem: number;
  /** The answer to that item after which this one is shown. */
  dependvalue: string;
  itemnumber?: number | false;
  itemfiles?: CoreWSExternalFile[];
  /** The current answer as the site keeps it. */
  rawValue?: string | number;
}

export interface AddonModFeedbackPageItems {
  items: AddonModFeedbackItem[];
  hasprevpage: boolean;
  hasnextpage: boolean;
  warnings?: CoreWSExternalWarning[];
}

/** The answers of a page, by the names of their fields. */
export type AddonModFeedbackResponses = Record<string, string | number>;

/** The result of saving the answers of a page. */
export interface AddonModFeedbackProcessPageResult {
  /** The page to show next. */
  jumpto?: number | null;
  /** Whether the form is finished. */
  completed: boolean;
  /** HTML. */
  completionpagecontents?: string;
  siteaftersubmit?: string;
  /** Whether the answers wait on the device. */
  offline?: boolean;
}

export interface AddonModFeedbackAnswer {
  /** Id of the item. */
  id: number;
  name?: string;
  /** HTML. */
  printval: string;
}

/** A response that is not anonymous. */
export interface AddonModFeedbackNamedAttempt {
  id: number;
  userid: number;
  courseid: number;
  fullname: string;
  timemodified: number;
  responses: AddonModFeedbackAnswer[];
  profileimageurl?: string;
}

export interface AddonModFeedbackAnonymousAttempt {
  id: number;
  courseid?: number;
  number: number;
  responses: AddonModFeedbackAnswer[];
}

export type AddonModFeedbackAttempt = AddonModFeedbackNamedAttempt | AddonModFeedbackAnonymousAttempt;

export interface AddonModFeedbackResponsesAnalysis {
  attempts: AddonModFeedbackNamedAttempt[];
  totalattempts: number;
  anonattempts: AddonModFeedbackAnonymousAttempt[];
  totalanonattempts: number;
}

/** A person who has not answered. */
export interface AddonModFeedbackNonRespondent {
  userid: number;
  courseid: number;
  fullname: string;
  started: boolean;
  profileimageurl?: string;
}

export interface AddonModFeedbackNonRespondents {
  users: AddonModFeedbackNonRespondent[];
  total: number;
}

export interface AddonModFeedbackAnalysis {
  completedcount: number;
  itemscount: number;
  itemsdata: { item: AddonModFeedbackItem; data?: string[] | null }[];
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModFeedbackReadOptions extends CoreCourseReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
}

export interface AddonModFeedbackGroupReadOptions extends AddonModFeedbackReadOptions {
  /** 0 for everybody. */
  groupId?: number;
}

export interface AddonModFeedbackPagedReadOptions extends AddonModFeedbackGroupReadOptions {
  page?: number;
}
