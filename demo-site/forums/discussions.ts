import type { SiteModule } from '../data/courses';
import type { DemoSite } from '../site';
import { addPractice } from './practice';

/** A discussion. Times are in seconds. */
export interface SiteDiscussion {
  id: number;
  /** Id of the forum. */
  forum: number;
  /** -1 for all groups. */
  groupid: number;
  pinned: boolean;
  locked: boolean;
  /** Ids of the users who have starred it. */
  starredBy: Set<number>;
}

export interface SitePost {
  id: number;
  discussion: number;
  /** Id of the post that this one replies to. 0 for the first post. */
  parent: number;
  userid: number;
  subject: string;
  message: string;
  created: number;
  isPrivate?: boolean;
  tags?: string[];
  readBy: Set<number>;
}

export interface SiteForums {
  discussions: SiteDiscussion[];
  posts: SitePost[];
}

export interface NewPost {
  username: string;
  message: string;
  subject?: string;
  /** Default: the first post of the discussion. */
  parent?: number;
  daysAgo?: number;
  isPrivate?: boolean;
  tags?: string[];
}

const none = (): SiteForums => ({ discussions: [], posts: [] });
const filled = (): { isDone: boolean } => ({ isDone: false });

/** All discussions and posts of a site. */
export function forumsOf(site: DemoSite): SiteForums {
  const forums = site.state(none);
  const start = site.state(filled);
  if (!start.isDone) {
    start.isDone = true;
    addPractice(site);
  }
  return forums;
}

/** Nothing gets the number of something that was deleted. */
const lastIds = (): { discussion: number; post: number } => ({ discussion: 0, post: 0 });

export function addDiscussion(
  site: DemoSite,
  forum: number,
  subject: string,
  post: NewPost,
  more: Partial<SiteDiscussion> = {},
): SiteDiscussion {
  const { discussions } = site.state(none);
  const discussion: SiteDiscussion = {
    id: ++site.state(lastIds).discussion,
    forum,
    groupid: -1,
    pinned: false,
    locked: false,
    starredBy: new Set(),
    ...more,
  };
  discussions.push(discussion);
  addPost(site, discussion, { subject, ...post });
  return discussion;
}

export function addPost(site: DemoSite, { id: discussion }: SiteDiscussion, post: NewPost): SitePost {
  const { posts } = site.state(none);
  const first = posts.find((candidate) => candidate.discussion === discussion);
  const { id: userid } = site.user(post.username);
  const added: SitePost = {
    id: ++site.state(lastIds).post,
    discussion,
    parent: post.parent ?? first?.id ?? 0,
    userid,
    subject: post.subject ?? `Re: ${first?.subject}`,
    message: post.message,
    created: Math.floor(Date.now() / 1000 - (post.daysAgo ?? 0) * 86_400),
    isPrivate: post.isPrivate,
    tags: post.tags,
    readBy: new Set([userid]),
  };
  posts.push(added);
  return added;
}

/** Path of the files that are attached to a post. */
export const attachmentArea = ({ id }: SitePost): string => `/7000/mod_forum/attachment/${id}/`;

/** Path of the pictures in the message of a post. */
export const messageArea = ({ id }: SitePost): string => `/7000/mod_forum/post/${id}/`;

export interface ForumSettings {
  type: string;
  assessed: number;
  scale: number;
  duedate: number;
  cutoffdate: number;
  maxattachments: number;
  maxbytes: number;
}

/** The settings of a forum. Those in the record of the module override the defaults. */
export const settingsOf = ({ record }: SiteModule, isNews = false): ForumSettings => ({
  type: isNews ? 'news' : 'general',
  assessed: 0,
  scale: 0,
  duedate: 0,
  cutoffdate: 0,
  maxattachments: 9,
  maxbytes: 512_000,
  ...record,
});
