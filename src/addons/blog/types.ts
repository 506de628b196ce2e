import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreWSExternalFile } from '@/core/services/ws/types';

/** What the entries of a list have in common. */
export type AddonBlogFilter = Partial<Record<'userid' | 'courseid' | 'cmid' | 'entryid' | 'groupid' | 'tagid', number>>;

/** What somebody has written. Times are in seconds. */
export interface AddonBlogEntry {
  id: number;
  userid: number;
  courseid: number;
  /** The part of the site that it comes from. */
  module: string;
  subject: string;
  /** HTML. */
  summary: string;
  summaryfiles?: CoreWSExternalFile[];
  attachmentfiles?: CoreWSExternalFile[];
  /** Who may read it: "draft", "site" or "public". */
  publishstate: string;
  created: number;
  lastmodified: number;
  /** Address of the entry on another site, from which it was taken. */
  uniquehash?: string;
  tags?: CoreTagItem[];
}

/** One page of entries. */
export interface AddonBlogEntries {
  entries: AddonBlogEntry[];
  /** Of all pages. */
  totalentries: number;
}
