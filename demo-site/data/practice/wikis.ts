import type { SiteModule } from '../courses';

/** Wikis and chats. They have the ids 9335 to 9359. */
export const wikis = (): SiteModule[] => [];
