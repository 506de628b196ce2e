/** An activity or a resource. `id` is the course module's, `instance` the activity's own. */
export interface SiteModule {
  id: number;
  instance: number;
  modname: string;
  name: string;
  description?: string;
  /** 0 none, 1 separate, 2 visible. */
  groupmode?: number;
}

export interface SiteSection {
  id: number;
  name: string;
  summary?: string;
  modules: SiteModule[];
}

export interface SiteCourse {
  id: number;
  fullname: string;
  shortname: string;
  summary: string;
  category: string;
  format: string;
  /** Path of the picture among the site's files. */
  picture?: string;
  /** User names. */
  students: string[];
  teachers: string[];
  sections: SiteSection[];
}

/** The course id of the site home. */
export const SITE_HOME = 1;

export function courses(): SiteCourse[] {
  return [
    {
      id: SITE_HOME, fullname: 'Kestro Demo', shortname: 'demo', summary: '', category: '', format: 'site', students: [], teachers: [],
      sections: [
        { id: 1, name: 'Welcome', summary: '<p>Look around. Nothing can break, and at the next start all is as before.</p>', modules: [] },
      ],
    },
    {
      id: 2, fullname: 'Bridges and how they stand', shortname: 'BRIDGES', category: 'Engineering', format: 'topics',
      summary: '<p>From the first fallen tree to the suspension bridge: why some stand for a thousand years, and others don\'t.</p>',
      picture: '/20/course/overviewfiles/picture.svg',
      students: ['student', 'mei', 'samuel', 'lena'], teachers: ['teacher'],
      sections: [
        { id: 20, name: 'General', modules: [module(201, 'forum', 'Announcements')] },
        {
          id: 21, name: 'Beams', summary: '<p>The simplest bridge of all.</p>',
          modules: [module(211, 'page', 'What bends, what breaks'), module(212, 'forum', 'Your bridge', { groupmode: 1 })],
        },
        {
          id: 22, name: 'Arches', summary: '<p>Stones that hold each other up.</p>',
          modules: [module(221, 'page', 'The keystone'), module(222, 'forum', 'Arches near you', { groupmode: 2 })],
        },
      ],
    },
    {
      id: 3, fullname: 'Mountains', shortname: 'MOUNTAINS', category: 'Earth', format: 'weeks',
      summary: '<p>How they grow, and how the rain takes them down again.</p>',
      picture: '/21/course/overviewfiles/picture.svg',
      students: ['student', 'lena'], teachers: ['teacher'],
      sections: [{ id: 30, name: 'General', modules: [module(301, 'page', 'Before you climb')] }],
    },
    {
      id: 4, fullname: 'Cities at night', shortname: 'NIGHT', category: 'Earth', format: 'topics',
      summary: '<p>Light, noise and who is awake.</p>',
      picture: '/22/course/overviewfiles/picture.svg',
      students: ['mei'], teachers: ['teacher'],
      sections: [{ id: 40, name: 'General', modules: [] }],
    },
  ];
}

function module(id: number, modname: string, name: string, more: Partial<SiteModule> = {}): SiteModule {
  return { id, instance: id % 100, modname, name, ...more };
}
