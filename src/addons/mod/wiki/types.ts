import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModWikiStoredPage } from './services/database';

export interface AddonModWikiReadOptions {
  /** Id of the course module to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModWikiWiki {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** Title of the page that a wiki begins with. */
  firstpagetitle?: string;
}

/** The pages of all, of a group, or of a person. */
export interface AddonModWikiSubwiki {
  /** 0 or less when it has no page yet. */
  id: number;
  wikiid: number;
  /** 0 for none. */
  groupid: number;
  /** 0 for none. */
  userid: number;
  canedit: boolean;
}

/** What names a subwiki. Without an id, the other three do. */
export interface AddonModWikiSubwikiIds {
  subwikiId?: number;
  wikiId?: number;
  userId?: number;
  groupId?: number;
}

/** A page as lists have it. */
export interface AddonModWikiSubwikiPage {
  id: number;
  subwikiid: number;
  title: string;
  firstpage: boolean;
  timemodified: number;
  /** In bytes. */
  contentsize?: number;
}

/** A page as it is read. */
export interface AddonModWikiPageContents {
  id: number;
  wikiid: number;
  subwikiid: number;
  groupid: number;
  userid: number;
  title: string;
  /** HTML. */
  cachedcontent: string;
  caneditpage: boolean | number;
  tags?: CoreTagItem[];
}

/** A page, or a section of it, as it is written. */
export interface AddonModWikiEditPageSection {
  content?: string;
  /** Such as "html" or "creole". The site takes a changed text in the same format. */
  contentformat?: string;
  version?: number;
}

/** A page of a list: one without `id` waits on the device. */
export type AddonModWikiListedPage = AddonModWikiSubwikiPage | AddonModWikiStoredPage;

/** What the user has saved, for the page that comes back to the screen. */
export interface AddonModWikiEditedPageData extends AddonModWikiSubwikiIds {
  cmId?: number;
  courseId?: number;
  /** Absent when the page waits on the device. */
  pageId?: number;
  pageTitle: string;
  wikiId: number;
}

/** A subwiki that the user can choose. */
export interface AddonModWikiPickerEntry {
  /** Empty for people whose name nobody has asked for yet. */
  name: string;
  id: number;
  userid: number;
  groupid: number;
  groupLabel: string;
  canedit: boolean;
}

export interface AddonModWikiPickerGroup {
  /** Empty for a group without a heading. */
  label: string;
  subwikis: AddonModWikiPickerEntry[];
}

export interface AddonModWikiSubwikiListState {
  /** Id of the subwiki that is shown; 0 for none. */
  subwikiSelected: number;
  userSelected: number;
  groupSelected: number;
  subwikis: AddonModWikiPickerGroup[];
  /** How many there are in all groups. */
  count: number;
  /** Whether groups write together. */
  groupWiki?: boolean;
}
