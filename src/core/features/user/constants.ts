import type { CoreEventSiteData } from '@/core/singletons/events';
import type { CoreUserProfile } from './types';

/** Name of the page with the people of a course, and part of the path of every page about one of them. */
export const PARTICIPANTS_PAGE_NAME = 'participants';
export const COMPLETE_PROFILE_PATH = '/user/completeprofile';
export const PARTICIPANTS_LIST_LIMIT = 50;
/** What the time zone of a user is called who keeps to that of the site. */
export const SITE_DEFAULT_TIMEZONE = '99';
/** Sender of what nobody can answer to. */
export const NO_REPLY_USER_ID = -10;

export const PROFILE_REFRESHED = 'CoreUserProfileRefreshed';
export { PROFILE_PICTURE_UPDATED } from '@/core/components/user-avatar/constants';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [PROFILE_REFRESHED]: CoreEventSiteData & { courseId: number; userId: number; user?: CoreUserProfile };
  }
}
