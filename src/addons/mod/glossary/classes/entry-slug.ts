const OFFLINE_PREFIX = 'new-';

/** Which entry a path names: one of the site by its id, or one that waits by its time. The other is 0. */
export function parseEntrySlug(slug: string): { entryId: number; timeCreated: number } {
  const isOffline = slug.startsWith(OFFLINE_PREFIX);
  const value = Number(isOffline ? slug.slice(OFFLINE_PREFIX.length) : slug) || 0;
  return isOffline ? { entryId: 0, timeCreated: value } : { entryId: value, timeCreated: 0 };
}
