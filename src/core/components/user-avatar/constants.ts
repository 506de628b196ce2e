import type { CoreEventSiteData } from '@/core/singletons/events';

export const PROFILE_PICTURE_UPDATED = 'CoreUserProfilePictureUpdated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** A user has a new profile picture. `picture` is its address. */
    [PROFILE_PICTURE_UPDATED]: CoreEventSiteData & { userId: number; picture?: string };
  }
}
