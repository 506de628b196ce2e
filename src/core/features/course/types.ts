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
  /** 1 when the course has fewer sections by now, so that this one isn't shown any more. */
  hiddenbynumsections?: number;
  summary: string;
  summaryformat?: number;
  /** The conditions that keep the user out, as HTML. */
  availabilityinfo?: string;
  modules: CoreCourseWSModule[];
}

/** An activity or resource in the answer of "core_course_get_contents". */
export interface CoreCourseWSModule {
  /** Id of the course module, which other functions call cmid. */
  id: number;
  /** Id of the activity itself. Some types, such as labels, may not have one. */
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
  /** HTML that is shown after the link to the activity. */
  afterlink?: string;
  /** JSON. Its meaning depends on the type of the activity. */
  customdata?: string;
  groupmode?: number;
  dates?: CoreCourseModuleDate[];
  completion?: CoreCourseCompletionTracking;
  completiondata?: CoreCourseWSModuleCompletionData;
  contentsinfo?: CoreCourseModuleContentsInfo;
  /** Only set when the contents were requested. */
  contents?: CoreCourseModuleContentFile[];
}

/** A date of an activity, such as the one on which it closes. */
export interface CoreCourseModuleDate {
  /** The kind of date, such as "timeclose". Reminders are only possible for dates that have it. */
  dataid?: string;
  label: string;
  /** In seconds. */
  timestamp: number;
  /** In seconds. When the dates depend on the start of the course, this is that start. */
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
  /** Id of the teacher who has changed the state. */
  overrideby?: number | null;
  /** Whether the availability of other activities or sections depends on it. */
  valueused?: boolean;
  hascompletion?: boolean;
  isautomatic?: boolean;
  istrackeduser?: boolean;
  uservisible?: boolean;
  details?: CoreCourseModuleCompletionRule[];
}

/** A condition for completing an activity. */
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
  /** Whether the state waits on the device to be sent. */
  offline?: boolean;
}

/**
 * The basic data of an activity: the answer of "core_course_get_course_module" and
 * "core_course_get_course_module_by_instance".
 */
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
  /** The highest possible grade. A negative number is the id of a scale. */
  grade?: number;
  gradecat?: number;
  gradepass?: string;
  /** The options of the scale, separated by commas. */
  scale?: string;
  advancedgrading?: { area: string; method: string }[];
  outcomes?: { id: string; name: string; scale: string }[];
}

/** An entry of "core_block_get_course_blocks" and "core_block_get_dashboard_blocks". */
export interface CoreCourseBlock {
  instanceid: number;
  name: string;
  /** The region of the page in which the site shows the block, such as "side-pre". */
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

// What the app adds to that

export interface CoreCourseSection extends Omit<CoreCourseWSSection, 'modules'> {
  modules: CoreCourseModuleData[];
}

export interface CoreCourseModuleData extends Omit<CoreCourseWSModule, 'completiondata'> {
  course: number;
  /** Id of the section with the activity. */
  section: number;
  completiondata?: CoreCourseModuleCompletionData;
  /** The data with which the activity is shown in a list. */
  handlerData?: CoreCourseModuleHandlerData;
  /** Whether the activity can be used, but isn't shown on the course page. */
  isStealth?: boolean;
}

export interface CoreCourseModuleCompletionData extends CoreCourseWSModuleCompletionData {
  tracking: CoreCourseCompletionTracking;
  cmid: number;
  courseId: number;
  /** Whether the state waits on the device to be sent. */
  offline?: boolean;
}

/** A section, with the status of its download. */
export interface CoreCourseSectionWithStatus extends CoreCourseSection {
  hasContent?: boolean;
  downloadStatus?: string;
  canCheckUpdates?: boolean;
  isDownloading?: boolean;
  isCalculating?: boolean;
  /** The number of activities that were downloaded so far. */
  count?: number;
  /** The number of activities to download; 0 while nothing is being downloaded. */
  total?: number;
}

/** A course, with the properties that all lists of courses have. */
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

/** The features of a course that the user can use, by name, such as "participants" or "grades". */
export type CoreCourseOptions = Record<string, boolean>;

/** The result of marking an activity as done. */
export interface CoreCourseCompletionResult {
  status: boolean;
  warnings?: CoreWSExternalWarning[];
  /** Whether the change waits on the device to be sent. */
  offline?: boolean;
}
