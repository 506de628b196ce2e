import type { CoreUserBasicData } from '@/core/features/user/services/user-delegate';

// What sites send, as far as the app reads it. Names and descriptions are HTML, times are in seconds.

/** What somebody wants to learn. */
export interface AddonCompetencyPlan {
  id: number;
  name: string;
  description?: string;
  /** Whose plan it is. */
  userid: number;
  status: number;
  /** 0 for none. */
  duedate: number;
  /** What the plan was made from. */
  template?: { shortname: string };
  /** Its page on the site: only with the competencies of a course. */
  url?: string;
  /** Added by the app. */
  statusname?: string;
}

export interface AddonCompetencyCompetency {
  id: number;
  shortname: string;
  idnumber: string;
  description: string;
}

interface AddonCompetencyPathNode {
  id: number;
  name: string;
}

/** Where a competency stands in its framework. */
export interface AddonCompetencyPath {
  framework: AddonCompetencyPathNode;
  /** From the top down. */
  ancestors: AddonCompetencyPathNode[];
  /** Where the pages of the feature are on the site. */
  pluginbaseurl: string;
  pagecontextid: number;
  /** Whether the user may look at the others. */
  showlinks: boolean;
}

export interface AddonCompetencySummary {
  competency: AddonCompetencyCompetency;
  comppath: AddonCompetencyPath;
  hasrelatedcompetencies: boolean;
  relatedcompetencies: AddonCompetencyCompetency[];
}

/** How well somebody masters a competency: in general, in a course, or when a plan was completed. */
export interface AddonCompetencyUserCompetency {
  userid: number;
  /** Of the review. */
  status?: number;
  proficiency: boolean | null;
  /** Absent or empty while there is no rating. */
  gradename?: string;
  /** Added by the app. */
  statusname?: string;
}

/** Why somebody has a rating. */
export interface AddonCompetencyEvidence {
  id: number;
  /** Who has caused it. Absent if it came about automatically. */
  actionuser?: CoreUserBasicData | null;
  timemodified: number;
  gradename?: string;
  description: string;
  /** Last part of the key of the text that describes it, and what to put into that. */
  descidentifier?: string | null;
  desca?: unknown;
  note?: string | null;
}

export interface AddonCompetencyUserCompetencySummary {
  user: CoreUserBasicData;
  usercompetency?: AddonCompetencyUserCompetency;
  usercompetencyplan?: AddonCompetencyUserCompetency;
  usercompetencycourse?: AddonCompetencyUserCompetency;
  evidence: AddonCompetencyEvidence[];
  competency: AddonCompetencySummary;
}

/** An activity in which a competency can be shown. */
export interface AddonCompetencyCourseModule {
  id: number;
  name: string;
  url: string;
  iconurl?: string;
}

export interface AddonCompetencyDataForPlanPageCompetency {
  competency: AddonCompetencyCompetency;
  usercompetency?: AddonCompetencyUserCompetency;
  /** As it was when the plan was completed. */
  usercompetencyplan?: AddonCompetencyUserCompetency;
}

export interface AddonCompetencyDataForPlanPage {
  plan: AddonCompetencyPlan;
  competencies: AddonCompetencyDataForPlanPageCompetency[];
  competencycount: number;
  proficientcompetencycount: number;
  proficientcompetencypercentage: number;
  proficientcompetencypercentageformatted: string;
}

export interface AddonCompetencyUserCompetencySummaryInPlan {
  usercompetencysummary: AddonCompetencyUserCompetencySummary;
  plan: AddonCompetencyPlan;
}

export interface AddonCompetencyUserCompetencySummaryInCourse {
  usercompetencysummary: AddonCompetencyUserCompetencySummary;
  coursemodules: AddonCompetencyCourseModule[];
}

export interface AddonCompetencyDataForCourseCompetenciesPageCompetency {
  competency: AddonCompetencyCompetency;
  comppath: AddonCompetencyPath;
  /** What happens when the course is completed. */
  ruleoutcomeoptions: { text: string; selected: boolean }[];
  coursemodules: AddonCompetencyCourseModule[];
  plans?: AddonCompetencyPlan[];
  usercompetencycourse?: AddonCompetencyUserCompetency;
}

export interface AddonCompetencyDataForCourseCompetenciesPage {
  competencies: AddonCompetencyDataForCourseCompetenciesPageCompetency[];
  cangradecompetencies: boolean;
  canmanagecoursecompetencies: boolean;
  settings: { pushratingstouserplans: boolean };
  statistics: {
    competencycount: number;
    proficientcompetencycount: number;
    proficientcompetencypercentage: number;
    canbegradedincourse: boolean;
    canmanagecoursecompetencies: boolean;
    leastproficientcount: number;
    leastproficient: AddonCompetencyCompetency[];
  };
}
