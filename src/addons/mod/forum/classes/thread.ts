import { extractStartingPost, sortDiscussionPosts } from '../services/forum/posts';
import type { AddonModForumPostItem } from '../types';

export type AddonModForumPostOrder = 'flat-oldest' | 'flat-newest' | 'nested';

/** A reply, where it stands. */
export interface AddonModForumThreadRow {
  post: AddonModForumPostItem;
  /** How many replies stand between it and the first post. */
  depth: number;
  /** Its place among all, from 1. */
  position: number;
  parentSubject?: string;
}

export interface AddonModForumThread {
  startingPost?: AddonModForumPostItem;
  /** In the order in which they are read. */
  rows: AddonModForumThreadRow[];
}

/** Puts the posts of a discussion in order: one list, however deep the answers go, so that long ones are quick. */
export function buildThread(posts: AddonModForumPostItem[], order: AddonModForumPostOrder): AddonModForumThread {
  const replies = [...posts];
  const startingPost = extractStartingPost(replies);
  const subjects = new Map(posts.map(({ id, subject }) => [id, subject]));
  const toRow = (post: AddonModForumPostItem, depth: number): AddonModForumThreadRow => ({
    post,
    depth,
    position: 0,
    parentSubject: subjects.get(post.parentid ?? 0),
  });

  sortDiscussionPosts(replies, order === 'flat-newest' ? 'DESC' : 'ASC');
  if (order !== 'nested') return { startingPost, rows: numbered(replies.map((post) => toRow(post, 0))) };

  const answers = new Map<number, AddonModForumPostItem[]>();
  const known = new Set(replies.map(({ id }) => id));
  const TOP = 0;
  for (const post of replies) {
    // answers to a post that the user may not see stand at the top level
    const parent = post.parentid && known.has(post.parentid) ? post.parentid : TOP;
    const siblings = answers.get(parent);
    if (siblings) siblings.push(post);
    else answers.set(parent, [post]);
  }

  const rows: AddonModForumThreadRow[] = [];
  const waiting = (answers.get(TOP) ?? []).map((post) => toRow(post, 0)).reverse();
  for (let row = waiting.pop(); row; row = waiting.pop()) {
    const {
      post: { id },
      depth,
    } = row;
    rows.push(row);
    waiting.push(...(answers.get(id) ?? []).map((post) => toRow(post, depth + 1)).reverse());
  }
  return { startingPost, rows: numbered(rows) };
}

function numbered(rows: AddonModForumThreadRow[]): AddonModForumThreadRow[] {
  rows.forEach((row, index) => (row.position = index + 1));
  return rows;
}
