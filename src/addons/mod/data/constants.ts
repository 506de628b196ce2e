import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_DATA_COMPONENT = 'qzaModData';
export const ADDON_MOD_DATA_PAGE_NAME = 'mod_data';
/** Name by which a site switches databases off. */
export const ADDON_MOD_DATA_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModData';
export const ADDON_MOD_DATA_SYNC_INTERVAL = 300000;
export const ADDON_MOD_DATA_ENTRIES_PER_PAGE = 25;

export const ADDON_MOD_DATA_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModData', modName: 'data', component: ADDON_MOD_DATA_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^entries$|^gradeitems$|^outcomes$|^comments$|^ratings/,
};

/** What can be done with an entry or seen of it. Templates call it by these names; the first five may also wait on the device. */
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

/** The templates of a database, by the names that its record has for them. */
export enum AddonModDataTemplateName {
  LIST_HEADER = 'listtemplateheader',
  LIST = 'listtemplate',
  LIST_FOOTER = 'listtemplatefooter',
  ADD = 'addtemplate',
  SEARCH = 'asearchtemplate',
  SINGLE = 'singletemplate',
}

/** Where a field or an action is drawn. */
export enum AddonModDataRenderMode {
  LIST = 'list',
  EDIT = 'edit',
  SHOW = 'show',
  SEARCH = 'search',
}

/** An entry was changed, judged, deleted or brought back. */
export const ADDON_MOD_DATA_ENTRY_CHANGED = 'addon_mod_data_entry_changed';
export const ADDON_MOD_DATA_AUTO_SYNCED = 'addon_mod_data_autom_synced';

export interface AddonModDataEntryChangedData {
  dataId: number;
  /** Absent for a new entry. */
  entryId?: number;
  /** Given when the entry waited on the device until now: its id on the site. */
  newEntryId?: number;
  deleted?: boolean;
}

/** About a whole database, or about one entry of it. */
export interface AddonModDataSyncedData {
  dataId: number;
  warnings: string[];
  entryId?: number;
  /** The id that the entry had on the device. */
  offlineEntryId?: number;
  deleted?: boolean;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_DATA_ENTRY_CHANGED]: CoreEventSiteData & AddonModDataEntryChangedData;
    [ADDON_MOD_DATA_AUTO_SYNCED]: CoreEventSiteData & AddonModDataSyncedData;
  }
}
