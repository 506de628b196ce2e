import type { CoreWSFile } from '@/core/services/file-helper';

export interface AddonModSurveySurvey {
  id: number;
  /** Id of the course module. */
  coursemodule: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** Whether the user has answered. */
  surveydone?: boolean | number;
}

export interface AddonModSurveyQuestion {
  id: number;
  /** Plain text. */
  text: string;
  intro: string;
  /** 0: a text; above: one of the options. Of headings: which variants of their questions are asked. */
  type: number;
  /** Labels, separated by commas. */
  options: string;
  /** Not empty: the question is the heading of others. */
  multi: string;
  /** Id of the heading above, or 0. */
  parent: number;
}

export interface AddonModSurveyAnswer {
  /** Name of the field. */
  key: string;
  value: string;
}

/** A question as the form shows it. */
export interface AddonModSurveyFormattedQuestion extends AddonModSurveyQuestion {
  multiArray: string[];
  optionsArray: string[];
  required?: boolean;
  /** Of the field. Headings have none, nor a number. */
  name?: string;
  num?: number;
}
