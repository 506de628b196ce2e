import type { CoreEventSiteData } from '@/core/singletons/events';

/** Name of the feature's page. */
export const ADDON_NOTES_PAGE_NAME = 'notes';
export const ADDON_NOTES_SYNC_INTERVAL = 300000;
export const ADDON_NOTES_AUTO_SYNCED = 'addon_notes_autom_synced';

/** The number by which the site knows texts in HTML. */
export const ADDON_NOTES_FORMAT = 1;

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The notes of a course were sent. `warnings` tells what the site has refused. */
    [ADDON_NOTES_AUTO_SYNCED]: CoreEventSiteData & { courseId: number; warnings: string[] };
  }
}
