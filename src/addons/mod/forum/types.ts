import type { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import type { CoreWSExternalFile } from '@/core/services/ws/types';

/** A forum. Times are in seconds here and below, unless they say otherwise. */
export interface AddonModForumRecord {
  id: number;
  course: number;
  cmid: number;
  name: string;
  /** "news", "blog", "qanda", "single" … */
  type: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  duedate?: number;
  cutoffdate?: number;
  cancreatediscussions?: boolean;
  unreadpostscount?: number;
  /** Whether the site notes what the user has read. */
  istracked?: boolean;
  numdiscussions?: number;
  maxattachments?: number;
  maxbytes?: number;
  /** How ratings are summed up; 0 for no ratings. */
  assessed?: number;
  scale?: number;
}

export interface AddonModForumDiscussionItem {
  /** Of the first post. */
  id: number;
  /** Of the discussion itself. */
  discussion: number;
  name: string;
  subject: string;
  message: string;
  groupid: number;
  /** Added by the app. */
  groupname?: string;
  /** 0 */
  parent: number;
  userid: number;
  /** False where nobody is to see who has written it. */
  userfullname: string | false;
  userpictureurl?: string;
  usermodified: number;
  usermodifiedfullname: string;
  usermodifiedpictureurl?: string;
  created: number;
  timemodified: number;
  numreplies: number;
  numunread: number;
  pinned: boolean;
  locked?: boolean;
  starred?: boolean;
  canlock?: boolean;
  canfavourite?: boolean;
}

export interface AddonModForumPostCapabilities {
  reply: boolean;
  /** Absent on older sites, as `delete`. */
  edit?: boolean;
  delete?: boolean;
}

export interface AddonModForumPostItem {
  /** Below 0 for a reply that waits on the device. */
  id: number;
  discussionid: number;
  /** Nothing, or 0, for the first post. */
  parentid?: number | null;
  hasparent: boolean;
  author: {
    id?: number;
    fullname?: string;
    urls?: { profile?: string; profileimage?: string };
    groups?: { id?: number; name: string }[];
  };
  /** False for a reply that waits on the device. */
  timecreated: number | false;
  subject: string;
  replysubject?: string;
  message: string;
  messageinlinefiles?: CoreWSExternalFile[];
  attachments?: CoreFileEntry[];
  attachment?: 0 | 1;
  capabilities: AddonModForumPostCapabilities;
  unread?: boolean;
  isprivatereply: boolean;
  haswordcount?: boolean;
  wordcount?: number | null;
  tags?: CoreTagItem[];
}

/** A tag of a post, as the site sends it. */
export interface AddonModForumWSTag {
  id: number;
  tagid: number;
  flag?: boolean | number;
  isstandard: boolean;
  displayname: string;
  urls: { view?: string };
}

export type AddonModForumWSPost = Omit<AddonModForumPostItem, 'tags'> & { tags?: AddonModForumWSTag[] };

/** A post as older sites send it. */
export interface AddonModForumLegacyPost {
  id: number;
  discussion: number;
  parent: number;
  userid: number;
  userfullname?: string;
  userpictureurl?: string;
  groupname?: string;
  created: number;
  subject: string;
  message: string;
  attachments?: CoreWSFile[];
  tags?: CoreTagItem[];
  canreply: boolean;
  postread: boolean;
  isprivatereply?: boolean;
}

export interface AddonModForumPosts {
  posts: AddonModForumPostItem[];
  forumid?: number;
  courseid?: number;
  ratinginfo?: CoreRatingInfo;
}

/** Whether, and how, the user may start a discussion. */
export interface AddonModForumAddPermission {
  status: boolean;
  canpindiscussions: boolean;
  cancreateattachment: boolean;
}

/** What the user may do in a forum. Older sites don't tell. */
export interface AddonModForumAccessRecord {
  canpostprivatereply?: boolean;
  canviewqandawithoutposting?: boolean;
  cancanoverridecutoff?: boolean;
  cancanposttomygroups?: boolean;
}

export interface AddonModForumSortOption {
  /** A key. */
  label: string;
  value: number;
}

export interface AddonModForumReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModForumDiscussionsOptions extends AddonModForumReadOptions {
  sortOrder?: number;
  /** The first one is 0. */
  page?: number;
  groupId?: number;
}

/** What else there is to say of a post. Files are in a draft area, or wait on the device. */
export interface AddonModForumPostOptions {
  discussionsubscribe?: boolean;
  discussionpinned?: boolean;
  private?: boolean;
  attachmentsid?: number | CoreFileUploaderStoreFilesResult;
}

/** What a post was when it was sent. */
export interface AddonModForumPostVersion {
  subject: string;
  /** HTML. */
  message: string;
  /** Names of the attached files, sorted, each after a slash but the first. */
  files: string;
}

/** What is being written in a discussion. All its posts share it, so that one thing is written at a time. */
export interface AddonModForumPostFormData {
  /** The post that is answered, or the parent of the one that is edited; 0 for neither. */
  replyingTo: number;
  isEditing: boolean;
  subject: string;
  message: string | null;
  files: CoreFileEntry[];
  isprivatereply: boolean;
  /** The post that is edited, unless that waits on the device. */
  id?: number;
  /** Keeps the discussion from being synchronised meanwhile. */
  syncId?: string;
}

/** The form as it was opened. */
export interface AddonModForumOriginalData {
  /** Null until a form is opened. */
  subject: string | null;
  message: string | null;
  files: CoreFileEntry[];
  isprivatereply?: boolean;
}
