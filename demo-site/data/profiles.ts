/*
 * Provides what a site knows about its users beyond their names: profile details, custom profile
 * fields and preferences. Profiles are fixed and looked up by username, whereas preferences belong
 * to a site's state and are looked up by numeric user id. The keys in a profile's `fields` have to
 * be short names from `PROFILE_FIELDS`, and the values there are texts, even for times and
 * checkboxes.
 */
import type { DemoSite } from '../site';

/** Details in the profile of a user. */
export interface SiteProfile {
  description?: string;
  phone1?: string;
  phone2?: string;
  department?: string;
  institution?: string;
  idnumber?: string;
  interests?: string;
  url?: string;
  timezone?: string;
  /** How many seconds ago the user was on the site. */
  lastSeen?: number;
  /** Values of custom profile fields, by their short names. */
  fields?: Record<string, string>;
}

/** A custom profile field of the site. */
export interface SiteProfileField {
  id: number;
  shortname: string;
  name: string;
  datatype: string;
  defaultdata: string;
  /**
   * The meaning depends on `datatype`: a menu has its choices here, one per line, and a date field
   * its first year.
   */
  param1: string | null;
  param2: string | null;
  param3: string | null;
  required: number;
  locked: number;
  signup: number;
  categoryid: number;
  categoryname: string;
}

/**
 * Read once on import, and has to stay above the two constants that use it. With 2026, the field
 * `started` reaches from 2016 to 2026, and the student's value is 15 September 2025 in UTC, or
 * 1757894400 seconds, as months count from 0.
 */
const YEAR = new Date().getFullYear();

export const PROFILE_FIELDS: SiteProfileField[] = [
  profileField(1, 'pronouns', 'Pronouns', 'text', { param1: '30', param2: '30', param3: '0', signup: 1 }),
  profileField(2, 'level', 'Level of studies', 'menu', { param1: 'First year\nSecond year\nThird year', signup: 1 }),
  profileField(3, 'started', 'Studies since', 'datetime', {
    defaultdata: '0',
    param1: String(YEAR - 10),
    param2: String(YEAR),
    param3: '0',
    signup: 1,
  }),
  profileField(4, 'newsletter', 'Receives the newsletter', 'checkbox', { defaultdata: '0', signup: 1 }),
  profileField(5, 'matrix', 'Matrix ID', 'social', {}),
  profileField(6, 'motto', 'Motto', 'textarea', { signup: 1 }),
];

const PROFILES: Record<string, SiteProfile | undefined> = {
  student: {
    description: '<p>I build bridges out of everything that is long enough.</p>',
    phone1: '+351 21 555 0134',
    interests: 'bridges, timber, R&D',
    url: 'https://marsh.example/ada',
    timezone: '99',
    lastSeen: 20,
    fields: {
      pronouns: 'she/her',
      level: 'Second year',
      started: String(Date.UTC(YEAR - 1, 8, 15) / 1000),
      newsletter: '1',
      motto: 'Measure twice.',
    },
  },
  teacher: {
    description: '<p>Engineer, walker, bad guitarist. Ask me anything about <b>loads</b>.</p>',
    phone1: '+351 21 555 0110',
    phone2: '+351 91 555 0110',
    department: 'Civil engineering',
    institution: 'Demo University',
    idnumber: 'T-104',
    interests: 'bridges, mountains',
    timezone: 'Europe/Lisbon',
    lastSeen: 120,
    fields: { matrix: '@tomas:demo.example', newsletter: '0' },
  },
  mei: { timezone: 'Asia/Taipei', lastSeen: 3 * 86400, fields: { level: 'First year' } },
  samuel: { lastSeen: 200 },
};

export function profileOf(username: string): SiteProfile {
  // A user without an entry gets a new empty object, so callers can read details without checking
  // for a profile first.
  return PROFILES[username] ?? {};
}

/** The preferences of a user, by name. */
export const preferencesOf = (site: DemoSite, userId: number): Map<string, string> => {
  const all = site.state(preferences);
  const own = all.get(userId) ?? new Map<string, string>();
  // Puts a newly created map into the state, so that what a caller sets in the returned map is
  // found there later. For a map that was there already, this changes nothing.
  all.set(userId, own);
  return own;
};

function preferences(): Map<number, Map<string, string>> {
  return new Map();
}

function profileField(
  id: number,
  shortname: string,
  name: string,
  datatype: string,
  more: Partial<SiteProfileField>,
): SiteProfileField {
  // `more` comes last and so replaces the defaults: `matrix` passes nothing and keeps `signup` at
  // 0, while `motto` sets it to 1.
  return {
    id,
    shortname,
    name,
    datatype,
    defaultdata: '',
    param1: null,
    param2: null,
    param3: null,
    required: 0,
    locked: 0,
    signup: 0,
    categoryid: 1,
    categoryname: 'About you',
    ...more,
  };
}
