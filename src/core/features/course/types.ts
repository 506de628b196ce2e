import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import type { CoreCourseCompletionState, CoreCourseCompletionTracking } from './constants';
import type { CoreCourseModuleHandlerData } from './services/course-module-delegate';

// What the site sends

/** A section in the answer of "core_course_get_contents". */
export interface CoreCourseWSSection {
  id: number;
  name: string;
  /** Number of the section in its course; 0 for the general one. */
  section?: number;
  visible?: number;
  /** Whether the user can enter the section. */
  uservisible?: boolean;
  /** 1 when the section lies beyond the number of sections of the course. */
  hiddenbynumsections?: number;
  summary: string;
  summaryformat?: number;
  /** What has to be done to get in, as HTML. */
  availabilityinfo?: string;
  modules: CoreCourseWSModule[];
}

/** An activity or resource in the answer of "core_course_get_contents". */
export interface CoreCourseWSModule {
  /** Id of the course module, which other functions call cmid. */
  id: number;
  /** Id of the activity itself. Labels and the like may have none. */
  instance?: number;
  contextid?: number;
  name: string;
  /** Type of the activity, like "quiz". */
  modname: string;
  modplural: string;
  /** Address of the site's icon. */
  modicon: string;
  /** Address of the activity's page; absent when it has none. */
  url?: string;
  description?: string;
  visible?: number;
  uservisible?: boolean;
  visibleoncoursepage?: number;
  availabilityinfo?: string;
  indent: number;
  noviewlink?: boolean;
  /** HTML to show after the link to the activity. */
  afterlink?: string;
  /** JSON text whose meaning depends on the type. */
  customdata?: string;
  groupmode?: number;
  dates?: CoreCourseModuleDate[];
  completion?: CoreCourseCompletionTracking;
  completiondata?: CoreCourseWSModuleCompletionData;
  contentsinfo?: CoreCourseModuleContentsInfo;
  /** Only when contents were asked for. */
  contents?: CoreCourseModuleContentFile[];
}

/** A date that matters in an activity, such as the one when it closes. */
export interface CoreCourseModuleDate {
  /** What the date is, such as "timeclose". Without it, nobody can be reminded. */
  dataid?: string;
  label: string;
  /** In seconds. */
  timestamp: number;
  /** In seconds; the start of the course when dates are relative to it. */
  relativeto?: number;
}

export interface CoreCourseModuleContentsInfo {
  filescount?: number;
  /** In bytes. */
  filessize: number;
  /** In seconds. */
  lastmodified: number;
  mimetypes: string[];
  repositorytype?: string;
}

/** A file, folder or address among the contents of a resource. */
export interface CoreCourseModuleContentFile extends CoreWSFile {
  /** "file", "url" or "content". */
  type: string;
  filename: string;
  filepath: string;
  filesize: number;
  fileurl: string;
  timecreated: number;
  timemodified: number;
  sortorder: number;
  userid: number;
  author: string;
  license: string;
  content?: string;
}

export interface CoreCourseWSModuleCompletionData {
  state: CoreCourseCompletionState;
  /** In seconds; 0 for never. */
  timecompleted: number;
  /** User id of somebody who has set the state by hand. */
  overrideby?: number | null;
  /** Whether the availability of something else depends on it. */
  valueused?: boolean;
  hascompletion?: boolean;
  isautomatic?: boolean;
  istrackeduser?: boolean;
  uservisible?: boolean;
  details?: CoreCourseModuleCompletionRule[];
}

/** One thing to do before an activity counts as done. */
export interface CoreCourseModuleCompletionRule {
  rulename?: string;
  rulevalue: {
    status: CoreCourseCompletionState;
    description: string;
  };
}

/** An entry of "core_completion_get_activities_completion_status". */
export interface CoreCourseActivityCompletionStatus {
  cmid: number;
  modname?: string;
  instance?: number;
  state: CoreCourseCompletionState;
  /** In seconds. */
  timecompleted: number;
  tracking: CoreCourseCompletionTracking;
  overrideby?: number | null;
  valueused?: boolean;
  /** Whether the state is one that the site does not know yet. */
  offline?: boolean;
}

/** The activity in the answers of "core_course_get_course_module" and "core_course_get_course_module_by_instance". */
export interface CoreCourseModuleBasicInfo extends CoreCourseModuleGradeInfo {
  id: number;
  course: number;
  /** Id of the section. */
  section: number;
  /** Number of the section. */
  sectionnum?: number;
  instance: number;
  name: string;
  modname: string;
  groupmode?: number;
  visible?: number;
}

export interface CoreCourseModuleGradeInfo {
  /** The best grade; below 0 the id of a scale. */
  grade?: number;
  gradecat?: number;
  gradepass?: string;
  /** Options of the scale, with commas between them. */
  scale?: string;
  advancedgrading?: { area: string; method: string }[];
  outcomes?: { id: string; name: string; scale: string }[];
}

/** An entry of "core_block_get_course_blocks" and "core_block_get_dashboard_blocks". */
export interface CoreCourseBlock {
  instanceid: number;
  name: string;
  /** Where the block stands, like "side-pre". */
  region: string;
  positionid?: number | null;
  collapsible?: boolean;
  dockable?: boolean;
  weight?: number;
  visible?: boolean;
  contents?: {
    title: string;
    content: string;
    contentformat: number;
    footer: string;
    files: CoreWSFile[];
  };
  configs?: {
    name: string;
    /** JSON text. */
    value: string;
    type: string;
  }[];
}

// What the app makes of it

export interface CoreCourseSection extends Omit<CoreCourseWSSection, 'modules'> {
  modules: CoreCourseModuleData[];
}

export interface CoreCourseModuleData extends Omit<CoreCourseWSModule, 'completiondata'> {
  course: number;
  /** Id of the section in which the activity stands. */
  section: number;
  completiondata?: CoreCourseModuleCompletionData;
  /** How to show the activity in a list. */
  handlerData?: CoreCourseModuleHandlerData;
  /** Whether the activity can be used but is not on the course page. */
  isStealth?: boolean;
}

export interface CoreCourseModuleCompletionData extends CoreCourseWSModuleCompletionData {
  tracking: CoreCourseCompletionTracking;
  cmid: number;
  courseId: number;
  /** Whether the state is one that the site does not know yet. */
  offline?: boolean;
}

/** A section on a page, with the state of its download. */
export interface CoreCourseSectionWithStatus extends CoreCourseSection {
  hasContent?: boolean;
  downloadStatus?: string;
  canCheckUpdates?: boolean;
  isDownloading?: boolean;
  isCalculating?: boolean;
  /** Activities downloaded so far. */
  count?: number;
  /** Activities to download; 0 while nothing is being downloaded. */
  total?: number;
}

/** A course, as far as any list of courses knows it. */
export interface CoreCourseAnyCourse {
  id: number;
  fullname?: string;
  displayname?: string;
  format?: string;
  /** Number of the highlighted section. */
  marker?: number;
  /** In seconds. */
  startdate?: number;
  enddate?: number;
  navOptions?: CoreCourseOptions;
  admOptions?: CoreCourseOptions;
}

/** What the user can do or see in a course, by name: "participants", "grades" and so on. */
export type CoreCourseOptions = Record<string, boolean>;

/** Outcome of marking an activity as done. */
export interface CoreCourseCompletionResult {
  status: boolean;
  warnings?: CoreWSExternalWarning[];
  /** Whether the change waits on the device until it can be sent. */
  offline?: boolean;
}
