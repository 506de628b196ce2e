import type { AddonModDataFieldRecord } from '@/addons/mod/data/types';
import type { SiteModule } from '../data/courses';
import type { DemoSite } from '../site';
import { addPractice } from './practice';
import { BRIDGES } from './templates';

/** Course module id of the database in the course about bridges. */
const BRIDGES_CM = 235;

export type SiteField = Omit<AddonModDataFieldRecord, 'dataid' | 'id'> & { id: number; dataid: number };

/** The value of one field in an entry. Its files are stored separately. */
export interface SiteContent {
  id: number;
  content: string;
  content1?: string;
}

export interface SiteEntry {
  id: number;
  dataid: number;
  userid: number;
  groupid: number;
  timecreated: number;
  timemodified: number;
  approved: boolean;
  /** Values by field id. */
  contents: Map<number, SiteContent>;
  tags: string[];
}

interface Databases {
  fields: SiteField[];
  entries: SiteEntry[];
  lastId: number;
  isFilled: boolean;
}

export interface DatabaseSettings {
  approval: boolean;
  manageapproved: boolean;
  comments: boolean;
  assessed: number;
  scale: number;
  timeavailablefrom: number;
  timeavailableto: number;
  requiredentries: number;
  requiredentriestoview: number;
}

const none = (): Databases => ({ fields: [], entries: [], lastId: 0, isFilled: false });

/** The fields and entries of all databases. */
export function databasesOf(site: DemoSite): Databases {
  const databases = site.state(none);
  if (!databases.isFilled) {
    databases.isFilled = true;
    addPractice(site);
  }
  return databases;
}

/** The settings of a database. Those in the record of the module override the defaults. */
export const settingsOf = ({ id, record }: SiteModule): DatabaseSettings => ({
  approval: false,
  manageapproved: true,
  comments: false,
  assessed: 0,
  scale: 0,
  timeavailablefrom: 0,
  timeavailableto: 0,
  requiredentries: 0,
  requiredentriestoview: 0,
  ...(id === BRIDGES_CM && BRIDGES),
  ...record,
});

export const nextId = (site: DemoSite): number => ++site.state(none).lastId;

export function addField(
  site: DemoSite,
  dataid: number,
  type: string,
  name: string,
  more: Partial<SiteField> = {},
): SiteField {
  const field = {
    id: nextId(site),
    dataid,
    type,
    name,
    description: '',
    required: false,
    param1: '',
    param2: '',
    param3: '',
    ...more,
  };
  site.state(none).fields.push(field);
  return field;
}

export function addEntry(
  site: DemoSite,
  dataid: number,
  username: string,
  more: Partial<SiteEntry> & { daysAgo?: number } = {},
): SiteEntry {
  const { daysAgo = 0, ...rest } = more;
  const time = Math.floor(site.now() / 1000 - daysAgo * 86_400);
  const entry: SiteEntry = {
    id: nextId(site),
    dataid,
    userid: site.user(username).id,
    groupid: 0,
    timecreated: time,
    timemodified: time,
    approved: true,
    contents: new Map(),
    tags: [],
    ...rest,
  };
  site.state(none).entries.push(entry);
  return entry;
}

/** Path of the files that belong to a value. */
export const contentFiles = ({ id }: SiteContent): string => `/7100/mod_data/content/${id}/`;
