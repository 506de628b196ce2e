import type { SiteModule } from '../courses';

/** They have the ids 9320 to 9334. */
export const glossaries = (): SiteModule[] => [];
