import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_DATA_COMPONENT = 'qzaModData';
export const ADDON_MOD_DATA_PAGE_NAME = 'mod_data';
/** Name with which a site can disable databases in the app. */
export const ADDON_MOD_DATA_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModData';
export const ADDON_MOD_DATA_SYNC_INTERVAL = 300000;
export const ADDON_MOD_DATA_ENTRIES_PER_PAGE = 25;

export const ADDON_MOD_DATA_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModData',
  modName: 'data',
  component: ADDON_MOD_DATA_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^entries$|^gradeitems$|^outcomes$|^comments$|^ratings/,
};

/**
 * Actions for an entry, and details that are not fields. The values are the names in templates. The first five can also
 * be stored on the device and sent later.
 */
export enum AddonModDataEntryAction {
  ADD = 'add',
  EDIT = 'edit',
  DELETE = 'delete',
  APPROVE = 'approve',
  DISAPPROVE = 'disapprove',
  USER = 'user',
  USERPICTURE = 'userpicture',
  MORE = 'more',
  MOREURL = 'moreurl',
  COMMENTS = 'comments',
  TIMEADDED = 'timeadded',
  TIMEMODIFIED = 'timemodified',
  TAGS = 'tags',
  APPROVALSTATUS = 'approvalstatus',
  DELCHECK = 'delcheck',
  EXPORT = 'export',
  ACTIONSMENU = 'actionsmenu',
}

/** The templates of a database. The values are the names in its record. */
export enum AddonModDataTemplateName {
  LIST_HEADER = 'listtemplateheader',
  LIST = 'listtemplate',
  LIST_FOOTER = 'listtemplatefooter',
  ADD = 'addtemplate',
  SEARCH = 'asearchtemplate',
  SINGLE = 'singletemplate',
}

/** Where a field or an action is shown. */
export enum AddonModDataRenderMode {
  LIST = 'list',
  EDIT = 'edit',
  SHOW = 'show',
  SEARCH = 'search',
}

/** Triggered when an entry was changed, approved, deleted or restored. */
export const ADDON_MOD_DATA_ENTRY_CHANGED = 'addon_mod_data_entry_changed';
export const ADDON_MOD_DATA_AUTO_SYNCED = 'addon_mod_data_autom_synced';

export interface AddonModDataEntryChangedData {
  dataId: number;
  /** Missing for new entries. */
  entryId?: number;
  /** The id on the site, if the entry was only on the device until now. */
  newEntryId?: number;
  deleted?: boolean;
}

/** If there is no entry id, the event is about the whole database. */
export interface AddonModDataSyncedData {
  dataId: number;
  warnings: string[];
  entryId?: number;
  /** The id that the entry had before it was sent. */
  offlineEntryId?: number;
  deleted?: boolean;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_DATA_ENTRY_CHANGED]: CoreEventSiteData & AddonModDataEntryChangedData;
    [ADDON_MOD_DATA_AUTO_SYNCED]: CoreEventSiteData & AddonModDataSyncedData;
  }
}
