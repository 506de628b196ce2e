import type { CoreCourseOptions } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreEventSiteData } from '@/core/singletons/events';
import type {
  ACTION_ENROL,
  ACTION_PROGRESS_CHANGED,
  ACTION_STATE_CHANGED,
  ACTION_VIEW,
  EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED,
  EVENT_MY_COURSES_CHANGED,
  EVENT_MY_COURSES_REFRESHED,
  EVENT_MY_COURSES_UPDATED,
  STATE_FAVOURITE,
  STATE_HIDDEN,
} from './constants';

/** The properties of a course that all lists have. */
export interface CoreCoursesBasicCourse {
  id: number;
  shortname: string;
  fullname: string;
  displayname?: string;
  summary?: string;
  summaryformat?: number;
  categoryid?: number;
  categoryname?: string;
  format?: string;
  visible?: number;
  /** In seconds. */
  startdate?: number;
  /** In seconds; 0 when the course has no end. */
  enddate?: number;
  overviewfiles?: CoreWSFile[];
  showactivitydates?: boolean | null;
  showcompletionconditions?: boolean | null;
}

/** The look of a course in lists: an image or, without one, a colour. */
export interface CoreCoursesCourseLook {
  courseimage?: string;
  /** A colour that the site has chosen. */
  color?: string;
  /** Number of a colour of the app, from 0 to 9. */
  colorNumber?: number;
}

/** The properties from which the look of a course is found out. */
export type CoreCoursesCourseToShow = CoreCoursesCourseLook & Pick<CoreCoursesBasicCourse, 'id' | 'overviewfiles'>;

/** A course that the user is enrolled in. */
export interface CoreCoursesEnrolledCourse extends CoreCoursesBasicCourse, CoreCoursesCourseLook {
  idnumber?: string;
  enrolledusercount?: number;
  enablecompletion?: boolean | number;
  completionhascriteria?: boolean | number;
  completionusertracked?: boolean;
  /** In per cent. Null or undefined when the course has no completion. */
  progress?: number | null;
  completed?: boolean | null;
  /** The last time that the user has opened the course, in seconds. */
  lastaccess?: number | null;
  timemodified?: number;
  isfavourite?: boolean;
  /** Whether the user has hidden the course in overviews. */
  hidden?: boolean;
  showgrades?: boolean | number;
  navOptions?: CoreCourseOptions;
  admOptions?: CoreCourseOptions;
}

/** A course as the site shows it to all users. */
export interface CoreCoursesListedCourse extends CoreCoursesBasicCourse, CoreCoursesCourseLook {
  sortorder?: number;
  contacts?: { id: number; fullname: string }[];
  /** Names of the types of its enrolment methods, such as "self". */
  enrollmentmethods?: string[];
  customfields?: CoreCoursesCustomField[];
  courseformatoptions?: { name: string; value: string }[];
  /** Number of the highlighted section. */
  marker?: number;
  idnumber?: string;
  newsitems?: number;
  maxbytes?: number;
  showgrades?: number;
  enablecompletion?: number;
  completionnotify?: number;
  timecreated?: number;
  timemodified?: number;
  navOptions?: CoreCourseOptions;
  admOptions?: CoreCourseOptions;
}

export interface CoreCoursesCustomField {
  name: string;
  shortname: string;
  type: string;
  value: string;
  valueraw?: string;
}

/** A course in a list that may have courses of the user, other courses, or both. */
export type CoreCoursesCardCourse = CoreCoursesBasicCourse &
  CoreCoursesCourseLook &
  Partial<Pick<CoreCoursesEnrolledCourse, 'completionusertracked' | 'hidden' | 'isfavourite' | 'progress'>> &
  Pick<CoreCoursesListedCourse, 'enrollmentmethods'>;

export interface CoreCoursesCategory {
  id: number;
  name: string;
  description: string;
  descriptionformat?: number;
  /** 0 for categories at the top. */
  parent: number;
  depth: number;
  sortorder: number;
  coursecount: number;
}

/** What the user can do in each course, by course id. */
export type CoreCoursesUserOptions = Record<number, CoreCourseOptions>;

export interface CoreCoursesAdminAndNavOptions {
  navOptions: CoreCoursesUserOptions;
  admOptions: CoreCoursesUserOptions;
}

export interface CoreCoursesSearchResult {
  /** Number of courses that match, on all pages. */
  total: number;
  courses: CoreCoursesListedCourse[];
}

/** The user was enrolled in courses, or has left them. */
export interface CoreCoursesChangedPayload {
  added: number[];
  removed: number[];
}

/** Something about one course of the user has changed. */
export interface CoreCoursesUpdatedPayload {
  courseId?: number;
  course?: { id: number };
  action: typeof ACTION_ENROL | typeof ACTION_PROGRESS_CHANGED | typeof ACTION_STATE_CHANGED | typeof ACTION_VIEW;
  state?: typeof STATE_HIDDEN | typeof STATE_FAVOURITE;
  value?: boolean;
  /** The new progress of the course, in per cent. */
  progress?: number;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [EVENT_MY_COURSES_CHANGED]: CoreCoursesChangedPayload & CoreEventSiteData;
    [EVENT_MY_COURSES_UPDATED]: CoreCoursesUpdatedPayload & CoreEventSiteData;
    [EVENT_MY_COURSES_REFRESHED]: undefined;
    [EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED]: { enabled: boolean };
  }
}
