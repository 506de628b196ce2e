import type { CoreWSFile } from '@/core/services/file-helper';
import type { AddonModChoiceShowResults } from './constants';

export interface AddonModChoiceChoice {
  id: number;
  /** Id of the course module. */
  coursemodule: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** Whether the results show the names of people. */
  publish?: boolean | number;
  showresults: AddonModChoiceShowResults;
  allowupdate?: boolean;
  allowmultiple?: boolean;
  /** Whether each option takes a limited number of answers. */
  limitanswers?: boolean;
  /** Whether people see how many have chosen an option, and how many can. */
  showavailable?: boolean;
  /** In seconds; 0 for never. */
  timeopen?: number;
  timeclose?: number;
}

export interface AddonModChoiceOption {
  id: number;
  /** HTML. */
  text: string;
  maxanswers: number;
  countanswers: number;
  /** Whether the user has chosen it. */
  checked: boolean;
  /** Whether the option can't be chosen now. */
  disabled: boolean;
}

export interface AddonModChoiceResult {
  id: number;
  /** HTML. */
  text: string;
  maxanswer: number;
  numberofuser: number;
  percentageamount: number;
  userresponses: { userid?: number; fullname?: string; profileimageurl?: string }[];
}
