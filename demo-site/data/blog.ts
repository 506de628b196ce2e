import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { addComment } from '../functions/comments';
import type { DemoSite } from '../site';
import { ARCH } from './courses/drawings';
import { CLASS } from './users';

/** An entry of the blog. Times are in seconds. */
export interface SiteBlogEntry {
  id: number;
  userid: number;
  /** 0 if the entry belongs to no course. */
  courseid: number;
  /** Id of the course module that the entry is about. 0 if there is none. */
  cmid: number;
  subject: string;
  /** HTML. "AREA_FILES_PLACEHOLDER/name" stands for the address of one of its pictures. */
  summary: string;
  publishstate: 'draft' | 'site' | 'public';
  created: number;
  lastmodified: number;
  uniquehash: string;
  tags: string[];
}

const none = (): { entries: SiteBlogEntry[]; isFilled: boolean } => ({ entries: [], isFilled: false });

/** All blog entries of a site. */
export function blogOf(site: DemoSite): SiteBlogEntry[] {
  const blog = site.state(none);
  if (!blog.isFilled) {
    blog.isFilled = true;
    addEntries(site);
  }
  return blog.entries;
}

/** Path of the files of an entry: its attachments, or the pictures in its text. */
export const blogArea = ({ id }: { id: number }, area: 'attachment' | 'post'): string => `/1/blog/${area}/${id}/`;

export function writeBlog(
  site: DemoSite,
  username: string,
  subject: string,
  summary: string,
  { daysAgo = 0, ...more }: Partial<SiteBlogEntry> & { daysAgo?: number } = {},
): SiteBlogEntry {
  const { entries } = site.state(none);
  const time = Math.floor(Date.now() / 1000 - daysAgo * 86_400);
  const entry: SiteBlogEntry = {
    id: (entries.at(-1)?.id ?? 0) + 1,
    userid: site.user(username).id,
    courseid: 0,
    cmid: 0,
    subject,
    summary: `<p>${summary}</p>`,
    publishstate: 'site',
    created: time,
    lastmodified: time,
    uniquehash: '',
    tags: [],
    ...more,
  };
  entries.push(entry);
  return entry;
}

function addEntries(site: DemoSite): void {
  const now = Math.floor(Date.now() / 1000);
  for (let day = 30; day > 4; day--) {
    writeBlog(
      site,
      CLASS[day % CLASS.length],
      `Day ${31 - day}`,
      'Something has happened today, and it has to do with bridges.',
      { daysAgo: day, courseid: day % 3 ? 0 : 90 },
    );
  }
  const arch = writeBlog(
    site,
    'student',
    'Our arch stands',
    `Nobody has believed it.</p><p><img src="${AREA_FILES_PLACEHOLDER}/arch.svg" alt="An arch"></p><p>It took four of us.`,
    {
      daysAgo: 3,
      courseid: 2,
      cmid: 221,
      tags: ['Stone'],
      lastmodified: now - 86_400,
    },
  );
  site.files.add(`${blogArea(arch, 'post')}arch.svg`, ARCH);
  site.files.add(`${blogArea(arch, 'attachment')}shopping list.txt`, '40 stones, 1 rope, plasters');
  const comment = {
    contextlevel: 'user',
    instanceid: arch.userid,
    component: 'blog',
    itemid: arch.id,
    area: 'format_blog',
  };
  addComment(comment, 'I was there!', 'mei', { site }, 2);
  writeBlog(site, 'mei', 'Read this elsewhere', 'A story about a ferry that wanted to be a bridge.', {
    daysAgo: 2,
    publishstate: 'public',
    uniquehash: 'https://ferries.example/story',
  });
  writeBlog(site, 'lena', 'A summit at last', 'Fog. But a summit.', { daysAgo: 1.5, courseid: 3 });
  writeBlog(site, 'student', 'Not finished yet', 'Thoughts about ropes.', { daysAgo: 1, publishstate: 'draft' });
}
