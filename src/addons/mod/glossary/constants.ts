import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_GLOSSARY_COMPONENT = 'qzaModGlossary';
export const ADDON_MOD_GLOSSARY_PAGE_NAME = 'mod_glossary';
/** Name by which a site switches glossaries off. */
export const ADDON_MOD_GLOSSARY_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModGlossary';
export const ADDON_MOD_GLOSSARY_SYNC_INTERVAL = 300000;
export const ADDON_MOD_GLOSSARY_LIMIT_ENTRIES = 25;
export const ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES = 10;
/** Stands for the entries of every category. */
export const ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES = 0;

export const ADDON_MOD_GLOSSARY_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModGlossary',
  modName: 'glossary',
  component: ADDON_MOD_GLOSSARY_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^entries$/,
};

/** An entry was added, or waits on the device. */
export const ADDON_MOD_GLOSSARY_ENTRY_ADDED = 'addon_mod_glossary_entry_added';
export const ADDON_MOD_GLOSSARY_ENTRY_UPDATED = 'addon_mod_glossary_entry_updated';
export const ADDON_MOD_GLOSSARY_ENTRY_DELETED = 'addon_mod_glossary_entry_deleted';
export const ADDON_MOD_GLOSSARY_AUTO_SYNCED = 'addon_mod_glossary_auto_synced';

/** Which entry an event is about. */
export interface AddonModGlossaryEntryEventData {
  glossaryId: number;
  /** Of an entry on the site. */
  entryId?: number;
  /** Of an entry that waits on the device, in milliseconds. */
  timecreated?: number;
}

export interface AddonModGlossarySyncedData {
  glossaryId: number;
  userId: number;
  warnings: string[];
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_GLOSSARY_ENTRY_ADDED]: CoreEventSiteData & AddonModGlossaryEntryEventData;
    // these events don't always name their site
    [ADDON_MOD_GLOSSARY_ENTRY_UPDATED]: Partial<CoreEventSiteData> & AddonModGlossaryEntryEventData;
    [ADDON_MOD_GLOSSARY_ENTRY_DELETED]: Partial<CoreEventSiteData> & AddonModGlossaryEntryEventData;
    [ADDON_MOD_GLOSSARY_AUTO_SYNCED]: CoreEventSiteData & AddonModGlossarySyncedData;
  }
}
