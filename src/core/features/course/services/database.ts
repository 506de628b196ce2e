import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreCourseCompletionState } from '../constants';

export const COURSE_STATUS_TABLE = 'course_status';
export const VIEWED_MODULES_TABLE = 'course_viewed_modules';
export const MANUAL_COMPLETION_TABLE = 'course_manual_completion';
export const ACTIVITY_LOG_TABLE = 'course_activity_log';
export const UPDATES_CHECKS_TABLE = 'course_updates_checks';

/** The status of a course's download. */
export interface CoreCourseStatusRecord {
  id: number;
  status: string;
  /** The previous status; empty when there was none. */
  previous: string;
  /** In milliseconds. */
  updated: number;
  /** When the last download started, in seconds; 0 for never. */
  downloadTime: number;
  previousDownloadTime: number;
}

/** The last time that the user has opened an activity. */
export interface CoreCourseViewedModule {
  courseId: number;
  cmId: number;
  /** In milliseconds. */
  timeaccess: number;
  /** The section in which the activity was at that time. */
  sectionId?: number;
}

/** An activity that was marked as done or not done, as long as the site doesn't know it. */
export interface CoreCourseManualCompletionRecord {
  cmid: number;
  completed: CoreCourseCompletionState.COMPLETION_INCOMPLETE | CoreCourseCompletionState.COMPLETION_COMPLETE;
  courseid: number;
  coursename?: string;
  /** In milliseconds. */
  timecompleted: number;
}

/** A view that is still to be logged on the site. */
export interface CoreCourseActivityLogRecord {
  component: string;
  componentid: number;
  /** The web-service function to call. */
  ws: string;
  /** The parameters, as JSON. */
  data: string;
  /** The time of the view, in seconds. */
  time: number;
}

/** The last time that the site was asked for changes in a course. */
export interface CoreCourseUpdatesCheckRecord {
  courseId: number;
  /** In seconds. */
  time: number;
}

/** The tables in which the app stores data about courses. */
export const COURSE_SCHEMAS: CoreSiteSchema[] = [
  {
    name: 'CoreCourseProvider',
    version: 2,
    tables: [
      {
        name: COURSE_STATUS_TABLE,
        columns: [
          { name: 'id', type: 'INTEGER', primaryKey: true },
          { name: 'status', type: 'TEXT', notNull: true },
          { name: 'previous', type: 'TEXT' },
          { name: 'updated', type: 'INTEGER' },
          { name: 'downloadTime', type: 'INTEGER' },
          { name: 'previousDownloadTime', type: 'INTEGER' },
        ],
      },
      {
        name: VIEWED_MODULES_TABLE,
        columns: [
          { name: 'courseId', type: 'INTEGER' },
          { name: 'cmId', type: 'INTEGER' },
          { name: 'timeaccess', type: 'INTEGER', notNull: true },
          { name: 'sectionId', type: 'INTEGER' },
        ],
        primaryKeys: ['courseId', 'cmId'],
      },
    ],
  },
  {
    name: 'CoreCourseOfflineProvider',
    version: 1,
    unsent: [MANUAL_COMPLETION_TABLE],
    tables: [
      {
        name: MANUAL_COMPLETION_TABLE,
        columns: [
          { name: 'cmid', type: 'INTEGER', primaryKey: true },
          { name: 'completed', type: 'INTEGER' },
          { name: 'courseid', type: 'INTEGER' },
          { name: 'coursename', type: 'TEXT' },
          { name: 'timecompleted', type: 'INTEGER' },
        ],
      },
    ],
  },
  {
    name: 'CoreCourseLogHelperProvider',
    version: 1,
    tables: [
      {
        name: ACTIVITY_LOG_TABLE,
        columns: [
          { name: 'component', type: 'TEXT' },
          { name: 'componentid', type: 'INTEGER' },
          { name: 'ws', type: 'TEXT' },
          { name: 'data', type: 'TEXT' },
          { name: 'time', type: 'INTEGER' },
        ],
        primaryKeys: ['component', 'componentid', 'ws', 'time'],
      },
    ],
  },
  {
    name: 'CoreCourseUpdatesChecksSiteSchema',
    version: 1,
    tables: [
      {
        name: UPDATES_CHECKS_TABLE,
        columns: [
          { name: 'courseId', type: 'INTEGER', primaryKey: true },
          { name: 'time', type: 'INTEGER', notNull: true },
        ],
      },
    ],
  },
];
