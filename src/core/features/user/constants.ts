import type { CoreEventSiteData } from '@/core/singletons/events';
import type { CoreUserProfile } from './types';

/** Name of the page with the participants of a course. It is also part of the paths of all pages about one of them. */
export const PARTICIPANTS_PAGE_NAME = 'participants';
export const COMPLETE_PROFILE_PATH = '/user/completeprofile';
export const PARTICIPANTS_LIST_LIMIT = 50;
/** The time zone of users who use that of the site. */
export const SITE_DEFAULT_TIMEZONE = '99';
/** Id of the sender of messages to which nobody can reply. */
export const NO_REPLY_USER_ID = -10;

export const PROFILE_REFRESHED = 'CoreUserProfileRefreshed';
export { PROFILE_PICTURE_UPDATED } from '@/core/components/user-avatar/constants';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [PROFILE_REFRESHED]: CoreEventSiteData & { courseId: number; userId: number; user?: CoreUserProfile };
  }
}
