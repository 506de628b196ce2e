import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_WIKI_COMPONENT = 'qzaModWiki';
export const ADDON_MOD_WIKI_PAGE_NAME = 'mod_wiki';
/** Name by which a site switches wikis off. */
export const ADDON_MOD_WIKI_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModWiki';
export const ADDON_MOD_WIKI_SYNC_INTERVAL = 300000;
/** Time between two renewals of the lock of a page that somebody edits, in milliseconds. */
export const ADDON_MOD_WIKI_RENEW_LOCK_TIME = 30000;

export const ADDON_MOD_WIKI_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModWiki',
  modName: 'wiki',
  component: ADDON_MOD_WIKI_COMPONENT,
  updatesNames: /^.*files$|^pages$/,
};

/** A page was created on the site. */
export const ADDON_MOD_WIKI_PAGE_CREATED_EVENT = 'addon_mod_wiki_page_created';
export const ADDON_MOD_WIKI_AUTO_SYNCED = 'addon_mod_wiki_autom_synced';
export const ADDON_MOD_WIKI_MANUAL_SYNCED = 'addon_mod_wiki_manual_synced';

/** What became of the pages of a subwiki that waited on the device. */
export interface AddonModWikiSyncedPages {
  created: { pageId: number; title: string }[];
  /** Those that the site has refused. */
  discarded: { title: string; warning: string }[];
}

export interface AddonModWikiAutoSyncData extends AddonModWikiSyncedPages {
  subwikiId: number;
  wikiId: number;
  userId: number;
  groupId: number;
  warnings: string[];
}

export interface AddonModWikiManualSyncData {
  wikiId: number;
  warnings: string[];
  updated: boolean;
  /** By the id of the subwiki. */
  subwikis: Record<number, AddonModWikiSyncedPages | undefined>;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_WIKI_PAGE_CREATED_EVENT]: CoreEventSiteData & { pageId: number; subwikiId: number; pageTitle: string };
    [ADDON_MOD_WIKI_AUTO_SYNCED]: CoreEventSiteData & AddonModWikiAutoSyncData;
    [ADDON_MOD_WIKI_MANUAL_SYNCED]: CoreEventSiteData & AddonModWikiManualSyncData;
  }
}
