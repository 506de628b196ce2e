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

/** An activity or a resource. `id` is the course module's, `instance` the activity's own. */
export interface SiteModule {
  id: number;
  instance: number;
  modname: string;
  name: string;
  /** HTML. "@@PLUGINFILE@@/name" stands for the address of one of its files. */
  description?: string;
  /** 0 none, 1 separate, 2 visible. */
  groupmode?: number;
  /** How the site knows that somebody is done: the user says so, or all of these have happened. */
  completion?: 'manual' | string[];
  /** Days from now when something happens, by what the site calls it: "Opens" or "Due". */
  dates?: Record<string, number>;
  /** Days from now when people should be done with it. */
  expected?: number;
  /** Names and contents of the files that it consists of, or that its description shows. */
  files?: Record<string, string | Blob>;
  /** Further members of the activity's own record, such as how a book numbers its chapters. */
  record?: Record<string, unknown>;
  /** How it is graded, when not with up to 100 points. */
  grading?: CoreCourseModuleGradeInfo;
  /** What its type tells the app beside its files. */
  customdata?: unknown;
  /** Address to which it leads, for those that are a link. */
  link?: string;
  /** What students have to do before they get in, as HTML. */
  restriction?: string;
  /** Whether only teachers see it. */
  isHidden?: boolean;
  /** Whether it stands on no course page, though people can use it. */
  isStealth?: boolean;
  indent?: number;
  /** HTML after the link to it. */
  afterlink?: string;
  /** What has changed, and when, in seconds. */
  updates?: { name: string; time: number }[];
  /** Whether the site has no idea what has changed. */
  cannotTellUpdates?: boolean;
  /** Whether nobody gets to mark it as done, without a reason. */
  refusesCompletion?: boolean;
}

export interface SiteSection {
  id: number;
  name: string;
  summary?: string;
  modules: SiteModule[];
  isHidden?: boolean;
  restriction?: string;
  /** Whether the course has fewer sections now than when this one was made. */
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
  /** Id of its category; 0 for the site home. */
  category: number;
  format: string;
  /** Path of the picture among the site's files. */
  picture?: string;
  /** User names. */
  students: string[];
  teachers: string[];
  sections: SiteSection[];
  blocks?: SiteBlock[];
  /** Days from now. */
  starts?: number;
  ends?: number;
  /** Number of the highlighted section. */
  marker?: number;
  /** Whether people can enrol themselves. */
  isOpen?: boolean;
  /** What opens the door, for people who enrol themselves. */
  enrolmentKey?: string;
  /** Whether people can look in without being enrolled. */
  takesGuests?: boolean;
  /** What guests have to know. */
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
  return [siteHome(), bridges(), mountains(), night(), readingClub(), handbook(), lecture(), practice(), ...shelf(), camp(), riverGuide()];
}

export const CATEGORIES: SiteCategory[] = [
  { id: 1, name: 'Engineering', description: '<p>How things are built, and why they stay up.</p>', parent: 0 },
  { id: 2, name: 'Earth', description: '<p>What is under our feet, and above our heads.</p>', parent: 0 },
  { id: 3, name: 'Languages', description: '<p>From the first word to the first joke.</p>', parent: 0 },
  { id: 4, name: 'People', description: '', parent: 0 },
  { id: 5, name: 'Workshops', description: '<p>Bring old clothes.</p>', parent: 1 },
  { id: 6, name: 'Weather', description: '', parent: 2 },
];
