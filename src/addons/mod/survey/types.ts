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
  /** Questions: 0 for a text, any other number for one of the options. Headings: how their questions are asked. */
  type: number;
  /** Labels, separated by commas. */
  options: string;
  /** Ids of other questions, when this is their heading. Otherwise empty. */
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
  /** Name of the field. Headings have neither this nor a number. */
  name?: string;
  num?: number;
}
