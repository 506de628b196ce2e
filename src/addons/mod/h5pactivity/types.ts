import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import type { AddonModH5PActivityGradeMethod } from './constants';

/** An activity, with the settings of the site, which win over its own. */
export interface AddonModH5PActivityData {
  id: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** Id of the course module. */
  coursemodule: number;
  /** Id of the context, by which results name the activity. */
  context: number;
  /** Bits. */
  displayoptions: number;
  enabletracking: number;
  grademethod: AddonModH5PActivityGradeMethod;
  enablesavestate?: number;
  /** In seconds. */
  savestatefreq?: number;
  package: CoreWSFile[];
  /** The package as the site has made it ready for the app. */
  deployedfile?: CoreWSFile;
}

export interface AddonModH5PActivityAccessInfo {
  /** Whether the user sees the attempts of everybody. */
  canreviewattempts?: boolean;
  /** Whether attempts of the user count. */
  cansubmit?: boolean;
}

/** With times in milliseconds, once the service has formatted it. */
export interface AddonModH5PActivityAttempt {
  id: number;
  userid: number;
  /** Its number among those of the user. */
  attempt: number;
  timecreated: number;
  timemodified: number;
  rawscore: number;
  maxscore: number;
  /** In seconds. */
  duration?: number;
  completion?: number;
  /** 1 or 0, or null when nobody knows. */
  success?: number | null;
  durationReadable?: string;
  durationCompact?: string;
}

export interface AddonModH5PActivityResultAnswer {
  answer?: string;
  correct?: boolean;
  incorrect?: boolean;
  text?: boolean;
  checked?: boolean;
  pass?: boolean;
  fail?: boolean;
}

export interface AddonModH5PActivityResultOption {
  /** HTML. */
  description: string;
  correctanswer?: AddonModH5PActivityResultAnswer;
  useranswer?: AddonModH5PActivityResultAnswer;
}

/** What somebody has done in one part of a content. */
export interface AddonModH5PActivityResult {
  id: number;
  timecreated: number;
  interactiontype: string;
  /** HTML. */
  description: string;
  /** HTML. */
  content?: string;
  /** Whether the site can show what was answered. */
  track?: boolean;
  optionslabel?: string;
  correctlabel?: string;
  answerlabel?: string;
  options?: AddonModH5PActivityResultOption[];
  rawscore: number;
  maxscore: number;
}

export type AddonModH5PActivityAttemptResults = AddonModH5PActivityAttempt & { results?: AddonModH5PActivityResult[] };

export interface AddonModH5PActivityUserAttempts {
  userid: number;
  attempts: AddonModH5PActivityAttempt[];
  /** Those that give the grade, with what the site calls them. */
  scored?: { title: string; attempts: AddonModH5PActivityAttempt[] };
}

export interface AddonModH5PActivityUsersPage {
  canLoadMore: boolean;
  users: AddonModH5PActivityUserAttempts[];
}

export interface AddonModH5PActivityResultsAnswer {
  activityid: number;
  attempts: AddonModH5PActivityAttemptResults[];
  warnings?: CoreWSExternalWarning[];
}
