import type { CoreEventSiteData } from '@/core/singletons/events';

/** Event: the user may have done something that the timeline asks for. */
export const TIMELINE_OUTDATED = 'addon_block_timeline_outdated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [TIMELINE_OUTDATED]: CoreEventSiteData;
  }
}
