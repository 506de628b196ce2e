import type { CoreCourseModuleGradeInfo } from '@/core/features/course/types';
import { bridges } from './courses/bridges';
import { camp, riverGuide } from './courses/camp';
import { handbook } from './courses/handbook';
import { lecture } from './courses/lecture';
import { mountains } from './courses/mountains';
import { night } from './courses/night';
import { practice } from './courses/practice';
import { readingClub } from './courses/reading-club';
import { shelf } from './courses/shelf';
import { siteHome } from './courses/site-home';

/** An activity or resource. `id` is that of the course module, and `instance` that of the activity itself. */
export interface SiteModule {
  id: number;
  instance: number;
  modname: string;
  name: string;
  /** HTML. "@@PLUGINFILE@@/name" stands for the address of one of its files. */
  description?: string;
  /** 0 none, 1 separate, 2 visible. */
  groupmode?: number;
  /** How the activity is completed: the user marks it, or all conditions of the list must be met. */
  completion?: 'manual' | string[];
  /** Dates of the activity in days from now, by their names, such as "Opens" or "Due". */
  dates?: Record<string, number>;
  /** When users are expected to complete the activity, in days from now. */
  expected?: number;
  /** The files of the activity and of its description, by name. */
  files?: Record<string, string | Blob>;
  /** Further members of the record that the site has for the activity. */
  record?: Record<string, unknown>;
  /** How the activity is graded, as the site answers it. Default: up to 100 points. */
  grading?: CoreCourseModuleGradeInfo;
  /** Further data that the app gets. They depend on the type of the activity. */
  customdata?: unknown;
  /** The address to which a link leads. */
  link?: string;
  /** Condition that students must meet before they can open the activity, as HTML. */
  restriction?: string;
  /** Whether only teachers can see the activity. */
  isHidden?: boolean;
  /** Whether the activity is not listed in the course, but can be opened with a link. */
  isStealth?: boolean;
  indent?: number;
  /** HTML that is shown after the link to the activity. */
  afterlink?: string;
  /** Changes of the activity, with their times in seconds. */
  updates?: { name: string; time: number }[];
  /** Whether the site can't tell what has changed. */
  cannotTellUpdates?: boolean;
  /** Whether the site refuses to mark the activity as completed, without giving a reason. */
  refusesCompletion?: boolean;
}

export interface SiteSection {
  id: number;
  name: string;
  summary?: string;
  modules: SiteModule[];
  isHidden?: boolean;
  restriction?: string;
  /** Whether the section is left over from a time when the course had more of them. */
  isLeftOver?: boolean;
}

export interface SiteBlock {
  id: number;
  name: string;
  title: string;
  /** HTML. */
  content?: string;
}

export interface SiteCourse {
  id: number;
  fullname: string;
  shortname: string;
  summary: string;
  /** Id of the category. 0 for the site home. */
  category: number;
  format: string;
  /** Path of the picture in the file storage of the site. */
  picture?: string;
  /** User names. */
  students: string[];
  teachers: string[];
  sections: SiteSection[];
  blocks?: SiteBlock[];
  /** Start in days from now. */
  starts?: number;
  ends?: number;
  /** Number of the highlighted section. */
  marker?: number;
  /** Whether users can enrol themselves. */
  isOpen?: boolean;
  /** The key that users need for enrolling themselves. */
  enrolmentKey?: string;
  /** Whether users can open the course without being enrolled. */
  takesGuests?: boolean;
  guestPassword?: string;
  formatOptions?: Record<string, string>;
}

export interface SiteCategory {
  id: number;
  name: string;
  description: string;
  parent: number;
}

/** The course id of the site home. */
export const SITE_HOME = 1;

export function courses(): SiteCourse[] {
  return [
    siteHome(),
    bridges(),
    mountains(),
    night(),
    readingClub(),
    handbook(),
    lecture(),
    practice(),
    ...shelf(),
    camp(),
    riverGuide(),
  ];
}

export const CATEGORIES: SiteCategory[] = [
  { id: 1, name: 'Engineering', description: '<p>How things are built, and why they stay up.</p>', parent: 0 },
  { id: 2, name: 'Earth & sky', description: '<p>What is under our feet, and above our heads.</p>', parent: 0 },
  { id: 3, name: 'Languages', description: '<p>From the first word to the first joke.</p>', parent: 0 },
  { id: 4, name: 'People', description: '', parent: 0 },
  { id: 5, name: 'Workshops & tools', description: '<p>Bring old clothes.</p>', parent: 1 },
  { id: 6, name: 'Weather', description: '', parent: 2 },
];
